import { expect, test } from 'vitest';
import type { AttributeDefinition, KeySchemaElement } from '../../../../shared/protocol/tables';
import { parseEditorText, toDynamoJsonText } from './editorText';
import { formatBytes } from './formatBytes';
import { itemSizeBytes } from './itemSize';
import { validateItemKeys } from './validateItemKeys';

const twentyDigits = '12345678901234567890';
const keySchema: KeySchemaElement[] = [{ AttributeName: 'id', KeyType: 'HASH' }];

test.each<[type: AttributeDefinition['AttributeType'] | undefined, value: unknown, message: string | undefined]>([
  ['S', '', 'cannot be an empty string'],
  ['S', null, 'cannot be null'],
  ['S', 5, 'must be a string (S), got a number'],
  ['N', '5', 'must be a number (N), got a string'],
  ['N', { $number: twentyDigits }, undefined],
  ['N', { $number: '1', other: 1 }, 'must be a number (N), got an object'],
  ['B', { $binary: 'AAAA' }, undefined],
  ['B', { $binary: '' }, 'cannot be empty'],
  ['B', { $binary: 'no base64' }, 'must be binary (B), got an object'],
  ['B', 'AAAA', 'must be binary (B), got a string'],
  [undefined, { a: 1 }, undefined],
  [undefined, [1], 'must be a string, number or binary, got an array'],
])('a key of type %s with the value %j: %s', (type, value, message) => {
  const definitions = type ? [{ AttributeName: 'id', AttributeType: type }] : [];
  const problems = validateItemKeys({ id: value }, keySchema, definitions);
  expect(problems).toEqual(message ? [expect.stringContaining(`Key attribute "id" ${message}!`)] : []);
});

test('a key that is still to be filled in with a number says so', () => {
  const definitions = [{ AttributeName: 'id', AttributeType: 'N' as const }];
  const [problem] = validateItemKeys({ id: '' }, keySchema, definitions);
  expect(problem).toBe(
    'Key attribute "id" cannot be an empty string! It takes the type "number"; in JSON, write it without quotes.',
  );
});

test('every key that is missing is named, also when all objects have something of its name', () => {
  const schema: KeySchemaElement[] = [...keySchema, { AttributeName: 'toString', KeyType: 'RANGE' }];
  expect(validateItemKeys({}, schema)).toEqual([
    'Missing "id" Key Schema attribute!',
    'Missing "toString" Key Schema attribute!',
  ]);
  expect(validateItemKeys([], schema)).toEqual(['Item must be a JSON object']);
});

const noDynamoJson = 'Invalid DynamoDB JSON: every attribute must be an AttributeValue such as { "S": "..." }';

test.each<[text: string, isDynamoJson: boolean, parsed: unknown]>([
  ['', false, { value: {} }],
  ['{"a":', true, { problem: 'Invalid JSON file' }],
  [
    '{"a": 1, "b": ["a", "a", {"a": 2}], "\\u0061": 3}',
    false,
    { problem: '"a" stands twice in the same object. Remove one of them.' },
  ],
  ['{"a": "\\"a\\": {", "b": {"a": [{"a": 1}, {"a": 2}]}}', false, { value: expect.anything() }],
  [`{"a": ${twentyDigits}}`, false, { value: { a: { $number: twentyDigits } } }],
  [`{"a": {"N": "${twentyDigits}"}}`, true, { value: { a: { $number: twentyDigits } } }],
  ['[1]', true, { problem: noDynamoJson }],
  ['{"pk": "x"}', true, { problem: noDynamoJson }],
  ['{"a": {"B": "no base64"}}', true, { problem: noDynamoJson }],
  // Read loosely, these would lose a value or turn it into another.
  ['{"a": {"S": "x", "N": "1"}}', true, { problem: noDynamoJson }],
  [`{"a": {"L": [{"M": {"b": {"S": ${twentyDigits}}}}]}}`, true, { problem: noDynamoJson }],
])('%s (DynamoDB JSON: %s) reads as %j', (text, isDynamoJson, parsed) => {
  expect(parseEditorText(text, isDynamoJson)).toEqual(parsed);
});

test('an item survives the way through DynamoDB JSON', () => {
  const item = {
    long: { $number: twentyDigits },
    bytes: { $binary: '3q2+7w==' },
    sets: [{ $set: ['a', 'b'] }, { $set: [1, { $number: twentyDigits }] }, { $set: [{ $binary: 'AAAA' }] }],
    map: { $map: { $number: 'no number' } },
    nothing: null,
  };
  const text = toDynamoJsonText(item);
  // It may have been pasted before the types were switched on.
  expect(toDynamoJsonText(JSON.parse(text))).toBe(text);
  expect(JSON.parse(text)).toMatchObject({ bytes: { B: '3q2+7w==' }, long: { N: twentyDigits } });
  expect(parseEditorText(text, true)).toEqual({ value: item });
});

test.each<[item: object, bytes: number]>([
  [{ a: 1 }, 3],
  [{ a: 0 }, 2],
  [{ a: 100 }, 3],
  [{ a: -1.5 }, 3],
  [{ a: 123456 }, 5],
  [{ a: 1e21 }, 3],
  [{ a: { $number: '9'.repeat(50) } }, 21],
  [{ a: [true] }, 6],
  [{ a: 'é' }, 3],
  [{ a: { $binary: '3q2+7w==' } }, 5],
  [{ a: { $set: ['ab', 'c'] } }, 4],
  [{ a: { $map: { $number: 'x' } } }, 13],
])('%j takes %i bytes', (item, bytes) => {
  expect(itemSizeBytes(item)).toBe(bytes);
});

test('sizes are written in decimal units', () => {
  expect([0, 999, 1000, 1536, 400_000, 999_999, 2.5e9].map(formatBytes)).toEqual([
    '0 B',
    '999 B',
    '1 kB',
    '1.54 kB',
    '400 kB',
    '1 MB',
    '2.5 GB',
  ]);
});
