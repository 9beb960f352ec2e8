/*
 * Checks how templates are filled from a row and how filter conditions judge one. Most cases share
 * a single row; the chained and circular templates bring their own, because they need several
 * renderings in sequence. Object identity is tested as well as content, since unchanged rows must
 * come back as the same objects.
 */
import { expect, test } from 'vitest';
import { newFilterExpression, rowMatchesFilter } from './filters';
import { renderKeyTemplate, renderTemplatesInRows } from './templates';
import type { DesignerFilterOperator, DesignerRow } from './types';

/**
 * `emptied` has no value at all and leaves its placeholder standing, while `none` holds null,
 * which counts as found and renders as empty text.
 */
const row = {
  __id: 'r',
  id: { type: 'number', value: 7 },
  emptied: { type: 'number' },
  none: { type: 'null', value: null },
  address: { type: 'map', value: { city: 'Oslo', at: [{ x: 1 }] } },
} as DesignerRow;

// A placeholder must fill the whole part between two "#", so "USER_${id}" is literal text and
// still correct. The empty parts of a trailing "##" are kept when the parts are joined again.
test.each([
  ['USER#${id}', 'USER#7', true],
  ['${address.city}#${address.at[0]}#${none}##', 'Oslo#{"x":1}###', true],
  ['${gone}#${id}', '${gone}#7', false],
  ['${emptied}#${address.street}#${__id}', '${emptied}#${address.street}#${__id}', false],
  ['USER_${id}', 'USER_${id}', true],
])('the template %s gives %s', (template, renderedValue, isCorrect) => {
  expect(renderKeyTemplate(template, row)).toMatchObject({ renderedValue, isCorrect });
});

test('rows are rendered until nothing changes, and all others stay the same objects', () => {
  // `gsi` reads `pk` as it was before the pass: the first rendering gives "A#1" and "${pk}#B", the
  // second "A#1#B", and the third finds nothing to do.
  const chained = {
    __id: 'c',
    id: { type: 'string', value: '1' },
    pk: { type: 'string', template: 'A#${id}' },
    gsi: { type: 'string', template: '${pk}#B' },
  } as DesignerRow;
  const first = renderTemplatesInRows([row, chained]);
  const second = renderTemplatesInRows(first);
  expect(second[1]).toMatchObject({ pk: { value: 'A#1' }, gsi: { value: 'A#1#B' } });
  expect(second[0]).toBe(row);
  expect(renderTemplatesInRows(second)).toBe(second);
});

// Row a names itself and row b goes from `pk` to `sk` and back. Such placeholders stay as written;
// filling them in would double the text at each pass.
test('templates that lead back to themselves do not grow', () => {
  let rows = [
    { __id: 'a', pk: { type: 'string', template: '${pk}#${pk}' } },
    { __id: 'b', pk: { type: 'string', template: '${sk}#${sk}' }, sk: { type: 'string', template: '${pk}#x' } },
  ] as readonly DesignerRow[];
  for (let edits = 0; edits < 50; edits++) rows = renderTemplatesInRows(rows);
  expect(rows).toMatchObject([{ pk: { value: '${pk}#${pk}' } }, { pk: { value: '${sk}#${sk}' } }]);
});

// Two numbers compare as numbers, so 7 is not above 10, but "10a" makes it a comparison of text,
// where "7" comes after "1". A missing attribute equals the empty text, and a cell without a value
// still exists.
test.each<[DesignerFilterOperator, string, string, boolean]>([
  ['=', 'id', '7', true],
  ['=', 'gone', '', true],
  ['!=', 'gone', '', false],
  ['>', 'id', '10', false],
  ['>', 'id', '6', true],
  ['>', 'id', '10a', true],
  ['Begins With', 'id', '7', true],
  ['Contains', 'address', 'Oslo', true],
  ['Not Contains', 'address', 'Oslo', false],
  ['Exists', 'emptied', '', true],
  ['Not Exists', 'gone', '', true],
])('the condition %s on %s with "%s" is %s', (operator, attributeName, attributeValue, expected) => {
  expect(rowMatchesFilter(row, newFilterExpression({ operator, attributeName, attributeValue }))).toBe(expected);
});
