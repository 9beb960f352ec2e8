/*
 * Checks the generated schemas as a whole on small items chosen to disagree with each other: the
 * GraphQL one as exact text, so order and spacing count, the JSON Schema one after parsing, so its
 * layout doesn't.
 */
import { expect, test } from 'vitest';
import { generateGraphQLSchema } from './generateGraphQLSchema';
import { generateJsonSchema } from './generateJsonSchema';

test('items that differ share one type that fits them all', () => {
  // `total` is 1, 1.5 and a number tag, thus Int joined with Float gives Float. `tags` is a set
  // once and a string once, which nothing but JSON fits. `order-status` and `order_status` both
  // become `order_status`, so the later one gets a 2.
  const schema = generateGraphQLSchema([
    { id: 'a', total: 1, lines: [], 'order-status': 'open', extra: {} },
    { id: 'b', total: 1.5, lines: [{ sku: 'x' }, { sku: 'y', count: 2 }], tags: { $set: ['a'] }, order_status: null },
    { id: 'c', total: { $number: '12345678901234567890' }, raw: { $binary: 'AA==' }, '1st': true, tags: 'none' },
  ]);
  expect(schema).toBe(`scalar JSON

type SorvantaGeneratedType {
  id: String
  total: Float
  lines: [SorvantaGeneratedTypeLines]
  order_status: String
  extra: JSON
  tags: JSON
  order_status2: JSON
  raw: String
  _1st: Boolean
}

type SorvantaGeneratedTypeLines {
  sku: String
  count: Int
}
`);
});

test('without items there is nothing to describe', () => {
  expect(() => generateGraphQLSchema([])).toThrow('Select at least one item to generate a GraphQL schema.');
});

test('a JSON Schema describes items as other programs write them', () => {
  const schema = generateJsonSchema([
    { id: 'a', total: { $number: '1.50' }, tags: { $set: ['x'] }, raw: { $binary: 'AA==' } },
    { id: 'b', total: 2, place: { $map: { $set: [1] } } },
  ]);
  // Only `id` and `total` occur in both items, so only they are required. The `$set` inside `$map`
  // is an ordinary attribute of that name, not a set.
  expect(JSON.parse(schema)).toEqual({
    type: 'array',
    items: {
      type: 'object',
      properties: {
        id: { type: 'string' },
        total: { type: 'number' },
        tags: { type: 'array', items: { type: 'string' } },
        raw: { type: 'string' },
        place: {
          type: 'object',
          properties: { $set: { type: 'array', items: { type: 'integer' } } },
          required: ['$set'],
        },
      },
      required: ['id', 'total'],
    },
  });
});
