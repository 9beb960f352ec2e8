/*
 * Checks whether a request is foretold as a read by key or a scan, and what a scan is said to
 * cost. The cases share the indexes of one Orders table, where id is the table's partition key and
 * customer that of ByCustomer. One group covers the verdict and the indexes that a condition could
 * use; the other turns item count and size into read units, pages and time.
 */
import { expect, test } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import { tableIndexes } from '../request/tableIndexes';
import { newQueryState } from '../state/queryReducer';
import { describeFullScan, estimateFullScan, formatRcu } from './fullScan';
import { indexesPinnedBySql, predictOperation } from './predictOperation';

const indexes = tableIndexes(ordersTab());

// A QUERY needs the partition key pinned in each part between the ORs: id = '1' OR id = '2' has it
// in both, while OR note = 'x' leaves a part without it. Double quotes make a name instead of a
// value, and info.id is a nested field rather than the key.
test.each([
  { sqlQuery: "select * from Orders where id = '1'", operation: 'QUERY' },
  { sqlQuery: `SELECT * FROM Orders WHERE "id" IN ['1', '2'] AND date > '2024' ORDER BY date`, operation: 'QUERY' },
  { sqlQuery: "SELECT * FROM Orders WHERE id = '1' OR id = '2'", operation: 'QUERY' },
  { sqlQuery: 'SELECT * FROM "Orders"."ByCustomer" WHERE customer = 5', operation: 'QUERY' },
  // The service reads the whole table for each of these.
  { sqlQuery: 'SELECT * FROM Orders WHERE customer = 5', operation: 'SCAN' },
  { sqlQuery: "SELECT * FROM Orders WHERE id > '1'", operation: 'SCAN' },
  { sqlQuery: 'SELECT * FROM Orders WHERE id = "a name, not a text"', operation: 'SCAN' },
  { sqlQuery: "SELECT * FROM Orders WHERE id = '1' OR note = 'x'", operation: 'SCAN' },
  { sqlQuery: "SELECT * FROM Orders WHERE info.id = '1'", operation: 'SCAN' },
  { sqlQuery: `SELECT * FROM Orders /* WHERE "id"='1' */;`, operation: 'SCAN' },
  { sqlQuery: "DELETE FROM Orders WHERE id = '1'", operation: 'UNKNOWN' },
])('$sqlQuery is a $operation', ({ sqlQuery, operation }) => {
  expect(predictOperation('SQL', { ...newQueryState(), sqlQuery, indexes })).toBe(operation);
});

test('nothing is foretold about another table', () => {
  const { tablePath } = ordersTab();
  // One text fills both editors, so the mode alone decides which is read.
  const predict = (mode: 'QUERY' | 'SQL', text: string) =>
    predictOperation(mode, { ...newQueryState(), sqlQuery: text, rawQuery: text, indexes, tablePath });
  expect(predict('SQL', "SELECT * FROM Customers WHERE id = '1'")).toBe('UNKNOWN');
  expect(predict('SQL', 'SELECT * FROM "Orders"."ByStatus"')).toBe('SCAN');
  expect(predict('QUERY', '{"TableName": "Customers"}')).toBe('UNKNOWN');
});

test('a statement that scans tells which index could serve', () => {
  const pinned = indexesPinnedBySql('SELECT * FROM Orders WHERE customer = 5', indexes);
  expect(pinned.map(index => index.IndexName)).toEqual(['ByCustomer']);
  // Without WHERE there is one empty alternative, which pins no name, so no index passes.
  expect(indexesPinnedBySql('SELECT * FROM Orders', indexes)).toEqual([]);
});

test('written parameters are a Query when they have a key condition', () => {
  const predict = (rawQuery: string) => predictOperation('QUERY', { ...newQueryState(), rawQuery });
  // Empty text and null count as parameters without a key condition; the lone brace cannot be
  // parsed.
  expect(['{"KeyConditionExpression": "a = :b"}', '', 'null', '{'].map(predict)).toEqual([
    'QUERY',
    'SCAN',
    'SCAN',
    'UNKNOWN',
  ]);
});

// 5,368,709,120 bytes at 8,192 a unit are 655,360 units, and at 1 MB a page 5,120 pages, which
// take 768 s at 150 ms each. Small pages still cost half a unit each: 1,659 items at 10 a page are
// 166 pages, so 83 units.
test.each([
  {
    ItemCount: 1234567,
    TableSizeBytes: 5_368_709_120,
    isLarge: true,
    text: 'Full scan: ~1,234,567 items, ~5120 MB, ≈ 655,360 RCU (eventually consistent), ≈ 5,120 pages (~12 min 48 s)',
  },
  { ItemCount: 1001, TableSizeBytes: 799 * 1_048_576, isLarge: true, text: '~2 min)' },
  {
    ItemCount: 1000,
    TableSizeBytes: 10_485_760,
    isLarge: false,
    text: '~10.0 MB, ≈ 1,280 RCU (eventually consistent), ≈ 10 pages (~1.5 s)',
  },
  {
    ItemCount: undefined,
    TableSizeBytes: Number.NaN,
    isLarge: false,
    text: '~0 items, ~0.00 MB, ≈ 0 RCU (eventually consistent), ≈ 1 page (~150 ms)',
  },
  {
    ItemCount: 1659,
    TableSizeBytes: 85_000,
    itemsPerPage: 10,
    isLarge: true,
    text: '≈ 83 RCU (eventually consistent), ≈ 166 pages',
  },
])('a table of $TableSizeBytes bytes costs what it says', ({ isLarge, text, itemsPerPage, ...counted }) => {
  // An undefined ItemCount overwrites the schema's own count, so that case really tests a missing
  // number.
  const estimate = estimateFullScan({ ...ordersTab().schema!, ...counted }, itemsPerPage);
  expect(estimate.isLarge).toBe(isLarge);
  expect(describeFullScan(estimate)).toContain(text);
});

test('read units have a decimal only where it says something', () => {
  expect([0.5, 12, 12.54, 99.96, 1234.5].map(formatRcu)).toEqual(['0.5', '12', '12.5', '100', '1,235']);
});
