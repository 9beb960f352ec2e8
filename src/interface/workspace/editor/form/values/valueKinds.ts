import {
  type AttributeType,
  attributeTypeOf,
  canonicalNumber,
  isBinaryTag,
  type LosslessValue,
  numberText,
} from '../../../../../shared/values';
import { checkNumberText } from './checkNumberText';
import { collectionOf } from './collections';

/** What the form calls the types of values. */
export type ValueKind = 'string' | 'number' | 'boolean' | 'null' | 'object' | 'array' | 'set' | 'binary';

export function kindOfValue(value: LosslessValue): ValueKind {
  if (value === null) return 'null';
  if (typeof value === 'string' || typeof value === 'boolean') return typeof value as 'string' | 'boolean';
  if (numberText(value) !== undefined) return 'number';
  return isBinaryTag(value) ? 'binary' : (collectionOf(value)?.kind ?? 'object');
}

/** The kinds that a value can be turned into, and its own. */
export function kindsFor(value: LosslessValue): ValueKind[] {
  const kinds: ValueKind[] = ['string', 'number', 'boolean', 'null', 'object', 'array'];
  const own = kindOfValue(value);
  return kinds.includes(own) ? kinds : [own, ...kinds];
}

/** What is left of the value as another kind; nothing when no number can be made of it. */
export function convertValueKind(kind: ValueKind, value: LosslessValue): LosslessValue | undefined {
  if (kindOfValue(value) === kind) return value;
  switch (kind) {
    case 'string':
      return textOf(value);
    case 'number':
      return typeof value === 'boolean' ? Number(value) : numberOf(value);
    case 'boolean':
      return isTrue(value);
    case 'object':
      return Object.fromEntries(collectionOf(value)?.entries ?? [[kindOfValue(value), value]]);
    case 'array':
      return collectionOf(value)?.entries.map(([, member]) => member) ?? [value];
    default:
      return null;
  }
}

function textOf(value: LosslessValue): string {
  if (isBinaryTag(value)) return value.$binary;
  return numberText(value) ?? (typeof value === 'boolean' ? String(value) : '');
}

function numberOf(value: LosslessValue): LosslessValue | undefined {
  return typeof value === 'string' ? checkNumberText(value).value : undefined;
}

function isTrue(value: LosslessValue): boolean {
  return typeof value === 'string' ? value !== '' : numberText(value) !== undefined && canonicalNumber(value) !== '0';
}

const EMPTY_VALUES: Partial<Record<AttributeType, LosslessValue>> = { S: '', N: 0, BOOL: false };

/** What begins with an entry to fill in. */
export const BEGUN_COLLECTIONS: Partial<Record<AttributeType, LosslessValue>> = {
  SS: { $set: [''] },
  NS: { $set: [0] },
  L: [''],
};

/** The value itself when it has the type, and nothing simple is known to be meant instead. */
export function valueOfType(type: AttributeType | undefined, value: LosslessValue): LosslessValue {
  return type === undefined || attributeTypeOf(value) === type ? value : (EMPTY_VALUES[type] ?? value);
}
