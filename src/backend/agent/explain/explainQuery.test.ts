/*
 * Checks the explanations from the parsing of a condition up to the finished sentences. One table,
 * `orders`, serves most cases: its indexes overlap on purpose in their keys, so that the choice
 * between them, the warnings and the advice can all be seen. The parser and the cost note are also
 * called directly where a case needs no table.
 */
import { expect, test } from 'vitest';
import type { KeySchemaElement } from '../../../shared/protocol/tables';
import { explainQuery } from './explainQuery';
import { fullScanCostNote } from './fullScanCostNote';
import { classifyKeyConditions } from './keyConditions';
import type { ExplainedTable, ExplainRequest } from './types';

const keys = (HASH: string, RANGE?: string): KeySchemaElement[] => [
  { AttributeName: HASH, KeyType: 'HASH' },
  ...(RANGE ? [{ AttributeName: RANGE, KeyType: 'RANGE' } as const] : []),
];

/**
 * 2,000 items make this table a large one, although its 5 MB alone would not. byDate brings its
 * own counts, the global indexes have none. `state = :s` fits both global indexes, and `pk = :pk`
 * fits the table and byDate.
 */
const orders: ExplainedTable = {
  KeySchema: keys('pk', 'sk'),
  ItemCount: 2_000,
  TableSizeBytes: 5_242_880,
  LocalSecondaryIndexes: [{ IndexName: 'byDate', KeySchema: keys('pk', 'date'), ItemCount: 10, IndexSizeBytes: 2_048 }],
  GlobalSecondaryIndexes: [
    { IndexName: 'byState', KeySchema: keys('state', 'date'), Projection: { ProjectionType: 'KEYS_ONLY' } },
    { IndexName: 'byStateOnly', KeySchema: keys('state'), Projection: { ProjectionType: 'ALL' } },
  ],
};

const explain = (request: ExplainRequest) => explainQuery(orders, request);

test.each([
  { condition: 'pk = :pk AND sk BETWEEN :a AND :b', equality: ['pk'], range: ['sk'] },
  { condition: '(#p = :and and begins_with(#s, :b))', equality: ['pk'], range: ['#s'] },
  { condition: '(pk=:pk) AND sk>=:s', equality: ['pk'], range: ['sk'] },
  { condition: '#between = :a AND band < :b', equality: ['#between'], range: ['band'] },
  { condition: 'pk = :pk AND (contains(sk, :x))', equality: ['pk'], unparsed: ['(contains(sk, :x))'] },
])('the terms of $condition', ({ condition, equality, range = [], unparsed = [] }) => {
  // Only `#p` has a name here, so `#s` and `#between` come back as they are. `:and`, `#between`
  // and `band` contain keywords that must not split a term.
  expect(classifyKeyConditions(condition, { '#p': 'pk' })).toEqual({ equality, range, unparsed });
});

test.each([
  { condition: 'pk = :pk AND sk > :s', index: null, reason: /"pk" .* and sort key "sk" which narrows the range\.$/ },
  { condition: 'pk = :pk', index: null, reason: /"sk" is not constrained, so every item/, warning: 'LSI byDate' },
  { condition: 'pk = :pk AND date = :d', index: 'byDate', reason: /^LSI byDate/ },
  { condition: 'state = :s', index: 'byState', reason: /^GSI byState/, warning: 'Also usable: GSI byStateOnly.' },
  { condition: 'state = :s', index: 'byState', reason: /^GSI/, warning: 'Index byState projects KEYS_ONLY;' },
  { condition: 'state = :s', indexName: 'byStateOnly', index: 'byStateOnly', reason: /^GSI byStateOnly/ },
  { condition: 'pk = :pk AND sk = :s', indexName: 'lost', index: null, reason: /^The base/, warning: 'Index "lost"' },
])('a query that $condition uses $index', ({ condition, indexName, index, reason, warning = '' }) => {
  const explanation = explain({ keyConditionExpression: condition, indexName });
  expect(explanation).toMatchObject({ operation: 'Query', index, reason: expect.stringMatching(reason) });
  // Cases without a warning pass here in any event, since every string contains the empty one.
  expect(explanation.warnings.join('\n')).toContain(warning);
});

test('a condition that fits no keys becomes a scan, which names all of them', () => {
  const { operation, reason, indexKind } = explain({ keyConditionExpression: 'sk > :s' });
  // A condition that fits nothing belongs to no index, so the kind stays undefined, unlike in the
  // scan without a condition below.
  expect([operation, indexKind]).toEqual(['Scan', undefined]);
  // The order is part of the expectation: table, local indexes, global indexes.
  expect(reason).toContain('table: pk + sk; LSI byDate: pk + date; GSI byState: state + date; GSI byStateOnly: state.');
  const misfit = explain({ keyConditionExpression: 'pk = :p AND sk = :s', indexName: 'byDate' });
  // The whole list is compared: the warning about a large table belongs to scans without a key
  // condition and must not show up here.
  expect(misfit.warnings).toEqual(['The key condition does not fit index "byDate" (partition key pk, sort key date).']);
});

test.each([
  {
    condition: 'pk = :p AND name = :n AND age > :a',
    way: 'move "name", "age" to the FilterExpression, and the rest is a Query of the table.',
  },
  {
    condition: 'state = :s AND sk = :n',
    way: 'move "sk" to the FilterExpression, and the rest is a Query of GSI byState.',
  },
  {
    condition: 'pk = :p',
    indexName: 'byState',
    way: 'The condition fits the keys of the table, not those of the named index.',
  },
])('$condition is not called a scan without the way to a query', ({ condition, indexName, way }) => {
  expect(explain({ keyConditionExpression: condition, indexName }).reason).toContain(way);
});

test('without a key condition the cost is that of everything', () => {
  // A condition of blanks counts as none.
  const scan = explain({ filterExpression: 'a = :a', keyConditionExpression: ' ' });
  expect(scan).toMatchObject({ operation: 'Scan', index: null, indexKind: 'table' });
  expect(scan.warnings).toEqual(['The table is large; prefer a Query with a partition key condition.']);
  // 5,242,880 bytes are 1,280 blocks of 4 KB, at half a unit each 640 RCU. Five pages in 750 ms
  // are 150 ms a page.
  expect(scan.costNote).toBe(
    'Full scan of the table: ~2,000 items, ~5.00 MB, ≈ 640 RCU (eventually consistent), ≈ 5 pages of 1 MB (~750 ms). A FilterExpression is applied after the read and does not reduce consumed capacity.',
  );
  // The index is measured by its own 2,048 bytes, not by the size of the table.
  expect(explain({ indexName: 'byDate' }).costNote).toMatch(/^Full scan of index byDate: ~10 items, ~2 KB, ≈ 0.5 RCU/);
  // A table without counts is taken as empty, and even then one page has to be read.
  expect(explainQuery({ KeySchema: keys('a') }, {}).costNote).toMatch(
    /~0 items, ~0 KB, ≈ 0 RCU \(eventually consistent\), ≈ 1 page of 1 MB \(~150 ms\)/,
  );
  // 799 MB are 204,544 blocks of 4 KB, half of which is 102,272. At 150 ms a page this takes
  // 119.85 s, which rounds to 120 s and is shown as 2 min without seconds.
  expect(fullScanCostNote(1, 799 * 1_048_576, 'it')).toContain('~799 MB, ≈ 102,272 RCU');
  expect(fullScanCostNote(1, 799 * 1_048_576, 'it')).toContain('(~2 min)');
});
