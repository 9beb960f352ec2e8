/*
 * Builds 5000 items of DynamoDB's typed form, turns each into the plain form, through JSON text
 * and back, and demands deep equality. An item asks for its values, and lists and maps ask for
 * further values, down to a limited depth. All draws come from one seeded function, so the order
 * of calls decides the data, and a failure repeats on the next run.
 */
import { deepStrictEqual } from 'node:assert';
import { expect, test } from 'vitest';
import { type AttributeMap, type AttributeValue, itemFromAttributeValues, itemToAttributeValues } from './index';

/** The same numbers from 0 to 1 on every run. */
function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    // The shift by zero makes the product an unsigned 32-bit integer, so the quotient stays below
    // 1 and `below(limit)` never yields the limit itself.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}

const NAMES = [
  'id',
  'a',
  '7',
  '',
  'ünï',
  '__proto__',
  'constructor',
  'wrapperName',
  'values',
  'value',
  'S',
  '$number',
  '$binary',
  '$set',
  '$map',
  '$encoding',
  '$dynamodbNumber',
  '$dynamodbSet',
];

class RandomItems {
  constructor(private readonly random: () => number) {}

  item(depth = 0): AttributeMap {
    // Draws zero to three names; a name drawn twice counts once, with its last value.
    const names = Array.from({ length: this.below(4) }, () => NAMES[this.below(NAMES.length)]!);
    return Object.fromEntries(names.map(name => [name, this.value(depth + 1)]));
  }

  private value(depth: number): AttributeValue {
    const list = <T>(make: () => T) => Array.from({ length: 1 + this.below(3) }, make);
    // `setTypeOf` refuses repeated members, so they are dropped here.
    const unique = (members: string[]) => [...new Set(members)];
    const makers: (() => AttributeValue)[] = [
      () => ({ S: this.text() }),
      () => ({ N: this.number() }),
      () => ({ B: this.bytes() }),
      () => ({ BOOL: this.below(2) === 1 }),
      () => ({ NULL: true }),
      () => ({ SS: unique(list(() => this.text())) }),
      () => ({ NS: unique(list(() => this.number())) }),
      () => ({ BS: [this.bytes()] }),
      () => ({ L: list(() => this.value(depth + 1)) }),
      () => ({ M: this.item(depth) }),
    ];
    // From depth 6 on only the first eight makers are drawn. Lists and maps must stay last in the
    // array, or the recursion would lose its end.
    return makers[this.below(depth > 5 ? 8 : makers.length)]!();
  }

  private text(): string {
    return ['Set', 'NumberValue', '1', 'QQ==', '', 'ü "quoted"\n'][this.below(6)]!;
  }

  /** Written like DynamoDB writes it: up to 38 digits, no zeros that say nothing. */
  private number(): string {
    // Digits run from 1 to 9, so no zero leads or trails. Each number thus has one spelling, and
    // comparing texts is enough to keep number sets unique.
    const digits = Array.from({ length: 1 + this.below(38) }, () => 1 + this.below(9)).join('');
    // Zero means no point: "1234" becomes "12.34" with point 2, but "1234000" with point 0 and
    // three zeros added.
    const point = this.below(digits.length);
    const sign = this.below(2) ? '-' : '';
    return sign + (point ? `${digits.slice(0, point)}.${digits.slice(point)}` : digits + '0'.repeat(this.below(8)));
  }

  private bytes(): Uint8Array {
    return Uint8Array.from({ length: this.below(6) }, () => this.below(256));
  }

  private below(limit: number): number {
    return Math.floor(this.random() * limit);
  }
}

test('items of every kind come back from their JSON text as they were stored', () => {
  const items = new RandomItems(seededRandom(7));
  for (let count = 0; count < 5000; count++) {
    const stored = items.item();
    const item = JSON.parse(JSON.stringify(itemFromAttributeValues(stored)));
    deepStrictEqual(itemToAttributeValues(item), stored);
  }
});

test('an attribute named __proto__ is data, not a prototype', () => {
  // Parsed from text because an object literal would take `__proto__` as the prototype instead of
  // a member.
  const stored = JSON.parse('{"__proto__":{"M":{"__proto__":{"S":"x"},"gone":{"NULL":true}}}}');
  const item = itemFromAttributeValues(stored);
  expect(JSON.stringify(item)).toBe('{"__proto__":{"__proto__":"x","gone":null}}');
  expect(Object.getPrototypeOf(item)).toBe(Object.prototype);
  expect(JSON.stringify(itemToAttributeValues(item))).toBe(JSON.stringify(stored));
});
