/*
 * Checks which sample rows a query leaves visible and in which order, and how a highlighted
 * pattern marks rows without hiding others. All cases share one small set of rows, in which keys
 * are repeated, zero, blank or absent.
 */
import { expect, test } from 'vitest';
import { cellText, type DesignerQuery, newFilterExpression, newRow } from '../model';
import { visibleDesignerRows } from './visibleDesignerRows';

const index = { name: 'primary', hash: 'pk', sort: 'sk', isSelected: true };
/**
 * An undefined partition key leaves the cell out altogether, which is not the same as a cell with
 * a blank value.
 */
const row = (pk: unknown, sk: unknown, color?: string) =>
  newRow({
    ...(pk !== undefined && { pk: { type: 'string', value: pk } }),
    sk: { type: 'string', value: sk },
    ...(color !== undefined && { color: { type: 'string', value: color } }),
  });
const data = [
  row('b', '9', 'red'),
  row('a', '10'),
  row('b', 'x'),
  row(0, '0'),
  row('', 'empty'),
  row(undefined, 'none'),
];
/**
 * Names another index than the one passed in, so the cases also show that the passed index
 * decides.
 */
const anything: DesignerQuery = {
  currentIndex: 'other',
  pkValue: '',
  skOperator: '=',
  skValue: '',
  filterExpressions: [],
};
const red = newFilterExpression({ attributeName: 'color', attributeValue: 'red' });

// Without a partition value the rows come sorted as 0, a, b, b, and the blank and the absent key
// drop out. In the case with > 10, the sort key 9 would pass as text but not as a number, so only
// x is left.
test.each([
  { fault: 'hides the partition 0', query: undefined, expected: ['0', '10', '9', 'x'] },
  { fault: 'hides everything before there is a key', query: {}, expected: ['0', '10', '9', 'x'] },
  { fault: 'narrows by an empty sort key', query: { pkValue: 'b' }, expected: ['9', 'x'] },
  { fault: 'compares numbers as texts', query: { pkValue: 'b', skOperator: '>', skValue: '10' }, expected: ['x'] },
  { fault: 'forgets a filter', query: { pkValue: 'b', filterExpressions: [red] }, expected: ['9'] },
  { fault: 'takes the begin of a key for a key', query: { pkValue: 'B' }, expected: [] },
] as const)('a query never $fault', ({ query, expected }) => {
  const rows = visibleDesignerRows({ data, index, query: query && { ...anything, ...query } });
  expect(rows.map(({ sk }) => cellText(sk as never))).toEqual(expected);
});

// Both rows of partition b get the partition mark, but only the red one gets the second. The rows
// of 0 and a stay unmarked.
test('a pattern marks its partition and in it the items that it finds', () => {
  const highlighted = { ...anything, name: 'Red ones', pkValue: 'b', filterExpressions: [red] };
  const rows = visibleDesignerRows({ data, index, highlighted });
  expect(rows.map(({ __highlightedPk, __highlighted }) => [__highlightedPk, __highlighted])).toEqual([
    [undefined, undefined],
    [undefined, undefined],
    ['yes', 'yes'],
    ['yes', undefined],
  ]);
});
