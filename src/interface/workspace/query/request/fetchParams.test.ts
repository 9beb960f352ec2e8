/*
 * Sends filter rows through the query reducer and checks the request that comes out: Query or
 * Scan, the index, the expressions, the placeholders, the types of the values and the sentences of
 * the errors. The index is read from the reduced state, so a test that wants another one adds an
 * action instead of passing an argument. The expected requests rest on the keys and indexes of the
 * shared orders tab. The last tests turn to the check of filter groups and to parameters that the
 * user wrote.
 */
import { beforeEach, expect, test } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import type { ReadParams } from '../../../../shared/protocol/tables';
import type { FilterExpression } from '../../types';
import { substituteInJson } from '../parameters/substituteParameters';
import { newFilterExpression } from '../state/newFilterExpression';
import { newQueryState, type QueryAction, queryReducer } from '../state/queryReducer';
import { buildFetchParams, buildRawQueryFetchParams } from './fetchParams';
import { checkFilterGroups } from './filterExpression';
import { tableIndexes } from './tableIndexes';

type Filled = Partial<FilterExpression>;

const tab = ordersTab();
/**
 * ID alone is enough to pin the key of the table. NOTE is its counterpart, a filled-in row on an
 * attribute that is no key.
 */
const ID: Filled = { attributeName: 'id', attributeValue: 'A-1' };
const NOTE: Filled = { attributeName: 'note', attributeValue: 'x' };

beforeEach(() => localStorage.clear());

/**
 * Builds the query state as a series of actions: first the indexes of the tab, then the rows, then
 * what the test adds. A USE_INDEX action therefore meets a state that already has both.
 */
function fillIn(rows: Filled[], ...actions: QueryAction[]) {
  // The fixed ids make the placeholders predictable: the row at position 3 is "r3" and yields
  // #DDB_f_r3_0 and :DDB_v_r3. A test can still override both fields, since its own are spread
  // last.
  const filterExpressions = rows.map((fields, index) =>
    newFilterExpression({ id: `r${index}`, createdAt: index, ...fields }),
  );
  return [
    { type: 'SET_INDEXES' as const, indexes: tableIndexes(tab), tablePath: tab.tablePath },
    { type: 'SET_FILTER_EXPRESSIONS' as const, filterExpressions },
    ...actions,
  ].reduce(queryReducer, newQueryState());
}

/**
 * Takes the direction and the index from the state as well. The assertion holds because a request
 * made of simple filters has params, whether it is a Query or a Scan.
 */
function requestOf({ filterExpressions, scanIndexForward, usedIndex }: ReturnType<typeof fillIn>): ReadParams {
  return buildFetchParams(tab, filterExpressions, scanIndexForward, usedIndex).params!;
}

test('rows that pin the key become a Query, the others its filter', () => {
  // The first three rows go into the key condition, where the two bounds of "date" merge into one
  // BETWEEN. Only "paid" and "note" are left for the filter, so its placeholders start at r3.
  const state = fillIn([
    { attributeName: 'id', attributeValue: 'A-1' },
    { attributeName: 'date', operator: '>=', attributeValue: '2024-01' },
    { attributeName: 'date', operator: '<=', attributeValue: '2024-06' },
    { attributeName: 'paid', attributeType: 'Boolean', attributeValue: 'True' },
    { attributeName: 'note', operator: 'Contains', attributeValue: 'gift', logicalEvaluation: 'OR' },
  ]);
  expect(buildFetchParams(tab, state.filterExpressions, false, state.usedIndex)).toMatchObject({
    tablePath: tab.tablePath,
    key: tab.key,
    operationType: 'QUERY',
    streamSize: 1000,
  });
  // Comparing the JSON text also pins the order of the members and the names, which toEqual would
  // ignore.
  expect(JSON.stringify(requestOf(state), null, 1)).toBe(
    JSON.stringify(
      {
        ReturnConsumedCapacity: 'TOTAL',
        TableName: 'Orders',
        KeyConditionExpression: '#DDB_id = :pkey AND #DDB_date BETWEEN :skey AND :to_skey',
        ExpressionAttributeValues: {
          ':pkey': 'A-1',
          ':skey': '2024-01',
          ':to_skey': '2024-06',
          ':DDB_v_r3': true,
          ':DDB_v_r4': 'gift',
        },
        ExpressionAttributeNames: {
          '#DDB_id': 'id',
          '#DDB_date': 'date',
          '#DDB_f_r3_0': 'paid',
          '#DDB_f_r4_0': 'note',
        },
        ScanIndexForward: true,
        Limit: 100,
        FilterExpression: '#DDB_f_r3_0 = :DDB_v_r3 OR contains(#DDB_f_r4_0, :DDB_v_r4)',
      },
      null,
      1,
    ),
  );
});

test('an index is queried with values of the types that its keys have', () => {
  // Neither row states a type, so it comes from the definitions of the table. The number of 20
  // digits is beyond what a JavaScript number holds exactly and travels as text in $number, while
  // " 9.5 " is trimmed and fits a plain number.
  const byCustomer = fillIn([
    { attributeName: 'customer', attributeValue: '12345678901234567890' },
    { attributeName: 'total', operator: '>', attributeValue: ' 9.5 ' },
  ]);
  expect(requestOf(byCustomer)).toMatchObject({
    IndexName: 'ByCustomer',
    KeyConditionExpression: '#DDB_customer = :pkey AND #DDB_total > :skey',
    ExpressionAttributeValues: { ':pkey': { $number: '12345678901234567890' }, ':skey': 9.5 },
  });
  const byStatus = fillIn([{ attributeName: 'order-status', attributeValue: 'open' }]);
  // A placeholder cannot contain a minus sign, so it becomes "_" and its hexadecimal code, 2d, is
  // added at the end. The real name stays in ExpressionAttributeNames.
  expect(requestOf(byStatus)).toMatchObject({
    KeyConditionExpression: '#DDB_order_status_2d = :pkey',
    ExpressionAttributeNames: { '#DDB_order_status_2d': 'order-status' },
  });
});

// Both ways to write a range are covered: two rows with one bound each, and one Between row
// without its second value.
test.each<{ range: string; rows: Filled[]; condition: string; value: string }>([
  {
    range: 'no lower end',
    rows: [{ operator: '>=' }, { operator: '<=', attributeValue: '2024' }],
    condition: '<= :to_skey',
    value: '2024',
  },
  {
    range: 'no upper end',
    rows: [{ operator: 'Between', attributeValue: '2023' }],
    condition: '>= :skey',
    value: '2023',
  },
])('a range with $range still has its other end', ({ rows, condition, value }) => {
  const state = fillIn([ID, ...rows.map(row => ({ attributeName: 'date', ...row }))]);
  // Both operators are two characters and a blank long, so slice(3) leaves the placeholder: "<=
  // :to_skey" gives ":to_skey".
  expect(requestOf(state)).toMatchObject({
    KeyConditionExpression: `#DDB_id = :pkey AND #DDB_date ${condition}`,
    ExpressionAttributeValues: { [condition.slice(3)]: value },
  });
});

test('a Scan compares the keys as the Query did', () => {
  // "date" is a key without a value, so the Scan must leave it out rather than compare it with an
  // empty string. "total" is declared as a number, which is why "5" is expected as 5.
  const rows = [
    ID,
    { attributeName: 'date' },
    { attributeName: 'total', operator: '!=', attributeValue: '5' },
  ] as const;
  const scan = requestOf(fillIn([...rows], { type: 'USE_INDEX', indexName: 'FORCE_SCAN' }));
  expect(Object.values(scan.ExpressionAttributeNames!)).toEqual(['id', 'total']);
  expect(Object.values(scan.ExpressionAttributeValues!)).toEqual(['A-1', 5]);
});

// The order of work is what matters here: the request is built while {{n}} is still a parameter,
// written as JSON, and filled in only afterwards. The type must survive in the written text,
// because the filter rows are no longer consulted.
test('a parameter has the type of its filter in the parameters that the user goes on with', () => {
  const written = JSON.stringify(
    requestOf(
      fillIn([
        { attributeName: 'customer', attributeValue: '{{n}}' },
        { attributeName: 'weight', attributeType: 'Number', attributeValue: '{{n}}' },
        { attributeName: 'note', operator: 'Size >', attributeValue: '{{n}}' },
        { attributeName: 'note', attributeValue: '{{n}}' },
        { attributeName: 'photo', attributeType: 'Binary', attributeValue: '{{n}}' },
      ]),
    ),
  );
  const { ExpressionAttributeValues = {} } = JSON.parse(substituteInJson(written, { n: '10' }));
  // A number whose digits are not known yet is written as { $number: "{{n}}" }. The parameter
  // stands inside a JSON string there, so filling in 10 gives the text "10" within the wrapper.
  // The plain text filter has no wrapper and gives just "10".
  const ten = { $number: '10' };
  expect(Object.values(ExpressionAttributeValues)).toEqual([ten, ten, ten, '10', { $binary: '10' }]);
});

// In the column "index", "table" stands for the key of the table itself and undefined for a Scan.
// The cases without an index show when a key row must not be taken out of the filter: a Query
// would then need a value it lacks, or would leave out items that the rows as a whole let through.
test.each<{ why: string; rows: Filled[]; actions?: QueryAction[]; index: string | undefined }>([
  { why: 'the table key comes first', rows: [ID], index: 'table' },
  {
    why: 'the user chose another',
    rows: [ID],
    actions: [{ type: 'USE_INDEX', indexName: 'ByTotal' }],
    index: 'ByTotal',
  },
  {
    why: 'the user wants a Scan',
    rows: [ID],
    actions: [{ type: 'USE_INDEX', indexName: 'FORCE_SCAN' }],
    index: undefined,
  },
  { why: 'a bound without a value says nothing', rows: [ID, { attributeName: 'date' }], index: 'table' },
  { why: 'no row names a partition key', rows: [{ attributeName: 'date', attributeValue: '2024' }], index: undefined },
  { why: 'the key is compared for inequality', rows: [{ ...ID, operator: '!=' }], index: undefined },
  { why: 'the key is one of two alternatives', rows: [NOTE, { ...ID, logicalEvaluation: 'OR' }], index: undefined },
  { why: 'something is an alternative to the key', rows: [ID, { ...NOTE, logicalEvaluation: 'OR' }], index: undefined },
  {
    why: 'the key stands in a group',
    rows: [
      { ...ID, groupStart: true },
      { ...NOTE, groupEnd: true },
    ],
    index: undefined,
  },
  {
    why: 'the index lacks an attribute that a filter needs',
    rows: [{ attributeName: 'order-status', attributeValue: 'open' }, NOTE],
    index: undefined,
  },
  { why: 'the key has two values', rows: [ID, { ...ID, attributeValue: 'B-2' }], index: undefined },
  {
    why: 'two bounds of the sort key are alternatives',
    rows: [
      ID,
      { attributeName: 'date', operator: '>=', attributeValue: '5' },
      { attributeName: 'date', operator: '<=', attributeValue: '2', logicalEvaluation: 'OR' },
    ],
    index: undefined,
  },
])('$index is queried because $why', ({ rows, actions = [], index }) => {
  const state = fillIn(rows, ...actions);
  const request = buildFetchParams(tab, state.filterExpressions, true, state.usedIndex);
  // This has to be checked besides the name of the index: a Scan and a Query of the table both
  // lack IndexName, so the next line cannot tell them apart.
  expect(request.operationType).toBe(index ? 'QUERY' : 'SCAN');
  expect(request.params?.IndexName ?? 'table').toBe(index ?? 'table');
  // Placeholders are made per row, so an attribute that two rows name appears twice. With "A-1"
  // and "B-2" both asked of "id", the list is id, id.
  const names = Object.values(request.params?.ExpressionAttributeNames ?? {});
  // A Scan filters by every row, those of the keys included.
  if (!index) expect(names).toEqual(rows.map(row => row.attributeName));
});

// P stands for the path and V for the value of the only row. The lists show the rules of reading:
// JSON and quoted members keep their commas, blank members are dropped, an empty field still gives
// one empty value, and 1.10 stays text instead of turning into 1.1. Text that is no number is sent
// as it is, even where the type is Number.
test.each<{ row: Filled; expression: string; values: unknown }>([
  { row: { operator: 'Not Exists' }, expression: 'attribute_not_exists(P)', values: undefined },
  {
    row: { operator: 'Not Begins With', attributeValue: 'x' },
    expression: 'NOT begins_with(P, V)',
    values: { V: 'x' },
  },
  {
    row: { operator: 'In', attributeValue: '["a", "b,c"]' },
    expression: 'P IN (V_0, V_1)',
    values: { V_0: 'a', V_1: 'b,c' },
  },
  {
    row: { operator: 'In', attributeValue: '"a", "b,c"' },
    expression: 'P IN (V_0, V_1)',
    values: { V_0: 'a', V_1: 'b,c' },
  },
  {
    row: { operator: 'Not In', attributeValue: 'a, ,b' },
    expression: 'NOT P IN (V_0, V_1)',
    values: { V_0: 'a', V_1: 'b' },
  },
  {
    row: { operator: 'In', attributeType: 'Number', attributeValue: '[12345678901234567890, 2]' },
    expression: 'P IN (V_0, V_1)',
    values: { V_0: { $number: '12345678901234567890' }, V_1: 2 },
  },
  { row: { operator: 'In' }, expression: 'P IN (V_0)', values: { V_0: '' } },
  { row: { operator: 'In', attributeValue: '1.10' }, expression: 'P IN (V_0)', values: { V_0: '1.10' } },
  { row: { operator: 'Contains Any', attributeValue: 'a' }, expression: 'contains(P, V_0)', values: { V_0: 'a' } },
  {
    row: { operator: 'Contains All', attributeValue: 'a,b' },
    expression: '(contains(P, V_0) AND contains(P, V_1))',
    values: { V_0: 'a', V_1: 'b' },
  },
  {
    row: { operator: 'Not Between', attributeType: 'Number', attributeValue: '1', attributeValueTo: '2' },
    expression: 'NOT P BETWEEN V AND V_to',
    values: { V: 1, V_to: 2 },
  },
  {
    row: { operator: 'Not Between', attributeType: 'Number', attributeValueTo: '2' },
    expression: 'NOT P <= V_to',
    values: { V_to: 2 },
  },
  { row: { operator: 'Size Between', attributeValue: '3' }, expression: 'size(P) >= V', values: { V: 3 } },
  { row: { operator: 'Type Is', attributeValue: 'SS' }, expression: 'attribute_type(P, V)', values: { V: 'SS' } },
  { row: { operator: 'Is Not Null' }, expression: 'NOT attribute_type(P, V)', values: { V: 'NULL' } },
  {
    row: { operator: 'Is Empty' },
    expression: '(attribute_exists(P) AND (size(P) = V_zero OR P = V_empty))',
    values: { V_zero: 0, V_empty: '' },
  },
  { row: { operator: 'Size !=', attributeValue: '3' }, expression: 'size(P) <> V', values: { V: 3 } },
  { row: { attributeType: 'Number', attributeValue: 'abc' }, expression: 'P = V', values: { V: 'abc' } },
  { row: { attributeType: 'Binary', attributeValue: 'AQI=' }, expression: 'P = V', values: { V: { $binary: 'AQI=' } } },
])('$row.operator $row.attributeValue becomes $expression', ({ row, expression, values }) => {
  const { FilterExpression = '', ExpressionAttributeValues } = requestOf(fillIn([{ attributeName: 'note', ...row }]));
  // Only the common beginning of a value placeholder is replaced, so its ending stays visible:
  // ":DDB_v_r0_1" becomes "V_1" and ":DDB_v_r0_to" becomes "V_to".
  const short = (text: string) => text.replaceAll('#DDB_f_r0_0', 'P').replaceAll(':DDB_v_r0', 'V');
  expect(short(FilterExpression)).toBe(expression);
  // The values are shortened as JSON text because their placeholders are the names of members. An
  // operator without values has no such object at all, and the undefined must come through.
  expect(ExpressionAttributeValues && JSON.parse(short(JSON.stringify(ExpressionAttributeValues)))).toEqual(values);
});

// The number in a placeholder depends on how the path was read. Split at dots, it counts the
// parts, so "c" in a.b[2].c is #2. With a quoted name it counts every segment, list positions
// included, so "c" in the second path is #3. A literal attribute has no number, and "[0]" without
// a name before it is taken as a name.
test.each<{ path: string; mode?: FilterExpression['attributePathMode']; expression: string; names: string[] }>([
  { path: 'a.b[2].c', expression: '#0.#1[2].#2', names: ['a', 'b', 'c'] },
  { path: 'info["a.b"][0].c', expression: '#0.#1[0].#3', names: ['info', 'a.b', 'c'] },
  { path: 'a.b', mode: 'Literal attribute', expression: '#', names: ['a.b'] },
  { path: '[0]', expression: '#0', names: ['[0]'] },
])('the path $path names $names', ({ path, mode, expression, names }) => {
  const request = requestOf(fillIn([{ attributeName: path, attributePathMode: mode, operator: 'Exists' }]));
  // Removes what all placeholders of the row share, together with the underscore if there is one:
  // "#DDB_f_r0_1" becomes "#1" and the bare "#DDB_f_r0" becomes "#".
  expect(request.FilterExpression?.replaceAll(/#DDB_f_r0_?/g, '#')).toBe(`attribute_exists(${expression})`);
  expect(Object.values(request.ExpressionAttributeNames ?? {})).toEqual(names);
});

// Two of the rows sit just past a limit: 34 segments where 33 are allowed, and 101 values where
// 100 are. The trailing comma of the repeated "x," adds no further value, since blank members are
// dropped. "total" is refused only because it is a declared key that opens a group; without the
// bracket the empty row would simply be left out.
test.each<{ row: Filled; message: string }>([
  { row: { attributeName: '[0]["a"]' }, message: 'Invalid document path. Use name[0] or ["literal.name"].' },
  { row: { attributeName: '["a\\q"]' }, message: 'Invalid document path. Use name[0] or ["literal.name"].' },
  { row: { attributeName: '["a"]b' }, message: 'Invalid document path.' },
  { row: { attributeName: '["a"].' }, message: 'Incomplete document path.' },
  { row: { attributeName: '["a"]'.repeat(34) }, message: 'A document path must contain 1–33 segments.' },
  {
    row: { attributeName: 'a', attributeType: 'Binary', attributeValue: 'x' },
    message: 'Binary values must be valid base64 text.',
  },
  { row: { attributeName: 'a', operator: 'Size =', attributeValue: 'x' }, message: 'A size must be a number.' },
  {
    row: { attributeName: 'a', operator: 'Not In', attributeValue: 'x,'.repeat(101) },
    message: 'A filter takes up to 100 values, and "a" has 101. Share them among several filters.',
  },
  {
    row: { attributeName: 'total', groupStart: true },
    message: 'Give "total" a value or remove it: a group cannot begin or end with an empty filter.',
  },
  {
    row: { attributeName: 'a', attributeType: 'Boolean', attributeValue: '{{b}}' },
    message: 'Write true or false in place of {{b}}: only Simple filters have such parameters.',
  },
])('$row.attributeName is refused with "$message"', ({ row, message }) => {
  // The message is compared as a whole. A plain string given to toThrow would match any part, so
  // "Invalid document path." would also accept the longer sentence that begins the same way.
  expect(() => requestOf(fillIn([row]))).toThrow(expect.objectContaining({ message }));
});

test('a binary key needs a value', () => {
  const [definition] = tab.schema!.AttributeDefinitions;
  // Only the request sees the changed schema; the rows and the index were prepared with that of
  // the tab. As a mere filter the empty row would be dropped by asDeclared without a word, so the
  // error shows that the key was really used.
  const binaryKey = { ...tab.schema!, AttributeDefinitions: [{ ...definition!, AttributeType: 'B' as const }] };
  const { filterExpressions, usedIndex } = fillIn([{ attributeName: 'id' }]);
  expect(() => buildFetchParams({ ...tab, schema: binaryKey }, filterExpressions, true, usedIndex)).toThrow(
    'Binary key values cannot be empty.',
  );
});

test('groups are written only when every bracket has its partner', () => {
  const rows = [
    { attributeName: 'a', operator: 'Exists', groupStart: true },
    { attributeName: 'b', operator: 'Exists', logicalEvaluation: 'OR' },
    { attributeName: 'c', operator: 'Exists' },
  ] satisfies Filled[];
  // Shortens each condition to the number of its row, which leaves only the brackets and the words
  // between them to compare.
  const expressionOf = (filled: Filled[]) =>
    requestOf(fillIn(filled)).FilterExpression?.replaceAll(/attribute_exists\(#DDB_f_r(\d)_0\)/g, '$1');
  // The bracket that row 0 opens is never closed. It is left out of the expression, and
  // checkFilterGroups reports it separately.
  expect(expressionOf(rows)).toBe('0 OR 1 AND 2');
  expect(checkFilterGroups(fillIn(rows).filterExpressions)).toEqual({
    balanced: false,
    message: '1 filter group is not closed.',
  });
  // With a closing bracket on row 1 the pair is complete and changes the meaning: AND binds
  // tighter than OR, so without it row 0 alone would be enough.
  expect(expressionOf([rows[0]!, { ...rows[1]!, groupEnd: true }, rows[2]!])).toBe('(0 OR 1) AND 2');
  expect(checkFilterGroups(fillIn([ID, { ...rows[2]!, groupEnd: true }]).filterExpressions)).toEqual({
    balanced: false,
    message: 'The filter "c" closes a group that was never opened.',
  });
});

test('written parameters go out as they are', () => {
  // An empty key condition counts as none and leads to a Scan, yet it is still sent as written.
  // The capacity setting of the user also wins over the default TOTAL, which is filled in only
  // where it is absent, as in the second request.
  const params = { TableName: 'Orders', KeyConditionExpression: '', ReturnConsumedCapacity: 'NONE' } as const;
  expect(buildRawQueryFetchParams(tab, params)).toMatchObject({ operationType: 'SCAN', params });
  expect(buildRawQueryFetchParams(tab, { TableName: 'Orders', KeyConditionExpression: 'a = :b' })).toMatchObject({
    operationType: 'QUERY',
    params: { ReturnConsumedCapacity: 'TOTAL' },
  });
});
