/*
 * Runs the tabs reducer in a store against a fake platform: tests dispatch actions, then look at
 * the state and at the messages that were sent. `openTable` brings the selected tab to its first
 * fetch, and `answer` plays the backend's page for that request. A page repeats the fields of its
 * request, since the key and the stream id decide whether it still counts or is late. Streaming
 * options and default queries reach the code through `localStorage`, so they are written before
 * the action that should notice them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type {
  FetchDataRequest,
  FetchDataResult,
  RequestFailure,
  TableDescription,
} from '../../../shared/protocol/tables';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import { setPlatform } from '../../platform';
import { createStore, type Store } from '../../utils/createStore';
import { pageStorage } from '../../utils/pageStorage';
import { notifyError, withdrawNotice } from '../Notifications';
import { readRecentTables } from '../recentTables';
import type { TabsAction } from './actions';
import { refetchLastQuery, refetchTables } from './refetchLastQuery';
import { createTabsState } from './TabsContext';
import { tabsReducer } from './tabsReducer';
import type { TabRecord, TabsState } from './types';

// Mocked so that the tests can count and inspect the calls of `notifyError` and `withdrawNotice`.
vi.mock('../Notifications');

const ORDERS = 'dev#eu-west-1#Orders';
const USERS = 'dev#eu-west-1#Users';

let fake: FakePlatform;
let store: Store<TabsState, TabsAction>;

// Storage, mock calls and sent messages would otherwise carry over, and the tests that count
// requests or notices rely on starting from nothing.
beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  fake = createFakePlatform();
  setPlatform(fake);
  store = createStore(tabsReducer, createTabsState());
});

function selectedTab(): TabRecord {
  const { tabs, selectedTabKey } = store.getState();
  return tabs.find(tab => tab.key === selectedTabKey)!;
}

/**
 * `slice` gives a plain array, which can be compared with literals, where `data` itself holds an
 * `ItemList`.
 */
function shownItems(): Item[] | undefined {
  return selectedTab().data?.Items?.slice();
}

/**
 * Two calls for one path give equal descriptions. Tests that need a changed table override a
 * single field of the result.
 */
function describe(path: string): TableDescription {
  return {
    TableName: parseTablePath(path).tableName,
    KeySchema: [
      { AttributeName: 'pk', KeyType: 'HASH' },
      { AttributeName: 'sk', KeyType: 'RANGE' },
    ],
    AttributeDefinitions: [],
  };
}

/** Opens the table in the selected tab, up to the request for its first page. */
function openTable(path: string): FetchDataRequest {
  store.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: path });
  // The second choice comes while the schema is still loading and must send nothing: the first
  // test finds just one `TABLE_DETAILS_REQUEST`.
  store.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: path });
  answerDetails(path);
  return lastFetch();
}

/**
 * The default `key` is worked out at each call, so the description goes to the tab that is
 * selected at that moment.
 */
function answerDetails(path: string, key = selectedTab().key): void {
  store.dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path, key, Table: describe(path) } });
}

/**
 * Returns the newest request even if the last action sent none, so a test that must prove a new
 * request compares keys or counts.
 */
function lastFetch(): FetchDataRequest {
  return fake.sentOn('FETCH_DATA_REQUEST').at(-1)!;
}

/** One page as the backend sends it for the request. */
function answer(request: FetchDataRequest, Items: Item[], page: Partial<FetchDataResult> = {}): void {
  // `data` and `stats` are taken out to be merged field by field, so a test can add a
  // `LastEvaluatedKey` without losing `Items`. The remaining fields replace those of the envelope.
  const { data, stats, ...echo } = page;
  store.dispatch({
    type: 'FETCH_DATA_RESULT',
    payload: {
      ...request,
      path: request.tablePath,
      streamId: request.streamId ?? '-1',
      isPaginatedData: request.isPaginatedData ?? false,
      willStreamMore: false,
      data: { Items, Count: Items.length, ScannedCount: Items.length * 2, ...data },
      stats: {
        miliseconds: 10,
        bytes: 100,
        consumedCapacity: 0.5,
        pages: 1,
        matchedItems: Items.length,
        scannedItems: Items.length,
        elapsedMilliseconds: 10,
        ...stats,
      },
      ...echo,
    },
  });
}

test('a table is described, read from its beginning, and its pages are put together', () => {
  const request = openTable(ORDERS);
  expect(request).toMatchObject({
    operationType: 'SCAN',
    params: { TableName: 'Orders', Limit: 100 },
    streamSize: 1000,
  });
  expect(fake.sent.map(message => message.channel)).toEqual(['TABLE_DETAILS_REQUEST', 'FETCH_DATA_REQUEST']);
  expect(readRecentTables()).toEqual([ORDERS]);

  answer(request, [{ total: 1, sk: 'a', pk: 'x' }], { willStreamMore: true });
  // The first page ends the loading, and `willStreamMore` keeps the stream open. The next page
  // falls back to false there, which closes it.
  expect(selectedTab()).toMatchObject({ isDataLoading: false, isStreaming: true });
  answer(request, [{ pk: 'x', sk: 'b', note: 'new' }], { isPaginatedData: true });

  // The numbers are sums of two pages with one item each: `ScannedCount` is twice the items, so 2
  // + 2 = 4, the times give 10 + 10 = 20 and the capacity 0.5 + 0.5 = 1. The key attributes lead
  // the list although the first item has `total` in front, and `note` joins at the end with the
  // second page.
  expect(selectedTab()).toMatchObject({
    title: 'Orders',
    isStreaming: false,
    attributesList: ['pk', 'sk', 'total', 'note'],
    rowsRequest: { operationType: 'SCAN', params: { TableName: 'Orders' } },
    stats: { items: 2, scannedCount: 4, pages: 2, miliseconds: 20, consumedCapacity: 1 },
  });
  expect(shownItems()?.map(item => item.sk)).toEqual(['a', 'b']);
});

test('the rows keep the request that they came from while another fetch runs and fails', () => {
  const scan = openTable(ORDERS);
  answer(scan, [{ pk: 'x', sk: 'a' }]);
  const statement = { tablePath: ORDERS, key: scan.key, operationType: 'SCAN' as const, sql: 'SELECT pk FROM "Users"' };
  store.dispatch({ type: 'FETCH_DATA_REQUEST', params: statement });
  const { requestKey } = lastFetch();
  const error = { kind: 'other', name: 'ValidationException', message: 'No such table' } as const;
  // Spreading the last request gives the failure the current `requestKey`, without which it would
  // count as late.
  store.dispatch({ type: 'FETCH_DATA_ERROR', payload: { ...lastFetch(), path: ORDERS, error } });

  // `lastParamsUsed` has already moved on to the failed statement, while the row and `rowsRequest`
  // below still belong to the scan.
  expect(selectedTab()).toMatchObject({
    error,
    requestKey,
    lastParamsUsed: { sql: statement.sql },
    isDataLoading: false,
  });
  expect(shownItems()).toHaveLength(1);
  expect(selectedTab().rowsRequest).toEqual({ operationType: 'SCAN', params: scan.params, sql: undefined });
  // The subject holds the key of the tab, so a later success in the same tab can withdraw exactly
  // this notice.
  const subject = `read ${scan.key}`;
  expect(notifyError).toHaveBeenCalledWith('No such table', 'Failed to fetch the data', expect.any(Function), subject);
  // The scan succeeded before anything had failed, so there was no notice to withdraw.
  expect(withdrawNotice).not.toHaveBeenCalled();

  store.dispatch({ type: 'FETCH_DATA_REQUEST', params: statement });
  answer(lastFetch(), [{ pk: 'x' }]);
  expect(selectedTab().rowsRequest?.sql).toBe(statement.sql);
  expect(withdrawNotice).toHaveBeenCalledExactlyOnceWith('error', subject);
});

test('a request that was refused is not made again when its table comes back', () => {
  const { key, ...scan } = openTable(ORDERS);
  answer(lastFetch(), [{ pk: 'x' }]);
  // The statement replaces the scan as `lastParamsUsed`, so the tab now has a refused request
  // beside rows from a good one.
  store.dispatch({ type: 'FETCH_DATA_REQUEST', params: { ...scan, key, sql: 'SELEC' } });
  const error = { kind: 'other', name: 'ValidationException', message: 'No' } as const;
  store.dispatch({ type: 'FETCH_DATA_ERROR', payload: { ...lastFetch(), path: ORDERS, error } });
  store.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: USERS });
  // USERS is left before its schema has come, so `tablesSeenIn` adds no entry for it and hands on
  // the one for ORDERS.
  store.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: ORDERS });
  // On leaving, the `ValidationException` made `tablesSeenIn` clear `lastParamsUsed` before it
  // asked for the last read. What comes back is the scan that the rows came from, without the text
  // `SELEC`.
  expect(selectedTab().lastParamsUsed).toMatchObject({ params: scan.params });
  expect(selectedTab().lastParamsUsed?.sql).toBeUndefined();
});

test('rows that are read again after a write have it, and later reads cost no more than before', () => {
  answer(openTable(ORDERS), [{ pk: 'x', sk: 'a' }]);
  // A write to USERS must not turn the reads of the ORDERS tab into consistent ones.
  refetchTables(store, [USERS]);
  expect(lastFetch().isConsistent).toBeUndefined();
  // An eventually consistent read in DynamoDB may miss a write that has just been made, so the
  // rows of the written table are read with `isConsistent`.
  refetchTables(store, [ORDERS]);
  expect(lastFetch()).toMatchObject({ isConsistent: true, params: { TableName: 'Orders' } });
  answer(lastFetch(), [{ pk: 'x', sk: 'a' }]);
  // A strongly consistent read takes twice the capacity, so the flag must not stay among the
  // remembered parameters that this refetch starts from.
  refetchLastQuery(selectedTab(), store.dispatch);
  expect(lastFetch().isConsistent).toBeUndefined();
});

// `leave` is a function because the table of cases is built before `beforeEach` has made a store.
// The stream id and the tab key can only be read once the test is running.
test.each<{ event: string; leave: () => TabsAction }>([
  { event: 'the stream was paused', leave: () => ({ type: 'PAUSE_STREAM', streamId: selectedTab().streamId }) },
  { event: 'another profile was chosen', leave: () => ({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName: 'prod' }) },
  { event: 'the tab shows another table', leave: () => ({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: USERS }) },
  { event: 'the tab shows no table', leave: () => ({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: '' }) },
  { event: 'the table was deleted', leave: () => ({ type: 'REMOVE_TABLE', tablePath: ORDERS }) },
  { event: 'the tab was closed', leave: () => ({ type: 'CLOSE_TAB', tabKey: selectedTab().key }) },
])('the first page is late when $event', ({ leave }) => {
  const profile = { name: 'dev', regions: [{ name: 'eu-west-1', tables: [{ tableName: 'Orders' }] }] };
  store.dispatch({ type: 'PROFILE_RESULT', profile });
  // A second tab is needed for the `CLOSE_TAB` case: the last tab stays, and then no stream would
  // be stopped.
  store.dispatch({ type: 'NEW_TAB' });
  const request = openTable(ORDERS);
  store.dispatch(leave());
  // Each way of leaving must tell the backend once to stop, with the id of the stream that was
  // left.
  expect(fake.sentOn('PAUSE_STREAM_REQUEST')).toEqual([request.streamId]);
  const left = store.getState();
  answer(request, [{ pk: 'x' }], { willStreamMore: true });
  // `toBe` compares identity: a late page must return the very same state object, not an equal
  // copy.
  expect(store.getState()).toBe(left);
  // After `CLOSE_TAB` this looks at the neighbour, in the other cases at the tab that had the
  // stream.
  expect(selectedTab()).toMatchObject({ isDataLoading: false });
  expect(selectedTab().isStreaming).toBeFalsy();
});

test('a page that cannot be stopped still counts after a change of the profile', () => {
  // With streaming off the request has no stream id, so the change of profile has nothing to pause
  // and its one page is still accepted. In the test before, the same change made the page late.
  localStorage.setItem('filterValues', '{"checked":false}');
  const request = openTable(ORDERS);
  expect(request).toMatchObject({ disableStream: true, streamId: undefined });
  store.dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName: 'prod' });
  answer(request, [{ pk: 'x' }]);
  expect(shownItems()).toHaveLength(1);
});

test('a table that is described again keeps its rows, unless it was made anew with another key', () => {
  const request = openTable(ORDERS);
  answer(request, [{ pk: 'x', sk: 'a' }]);
  // Plays a further description for the selected tab, either a table or an error, with the path
  // and key that make it count.
  const describeAgain = (details: { Table: TableDescription } | { error: RequestFailure }) =>
    store.dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path: ORDERS, key: selectedTab().key, ...details } });
  const before = store.getState();
  describeAgain({ error: { kind: 'other', name: 'Error', message: 'Offline' } });
  describeAgain({ Table: describe(ORDERS) });
  // Neither the failure nor the equal description may make a new state object. The failure is not
  // told either, since the tab already has a schema.
  expect(store.getState()).toBe(before);
  expect(notifyError).not.toHaveBeenCalled();
  // A changed `ItemCount` is taken over into the schema, but it does not make this another table,
  // so the rows stay.
  describeAgain({ Table: { ...describe(ORDERS), ItemCount: 7 } });
  expect(selectedTab().schema?.ItemCount).toBe(7);
  expect(shownItems()).toHaveLength(1);

  const KeySchema = [{ AttributeName: 'id', KeyType: 'HASH' as const }];
  // Another key schema means that the name now stands for a different table: the old rows go and a
  // new fetch starts.
  describeAgain({ Table: { ...describe(ORDERS), KeySchema } });
  expect(selectedTab()).toMatchObject({ schema: { KeySchema }, data: null, isDataLoading: true });
  // The new key makes any page that is still to come for the old table late.
  expect(lastFetch().requestKey).not.toBe(request.requestKey);

  // What is typed in the filter bar must not give way to the default query.
  pageStorage.defaultQuery.of(ORDERS).save({ id: 'open', name: 'Open', params: { filteringType: 'SIMPLE' } });
  store.dispatch({ type: 'SET_FILTERING_TYPE', filteringType: 'SQL' });
  // The key goes back from `id` to `pk` and `sk`, and there is a `TableId` now, so the table
  // counts as made anew once more. The default query saved above must not be applied, and `SQL`
  // stays chosen.
  describeAgain({ Table: { ...describe(ORDERS), TableId: 'new' } });
  expect(selectedTab()).toMatchObject({ filteringType: 'SQL', initialFiltersValue: undefined, isDataLoading: true });
});

test('a table that was deleted is no longer among the recent ones', () => {
  openTable(ORDERS);
  openTable(USERS);
  // The tab shows USERS by now, so the stored list must lose ORDERS even though no tab has it
  // open.
  store.dispatch({ type: 'REMOVE_TABLE', tablePath: ORDERS });
  expect(readRecentTables()).toEqual([USERS]);
});

test('deleting a table leaves empty tabs that wait for nothing', () => {
  // The profile lists the table, so that the test can also see it vanish from its region.
  const profile = { name: 'dev', regions: [{ name: 'eu-west-1', tables: [{ tableName: 'Orders' }] }] };
  store.dispatch({ type: 'PROFILE_RESULT', profile });
  answer(openTable(ORDERS), [{ pk: 'x', sk: 'a' }]);
  store.dispatch({ type: 'NEW_TAB' });
  // This tab is still waiting for its description when the table goes, while the first one already
  // has rows. Both must end up empty, and the waiting must end.
  store.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: ORDERS });
  store.dispatch({ type: 'REMOVE_TABLE', tablePath: ORDERS });
  expect(selectedTab()).toMatchObject({
    title: 'New Tab',
    tablePath: '',
    isSchemaLoading: false,
    isDataLoading: false,
  });
  expect(store.getState().tabs.map(({ data }) => data)).toEqual([undefined, undefined]);
  expect(store.getState().profiles[0]?.regions[0]?.tables).toEqual([]);
  // The description arrives after the removal. Its path no longer matches the empty `tablePath`,
  // so it must not bring a schema back.
  answerDetails(ORDERS);
  expect(selectedTab().schema).toBeUndefined();
});

test('the failure of a table that the tab has left is told, and nothing else happens', () => {
  // Two descriptions are now on their way for one tab, and only the one for USERS still concerns
  // it.
  store.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: ORDERS });
  store.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: USERS });
  const error = { kind: 'other', name: 'Error', message: 'Gone' } as const;
  const fail = (path: string) =>
    store.dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path, key: selectedTab().key, error } });

  fail(ORDERS);
  // The late failure must not end the wait for USERS, although both results carry the same tab
  // key.
  expect(selectedTab().isSchemaLoading).toBe(true);
  fail(USERS);
  expect(selectedTab()).toMatchObject({ isSchemaLoading: false, schemaError: error });
  expect(notifyError).toHaveBeenCalledTimes(2);

  // Choosing the table again is how the user retries.
  store.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: USERS });
  expect(selectedTab().isSchemaLoading).toBe(true);
  // The third request is the retry. It is sent because the load had ended in a failure; a repeated
  // choice during a load sends nothing.
  expect(fake.sentOn('TABLE_DETAILS_REQUEST').map(request => request.tablePath)).toEqual([ORDERS, USERS, USERS]);
});

// `end` is what the first page says about where it stopped, and `next` is how the following
// request must pass that on: a scan puts the key into `params` as `ExclusiveStartKey`, a statement
// carries its token beside the text.
test.each([
  {
    kind: 'a scan',
    params: { operationType: 'SCAN' as const, params: { TableName: 'Orders', Limit: 5 } },
    end: { LastEvaluatedKey: { pk: 'x' } },
    next: { params: { TableName: 'Orders', Limit: 5, ExclusiveStartKey: { pk: 'x' } } },
  },
  {
    kind: 'a statement',
    params: { operationType: 'SCAN' as const, sql: 'SELECT * FROM "Orders"' },
    end: { NextToken: 'token', LastEvaluatedKey: { sql: 'token' } },
    next: { sql: 'SELECT * FROM "Orders"', sqlNextToken: 'token' },
  },
])('$kind goes on behind its last page, with the options of that moment', ({ params, end, next }) => {
  const { key } = openTable(ORDERS);
  store.dispatch({ type: 'FETCH_DATA_REQUEST', params: { tablePath: ORDERS, key, ...params } });
  const first = lastFetch();
  answer(first, [{ pk: 'x' }], { data: end });
  // The options change after the first page, so the `disableStream` and `streamSize` of 7 checked
  // below can only come from a look at the moment of resuming.
  localStorage.setItem('filterValues', '{"checked":false,"initialStreamLimit":7}');
  store.dispatch({ type: 'RESUME_STREAM' });
  store.dispatch({ type: 'RESUME_STREAM' });

  // One request comes from `openTable`, one from the dispatch above and one from the two resumes:
  // the second resume finds the tab already reading on and sends nothing.
  expect(fake.sentOn('FETCH_DATA_REQUEST')).toHaveLength(3);
  expect(lastFetch()).toMatchObject({ ...next, isPaginatedData: true, disableStream: true, streamSize: 7 });
  expect(lastFetch().requestKey).not.toBe(first.requestKey);
  // Reading on counts as streaming and not as loading, because the first page is already shown.
  expect(selectedTab()).toMatchObject({ isStreaming: true, isDataLoading: false });

  answer(lastFetch(), [{ pk: 'y' }]);
  expect(shownItems()).toEqual([{ pk: 'x' }, { pk: 'y' }]);
  // The second page came without a key or token to go on from, so resuming has nothing to ask for
  // and the count stays at 3.
  store.dispatch({ type: 'RESUME_STREAM' });
  expect(fake.sentOn('FETCH_DATA_REQUEST')).toHaveLength(3);
});

test('what is read to its end was not cut short by a late pause', () => {
  const request = openTable(ORDERS);
  answer(request, [{ pk: 'x' }]);
  // The page had already ended the stream, so this pause must not leave a reason that makes
  // complete rows look cut short.
  store.dispatch({ type: 'PAUSE_STREAM', streamId: request.streamId });
  expect(selectedTab().stats?.stopReason).toBeUndefined();
});

test('switching streaming off ends a running stream at its next page', () => {
  const request = openTable(ORDERS);
  answer(request, [{ pk: 'x' }], { willStreamMore: true });
  // Writing to storage dispatches nothing, so the running stream can notice the change only when
  // its next page arrives.
  localStorage.setItem('filterValues', '{"checked":false}');
  answer(request, [{ pk: 'y' }], { willStreamMore: true, isPaginatedData: true });
  expect(fake.sentOn('PAUSE_STREAM_REQUEST')).toEqual([request.streamId]);
  // The page that reveals the change is still added, hence 2 pages, and only then is the stream
  // stopped.
  expect(selectedTab()).toMatchObject({ isStreaming: false, stats: { stopReason: 'streaming-disabled', pages: 2 } });
  // This page was on its way when the stream was stopped. It is late, and the rows stay at two.
  answer(request, [{ pk: 'z' }], { isPaginatedData: true });
  expect(shownItems()).toHaveLength(2);
});

/**
 * The stored form of a query, with `ofFavorite` as its form in a tab: `id` and `name` get new
 * names, and the fields of `params` move up to the top level.
 */
const favorite = { id: 'f1', name: 'Open orders', params: { filteringType: 'SQL', sqlQuery: 'SELECT 1' } };
const ofFavorite = { favoriteId: 'f1', favoriteName: 'Open orders', filteringType: 'SQL', sqlQuery: 'SELECT 1' };

// Filters given with the tab win over the default query, unless their `favoriteTablePath` names
// another table. Then they are dropped, and the default query applies if there is one.
test.each([
  { case: 'the default query', stored: favorite, given: undefined, applied: ofFavorite },
  {
    case: 'the filters it was opened with',
    stored: favorite,
    given: { sqlQuery: 'own' },
    applied: { sqlQuery: 'own' },
  },
  { case: 'the default query', stored: favorite, given: { favoriteTablePath: USERS }, applied: ofFavorite },
  { case: 'no filters of another table', stored: undefined, given: { favoriteTablePath: USERS }, applied: undefined },
])('a table opens with $case', ({ stored, given, applied }) => {
  if (stored) localStorage.setItem(`DEFAULT_${ORDERS}`, JSON.stringify(stored));
  store.dispatch({ type: 'NEW_TAB', tablePath: ORDERS, initialFiltersValue: given });
  // `openTable` would not do here, as it returns the first fetch, and none is sent when filters
  // are applied.
  answerDetails(ORDERS);
  if (applied) expect(selectedTab().initialFiltersValue).toMatchObject(applied);
  else expect(selectedTab().initialFiltersValue).toBeUndefined();
  // The filter bar runs the filters itself.
  expect(fake.sentOn('FETCH_DATA_REQUEST')).toHaveLength(applied ? 0 : 1);
});

test('a table comes back to its tab as it was read there last, whatever its default query is', () => {
  const first = openTable(ORDERS);
  store.dispatch({ type: 'SET_FILTERING_TYPE', filteringType: 'SQL' });
  // The spread keeps the path and key of the first request, while `sql` takes the place of its
  // `params`.
  store.dispatch({ type: 'FETCH_DATA_REQUEST', params: { ...first, params: undefined, sql: 'SELECT 1' } });
  openTable(USERS);
  // The way of filtering belongs to ORDERS, so USERS must begin without one.
  expect(selectedTab().filteringType).toBeUndefined();
  // Saved while the tab is away from ORDERS. On the way back the remembered statement must win
  // over it, so no filters are handed to the filter bar.
  localStorage.setItem(`DEFAULT_${ORDERS}`, JSON.stringify(favorite));
  expect(openTable(ORDERS)).toMatchObject({ sql: 'SELECT 1', tablePath: ORDERS });
  expect(selectedTab()).toMatchObject({ filteringType: 'SQL', initialFiltersValue: undefined });
});

test('tabs are opened, closed and chosen', () => {
  const first = selectedTab().key;
  store.dispatch({ type: 'NEW_TAB', tablePath: ORDERS });
  const second = selectedTab().key;
  store.dispatch({ type: 'NEW_TAB' });
  // The third tab is selected and last, so this must leave the selection where it is.
  store.dispatch({ type: 'NEXT_TAB' });
  const third = selectedTab().key;
  store.dispatch({ type: 'PREV_TAB' });
  expect(selectedTab().key).toBe(second);
  // The second tab has index 1, so the selection goes to index 0, the first tab.
  store.dispatch({ type: 'CLOSE_TAB', tabKey: second });
  expect(selectedTab().key).toBe(first);
  store.dispatch({ type: 'PREV_TAB' });
  // With index 0 there is no tab before it, and `Math.max(0, -1)` picks the one that moves up, the
  // third.
  store.dispatch({ type: 'CLOSE_TAB', tabKey: first });
  expect(store.getState()).toMatchObject({ selectedTabKey: third, tabs: [{ key: third, title: 'New Tab' }] });
});

test('another way of filtering forgets a request that it cannot show', () => {
  const { key } = openTable(ORDERS);
  answer(lastFetch(), [{ pk: 'x' }], { data: { LastEvaluatedKey: { pk: 'x' } } });
  store.dispatch({ type: 'SET_FILTERING_TYPE', filteringType: 'QUERY' });
  // A scan can still be shown under `QUERY`, so the request and the place to read on from are
  // kept.
  expect(selectedTab()).toMatchObject({ lastParamsUsed: { key }, lastEvaluatedKey: { pk: 'x' } });
  store.dispatch({ type: 'SET_FILTERING_TYPE', filteringType: 'SQL' });
  // Under `SQL` the scan cannot be shown. The place where it stopped goes with it, since a key
  // without its request has no use.
  expect(selectedTab().lastParamsUsed).toBeUndefined();
  expect(selectedTab().lastEvaluatedKey).toBeUndefined();
});

test('what is stored is shown in one tab in one step, each item by its whole key', () => {
  // Three rows share the same `pk` and one of them lacks `sk`, so matching by the partition key
  // alone would hit the wrong rows. The binary key is an object and must be compared by its
  // content.
  const rows = [{ pk: 'x', sk: 1 }, { pk: 'x', sk: 2 }, { pk: 'x' }, { pk: { $binary: 'QQ==' }, sk: 1 }];
  answer(openTable(ORDERS), rows);
  const tabKey = selectedTab().key;
  // Another tab of the same table is selected now, so the records have to find their tab by
  // `tabKey` and not by the selection.
  store.dispatch({ type: 'NEW_TAB', tablePath: ORDERS });
  const unlisted = { pk: 'y', sk: 1 };
  const changed = { pk: { $binary: 'QQ==' }, sk: 1, __sorvanta__note: 'mine' };
  store.dispatch({
    type: 'SHOW_STORED_RECORDS',
    tablePath: ORDERS,
    tabKey,
    records: [
      { key: { pk: 'x', sk: 2 } },
      { key: changed, before: rows[3], item: changed },
      { key: { pk: 'x' }, item: { pk: 'x', sk: 3 } },
      { key: unlisted, before: unlisted, item: { ...unlisted, total: 1 } },
    ],
  });
  store.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey });
  // The record with `sk` 2 has no item, so that row goes. `changed` takes the place of the row it
  // replaces, and the item with `sk` 3, which has no `before`, is new and goes to the front.
  // `unlisted` existed before but was not among the rows, so it is not added.
  expect(shownItems()).toEqual([{ pk: 'x', sk: 3 }, rows[0], rows[2], changed]);
  expect(selectedTab().attributesList).toContain('__sorvanta__note');
  store.dispatch({ type: 'PURGE_ALL_RECORDS', tablePath: ORDERS });
  expect(shownItems()).toEqual([]);
});
