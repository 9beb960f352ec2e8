/*
 * Checks that favourites, the default query and the history survive the way through the page's
 * storage, and that damaged or outdated entries are read without failing. Queries are written with
 * the functions the program uses, or put into the storage directly where they have to be broken.
 * All tests share one Orders tab.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import { readDefaultQuery } from '../../../state/readDefaultQuery';
import { pageStorage } from '../../../utils/pageStorage';
import { tableIndexes } from '../request/tableIndexes';
import { newFilterExpression } from '../state/newFilterExpression';
import { newQueryState, queryReducer } from '../state/queryReducer';
import { addFavorite, makeDefaultQuery, readFavorites, removeFavorite } from './favorites';
import { readQueryHistory, recordQueryHistory } from './queryHistory';
import { savedQueryState } from './savedQueryState';

const tab = ordersTab();
const { tablePath } = tab;

// The history and favourites live in localStorage, so one test would otherwise see the entries of
// another.
beforeEach(() => localStorage.clear());

const record = (sqlQuery: string) => recordQueryHistory({ tablePath, sqlQuery, filteringType: 'SQL' });
const recorded = () => readQueryHistory().map(entry => entry.sqlQuery);

// The second A has the same identity as the newest entry, so just its time moves to 60 s after the
// epoch. After B, A is no longer the newest and gets a new entry. With 3 entries there and 100
// more, the cap of 99 drops the oldest one by one.
test('only the newest query is renewed, and the oldest makes room', () => {
  vi.useFakeTimers({ now: 0 });
  record('A');
  vi.setSystemTime(60_000);
  record('A');
  vi.useRealTimers();
  expect(readQueryHistory()).toEqual([expect.objectContaining({ createdAt: '1970-01-01T00:01:00.000Z' })]);
  record('B');
  record('A');
  expect(recorded()).toEqual(['A', 'B', 'A']);
  for (let count = 0; count < 100; count++) record(`query ${count}`);
  expect(recorded()).toHaveLength(99);
  expect(recorded()[0]).toBe('query 99');
});

test('long queries leave room for everything else in the storage', () => {
  const long = (letter: string) => letter.repeat(200_000);
  // D and C take about 400,000 of the 500,000 characters, so B no longer fits but the short A
  // does. E has 600,000 and is skipped without pushing out the others.
  for (const query of ['A', long('B'), long('C'), long('D'), long('E').repeat(3)]) record(query);
  expect(recorded()).toEqual([long('D'), long('C'), 'A']);
});

test('a saved query comes back as it was, with the indexes that the table has now', () => {
  const pin = newFilterExpression({ attributeName: 'customer', attributeValue: '5' });
  const state = [
    { type: 'SET_INDEXES' as const, indexes: tableIndexes(tab), tablePath },
    { type: 'SET_FILTER_EXPRESSIONS' as const, filterExpressions: [pin] },
  ].reduce(queryReducer, newQueryState());
  addFavorite(tablePath, 'One customer', state, 'SIMPLE');
  const [favorite] = readFavorites(tablePath);
  // The favourite was saved without its table path; savedQueryState puts it back from the tab.
  expect(savedQueryState(favorite!.params, tab)).toEqual(state);

  // With no index on customer left, the saved one must not be used again.
  const withoutIndexes = ordersTab({ schema: { ...tab.schema!, GlobalSecondaryIndexes: [] } });
  expect(savedQueryState(favorite!.params, withoutIndexes)).toMatchObject({ usedIndex: undefined });
});

test('a saved query from a file may hold anything', () => {
  // The parameters are an object instead of text, one row is null, and a name and the statement
  // are numbers. The null row is dropped, while the other keeps its id and gets an empty name.
  const saved = { rawQuery: { Limit: 1 }, filterExpressions: [null, { attributeName: 5, id: 'a' }], sqlQuery: 7 };
  expect(savedQueryState(saved, tab)).toMatchObject({
    rawQuery: '{\n  "Limit": 1\n}',
    sqlQuery: '',
    filterExpressions: [{ id: 'a', attributeName: '', attributeValue: '', operator: '=' }],
  });
});

test('an imported history shows only what can be shown', () => {
  const sound = { tablePath, sqlQuery: 'A' };
  // One entry has no table, one a statement that is not text, and one a row that is not an object.
  const broken = [{ sqlQuery: 'B' }, { tablePath, sqlQuery: { text: 'C' } }, { tablePath, sorvantaParams: [null] }];
  pageStorage.queryHistory.write([...broken, sound]);
  expect(readQueryHistory()).toEqual([sound]);
});

test('a default query goes with its favourite only', () => {
  for (const name of ['first', 'second']) addFavorite(tablePath, name, newQueryState(), 'SQL');
  const [first, second] = readFavorites(tablePath);
  makeDefaultQuery(tablePath, first!.id);
  // There is one default per table, so this replaces the first; removing the first favourite then
  // leaves the default alone.
  makeDefaultQuery(tablePath, second!.id);
  removeFavorite(tablePath, first!.id);
  expect(readDefaultQuery(tablePath)).toMatchObject({ name: 'second', params: { filteringType: 'SQL' } });
  removeFavorite(tablePath, second!.id);
  expect([readDefaultQuery(tablePath), readFavorites(tablePath)]).toEqual([{}, []]);
});
