/*
 * Checks that document paths and table paths survive being read and written again, and which texts
 * the document parser refuses with which message.
 */
import { expect, test } from 'vitest';
import type { ItemPath } from '../values';
import { formatJsonPath, parseDocumentPath } from './documentPath';
import { parseTablePath, tablePathOf } from './tablePath';

// Holds only texts in the exact form that `formatJsonPath` writes, since both directions are
// compared. `[0]` is a list position, while `["0"]` is an attribute name; names outside ASCII
// letters, digits and underscores need quotes.
test.each<[text: string, path: ItemPath]>([
  ['orders[0]["unit price"]', ['orders', 0, 'unit price']],
  ['_x1[0][12].b', ['_x1', 0, 12, 'b']],
  ['["my-attr"]["a.b"]["[0]"]["0"]', ['my-attr', 'a.b', '[0]', '0']],
  ['a["say \\"hi\\""]["back\\\\slash"]["]"]', ['a', 'say "hi"', 'back\\slash', ']']],
  ['["日本"].__proto__["#n"][""]["line\\nbreak"]', ['日本', '__proto__', '#n', '', 'line\nbreak']],
])('the document path %s is read as it is written', (text, path) => {
  expect(parseDocumentPath(text)).toEqual(path);
  expect(formatJsonPath(path)).toBe(text);
});

// Reading is looser than writing: this path would be written back as `["unit
// price"]["my-attr"].a`.
test('a document path may be written by hand', () => {
  expect(parseDocumentPath('unit price.my-attr.["a"]')).toEqual(['unit price', 'my-attr', 'a']);
});

// A path cannot start with a list position. `"a\q"` fits the step pattern but is no valid JSON
// string, so it fails like an unquoted name in brackets. The last row has one step more than the
// limit of 33.
test.each([
  ['[0].a', 'Invalid document path. Use name[0] or ["literal.name"].'],
  ['a[b]', 'Invalid document path. Use name[0] or ["literal.name"].'],
  ['["a\\q"]', 'Invalid document path. Use name[0] or ["literal.name"].'],
  ['a[0]b', 'Invalid document path.'],
  ['a.', 'Incomplete document path.'],
  ['', 'A document path must contain 1–33 segments.'],
  ['["a"]'.repeat(34), 'A document path must contain 1–33 segments.'],
])('the document path %j is refused', (text, message) => {
  expect(() => parseDocumentPath(text)).toThrow(expect.objectContaining({ message }));
});

// A profile name may itself contain "#", so the region and the table are the last two parts.
test.each([
  ['dev#eu-west-1#my.table-1_a', { profileName: 'dev', region: 'eu-west-1', tableName: 'my.table-1_a' }],
  ['team #1#eu-west-1#orders', { profileName: 'team #1', region: 'eu-west-1', tableName: 'orders' }],
])('the table path %s is read as it is written', (tablePath, address) => {
  expect(parseTablePath(tablePath)).toEqual(address);
  expect(tablePathOf(address)).toBe(tablePath);
});

test('a tab without a table has an address without names', () => {
  expect(parseTablePath('')).toEqual({ profileName: '', region: '', tableName: '' });
});
