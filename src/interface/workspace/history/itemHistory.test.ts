/*
 * Tests the history from the derived entries to what a new store finds in the storage. Most cases
 * dispatch actions to a store, then look at its state or at that of a second store created after a
 * simulated closing of the window. Limits on the number of entries show in the first state, limits
 * on the storage in the second. The last tests need no store: they check the entries derived from
 * writes, their summaries and the grouping by age. All stores share one localStorage, which is
 * emptied before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ItemHistoryEntry } from '../types';
import { summarizeHistoryEntry } from './entryTexts';
import { ageLabel, groupHistoryEntriesByAge } from './groupHistoryEntriesByAge';
import { type CompletedWrite, historyEntriesFromOperation } from './historyEntriesFromOperation';
import { createItemHistoryStore } from './ItemHistoryContext';
import type { NewHistoryEntry } from './itemHistoryReducer';

/**
 * The two paths differ in the table name alone, the part that a transaction's entry may replace.
 */
const ORDERS = 'dev#eu-west-1#Orders';
const USERS = 'dev#eu-west-1#Users';

beforeEach(() => {
  // What the store of the test before has still to write.
  dispatchEvent(new Event('pagehide'));
  // Comes after the event, so that what a former store writes out at the last moment is removed as
  // well.
  localStorage.clear();
});

/**
 * There is no `before`, so the reducer never takes such an update for one that changed nothing and
 * leaves it out.
 */
const change = (id: string, fields: Partial<NewHistoryEntry> = {}): NewHistoryEntry => ({
  id,
  tablePath: ORDERS,
  source: 'grid',
  operationType: 'UPDATE',
  key: { id },
  after: { id },
  ...fields,
});
/**
 * The batch or the source starts the ids, because RECORD leaves out entries whose id the table
 * already has. Batch "bulk" gives "bulk0", "bulk1" and so on.
 */
const changes = (count: number, fields?: Partial<NewHistoryEntry>) =>
  Array.from({ length: count }, (_, index) => change(`${fields?.batchId ?? fields?.source ?? ''}${index}`, fields));
/**
 * A table without entries gives an empty list, so a test can compare it like any other.
 */
const idsOf = (entries: readonly ItemHistoryEntry[] = []) => entries.map(({ id }) => id);

/** What the next window finds when this one is closed. */
function restart() {
  // Makes the stores write what is still pending before the new one reads. The former store stays
  // usable, and some tests go on dispatching to it.
  dispatchEvent(new Event('pagehide'));
  return createItemHistoryStore();
}

test('the history survives a restart as it was', () => {
  const store = createItemHistoryStore();
  store.dispatch({ type: 'RECORD', entries: [change('a', { at: 1 }), change('b', { tablePath: USERS }), change('c')] });
  store.dispatch({ type: 'UNDO_FAILED', tablePath: ORDERS, id: 'a', error: 'It changed.' });
  store.dispatch({ type: 'UNDO_FAILED', tablePath: ORDERS, id: 'c', error: 'It changed.' });
  store.dispatch({ type: 'MARK_UNDONE', tablePath: ORDERS, id: 'c', undoneBy: 'x' });
  store.dispatch({ type: 'CLEAR', tablePath: USERS });

  localStorage.setItem('sorvanta.itemHistory:broken', '{');
  localStorage.setItem('sorvanta.itemHistory:foreign', '[{"id":1},{"id":"a","at":1}]');
  const { entries } = restart().getState();
  // The failed undo left isItemGone and isKeyTaken as undefined on the entries; toEqual disregards
  // such properties.
  expect(entries).toEqual({ [ORDERS]: store.getState().entries[ORDERS] });
  expect(entries[ORDERS]).toMatchObject([
    { id: 'c', undoneBy: 'x' },
    { id: 'a', at: 1, undoError: 'It changed.' },
  ]);
  // Marking an entry as undone takes its error away, although the failure was reported first.
  expect(entries[ORDERS]![0]).not.toHaveProperty('undoError');
  expect(localStorage.getItem('sorvanta.itemHistory:broken')).toBeNull();
});

test('the oldest changes are forgotten, but never a part of a batch', () => {
  const store = createItemHistoryStore();
  // Read anew at each call, since every recorded change puts a new array in the state.
  const kept = () => store.getState().entries[ORDERS]!;
  store.dispatch({ type: 'RECORD', entries: changes(501) });
  expect([kept().length, kept()[0]!.id, kept().at(-1)!.id]).toEqual([500, '500', '1']);

  store.dispatch({ type: 'RECORD', entries: changes(2000, { batchId: 'bulk' }) });
  store.dispatch({ type: 'RECORD', entries: [change('later')] });
  // The first 500 entries are "later" and 499 of the batch, and the cut moves down to the last
  // entry of that batch: 1 + 2000.
  expect(kept()).toHaveLength(2001);
  // All of the batch can still be taken back while that is done.
  store.dispatch({ type: 'RECORD', entries: changes(600, { source: 'undo', undoOf: 'x' }) });
  // Entries that are all undos skip the limit, so 600 are added to 2001 and nothing is cut.
  expect(kept()).toHaveLength(2601);
  // Then the undos go first.
  store.dispatch({ type: 'RECORD', entries: [change('last')] });
  // Of 2602 entries 2102 are in excess. The 600 undos are the only dispensable ones and go; the
  // batch reaches into the first 500 and keeps the rest: "last", "later" and 2000.
  expect(kept()).toHaveLength(2002);
  store.dispatch({ type: 'RECORD', entries: changes(499, { source: 'editor' }) });
  // Now the 499 new entries and "last" fill the 500 places. No entry of the batch is among them,
  // so it goes as a whole, along with "later".
  expect(kept()).toHaveLength(500);
  // The sum of all cuts: 1 + 500 + 600 + 2001. It stands under the empty name because nothing of
  // the bulk batch is left.
  expect(store.getState().dropped[ORDERS]).toEqual({ '': 3102 });

  // Another change came while the batch was written.
  const batch = changes(600, { batchId: 'x' });
  const parts = [batch.slice(300), [change('between')], batch.slice(0, 300)];
  for (const entries of parts) store.dispatch({ type: 'RECORD', entries });
  // The 500th place falls into the older part of the batch, so the cut comes after its last entry:
  // 600 and the one between.
  expect(kept()).toHaveLength(601);
});

test('both halves of a changed key are kept, or neither', () => {
  const store = createItemHistoryStore();
  const move = [change('move', { operationType: 'PUT' }), change('move-1', { operationType: 'DELETE' })];
  store.dispatch({ type: 'RECORD', entries: [...move, ...changes(499)] });
  // The limit falls between the two halves. They count as one batch by the id of their write, so
  // 501 entries stay.
  expect(idsOf(store.getState().entries[ORDERS]).slice(-2)).toEqual(['move-1', 'move']);
  store.dispatch({ type: 'RECORD', entries: [change('next')] });
  // One more entry moves both halves beyond the first 500, and they go together.
  expect(idsOf(store.getState().entries[ORDERS]).at(-1)).toBe('0');

  store.dispatch({ type: 'CLEAR', tablePath: ORDERS });
  const after = { text: 'x'.repeat(700_000) };
  const long = [
    change('long', { after, operationType: 'PUT' }),
    change('long-1', { after, operationType: 'DELETE' }),
    change('a', { after }),
  ];
  store.dispatch({ type: 'RECORD', entries: long });
  // "a" and one half take 1.4 million characters, less than the 1.8 million that the test of the
  // shared room finds stored. With both halves it would be 2.1 million, so neither is stored.
  expect(idsOf(restart().getState().entries[ORDERS])).toEqual(['a']);
});

test('changes that are undone make room for those that are not', () => {
  const store = createItemHistoryStore();
  store.dispatch({ type: 'RECORD', entries: changes(500, { batchId: 'batch' }) });
  for (const id of ['batch7', 'batch8']) store.dispatch({ type: 'MARK_UNDONE', tablePath: ORDERS, id, undoneBy: 'x' });
  store.dispatch({ type: 'RECORD', entries: [change('new')] });
  const ids = idsOf(store.getState().entries[ORDERS]);
  // One entry is in excess, and the two undone ones are dispensable. The older of them, "batch7",
  // goes; "batch0" is older still but not undone, so it stays.
  expect([ids.length, ids[0], ids.includes('batch7'), ids.includes('batch8'), ids.at(-1)]).toEqual([
    500,
    'new',
    false,
    true,
    'batch0',
  ]);
  // Nothing is missing for an undo of the batch.
  expect(store.getState().dropped[ORDERS]).toEqual({ '': 1 });
});

test('all tables share one room in the storage, in which the newest changes have precedence', () => {
  const store = createItemHistoryStore();
  const image = (characters: number) => ({ after: { text: 'x'.repeat(characters) } });
  const record = (id: string, at: number, tablePath: string, characters: number) =>
    store.dispatch({ type: 'RECORD', entries: [change(id, { at, tablePath, ...image(characters) })] });
  record('a', 1, ORDERS, 900_000);
  record('b', 2, USERS, 900_000);
  record('huge', 3, USERS, 2_000_000);
  record('c', 4, USERS, 900_000);
  // The limit of the storage does not touch the state in memory, which keeps even the entry of two
  // million characters.
  expect(idsOf(store.getState().entries[USERS])).toEqual(['c', 'huge', 'b']);
  expect(idsOf(restart().getState().entries[USERS])).toEqual(['c']);
  expect(idsOf(restart().getState().entries[ORDERS])).toEqual(['a']);
  // "c" and "a" are stored, 1.8 million characters together; "huge" and "b" are the two counted as
  // dropped.
  expect(restart().getState().dropped).toEqual({ [USERS]: { '': 2 } });

  // What is undone makes room first, and of a batch is known how much is missing.
  store.dispatch({ type: 'MARK_UNDONE', tablePath: USERS, id: 'c', undoneBy: 'x' });
  const batch = { at: 1.5, batchId: 'batch', ...image(400_000) };
  store.dispatch({ type: 'RECORD', entries: ['d', 'e', 'f', 'g'].map(id => change(id, batch)) });
  const { entries, dropped } = restart().getState();
  // "b", "g" and "f" take 1.7 million characters, and "e" would make it 2.1 million. "c" is the
  // newest but undone, so it gives way.
  expect([idsOf(entries[USERS]), idsOf(entries[ORDERS])]).toEqual([['b'], ['g', 'f']]);
  // "d" and "e" count under their batch because "f" and "g" are left of it; "a" belongs to no
  // batch.
  expect(dropped).toEqual({ [ORDERS]: { '': 1, batch: 2 }, [USERS]: { '': 2 } });
  store.dispatch({ type: 'CLEAR', tablePath: ORDERS });
  // Clearing a table also forgets how much of it was dropped.
  expect(restart().getState().dropped[ORDERS]).toBeUndefined();
});

test('a correction of thousands of items, undone or not, leaves other changes alone', () => {
  const store = createItemHistoryStore();
  store.dispatch({ type: 'RECORD', entries: [change('elsewhere', { tablePath: USERS })] });
  const after = { text: 'x'.repeat(1000) };
  // Three million characters of text, more than the storage takes, while in memory the batch is
  // kept whole.
  const correction = Array.from({ length: 3000 }, (_, index) =>
    change(`bulk-x-${index}`, { operationType: 'UPDATE', batchId: 'bulk-x', after }),
  );
  store.dispatch({ type: 'RECORD', entries: correction });
  store.dispatch({ type: 'RECORD', entries: [change('later')] });
  let { entries } = restart().getState();
  expect(idsOf(entries[USERS])).toEqual(['elsewhere']);
  // Only part of the batch is stored, yet the older entry of the other table was not pushed out by
  // it.
  expect(entries[ORDERS]!.length).toBeGreaterThan(1500);

  const undos = correction.map(({ id }) => change(`undo${id}`, { operationType: 'UPDATE', undoOf: id!, after }));
  // Leads from the id of what was taken back to the id of its undo, the direction in which the
  // reducer looks it up.
  const undoneBy = new Map(correction.map(({ id }) => [id!, `undo${id}`]));
  store.dispatch({ type: 'RECORD', entries: undos, undoneBy });
  ({ entries } = restart().getState());
  // The correction is now undone and the rest are undos, so both give way to "later", which is
  // neither.
  expect([idsOf(entries[USERS]), idsOf(entries[ORDERS]).includes('later')]).toEqual([['elsewhere'], true]);
});

test('an undo is never stored without the mark on what it has taken back', () => {
  const store = createItemHistoryStore();
  store.dispatch({ type: 'RECORD', entries: [change('a')] });
  restart();
  const undo = change('b', { undoOf: 'a' });
  const killed = createItemHistoryStore();
  // Entry and mark travel in one action, so no state exists that has the undo without the mark.
  killed.dispatch({ type: 'RECORD', entries: [undo], undoneBy: new Map([['a', 'b']]) });
  // No closing event came in between, so this store finds just what was written during the
  // dispatch.
  expect(createItemHistoryStore().getState().entries[ORDERS]).toMatchObject([{ id: 'b' }, { id: 'a', undoneBy: 'b' }]);
});

test('a change is stored at once, and many that follow each other together', () => {
  // Holds back the delayed write until the timers are run, so that the state of the storage before
  // it can be checked.
  vi.useFakeTimers();
  const write = vi.spyOn(Storage.prototype, 'setItem');
  const store = createItemHistoryStore();
  for (const id of ['a', 'b', 'c']) store.dispatch({ type: 'RECORD', entries: [change(id)] });
  expect(idsOf(createItemHistoryStore().getState().entries[ORDERS])).toEqual(['a']);
  vi.runAllTimers();
  expect(idsOf(createItemHistoryStore().getState().entries[ORDERS])).toEqual(['c', 'b', 'a']);
  // One write for "a" at once and one for "b" and "c" together.
  expect(write).toHaveBeenCalledTimes(2);
  write.mockRestore();
  vi.useRealTimers();
});

test('when others have filled the storage, the newest changes still find room', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Taken before the spy is set, as the replacement would otherwise call itself.
  const setItem = Storage.prototype.setItem;
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    // Both entries in one text exceed this limit, while "b" alone, with some 400,000 characters,
    // stays below it.
    if (text.length > 600_000) throw new Error('QuotaExceededError');
    setItem.call(this, key, text);
  });
  const store = createItemHistoryStore();
  const after = { text: 'x'.repeat(400_000) };
  store.dispatch({ type: 'RECORD', entries: [change('a', { after }), change('b', { after })] });
  expect(idsOf(restart().getState().entries[ORDERS])).toEqual(['b']);
  vi.restoreAllMocks();
});

test('a full storage costs nothing but the restart', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError');
  });
  const store = createItemHistoryStore();
  store.dispatch({ type: 'RECORD', entries: [change('a')] });
  // The failed write must not undo the change in memory; it shows only in the warning.
  expect(idsOf(store.getState().entries[ORDERS])).toEqual(['a']);
  expect(warn).toHaveBeenCalledWith('Could not persist the item history');
  full.mockRestore();
  warn.mockRestore();
});

const TableName = 'Orders';
const old = { id: 1, total: 1, hidden: true };

// Each row gives a write, the entries expected from it and their summaries. The old item comes in
// `result`. A put replaces the whole item, hence the removed "hidden". Of the five parts of the
// transaction three give entries: the condition check changes nothing, and the old item of the
// last put could not be read. In the last row both texts of "settings" are longer than 60
// characters and begin alike, so they are shown from near the difference, and the long number
// loses its wrapper.
test.each<{ write: CompletedWrite; entries: object[]; summaries: string[] }>([
  {
    write: {
      tablePath: ORDERS,
      id: 'put',
      operationType: 'PUT',
      params: { TableName, Item: { id: 1, total: 2 } },
      result: { Attributes: old },
    },
    entries: [{ operationType: 'PUT', source: 'grid', key: { id: 1 }, before: old, after: { id: 1, total: 2 } }],
    summaries: ['total: 1 → 2, −hidden: true'],
  },
  {
    write: {
      tablePath: ORDERS,
      id: 'none',
      operationType: 'DELETE',
      params: { TableName, Key: { id: 1 } },
      result: {},
    },
    entries: [],
    summaries: [],
  },
  {
    write: {
      tablePath: ORDERS,
      id: 'update',
      source: 'mcp',
      operationType: 'UPDATE',
      params: { TableName, Key: { id: 2 }, UpdateExpression: 'SET a = :a', ExpressionAttributeValues: { ':a': 1 } },
      result: {},
    },
    entries: [{ operationType: 'UPDATE', source: 'mcp', key: { id: 2 }, after: { id: 2, a: 1 } }],
    summaries: ['Item created'],
  },
  {
    write: {
      tablePath: ORDERS,
      id: 'unknown',
      operationType: 'UPDATE',
      params: { TableName, Key: { id: 1 }, UpdateExpression: 'SET a = size(b)' },
      result: { Attributes: old },
    },
    entries: [{ operationType: 'UPDATE', before: old, afterUnknown: true }],
    summaries: ['Updated (resulting image unknown)'],
  },
  {
    write: {
      tablePath: ORDERS,
      id: 'transaction',
      operationType: 'TRANSACT_WRITE',
      params: {
        TransactItems: [
          { Put: { TableName, Item: { id: 2, total: 1 } } },
          { ConditionCheck: { TableName, Key: { id: 3 }, ConditionExpression: 'attribute_exists(id)' } },
          { Delete: { TableName, Key: { id: 1 } } },
          { Put: { TableName: 'Users', Item: { id: 9 } } },
          { Put: { TableName, Item: { id: 4 } } },
        ],
      },
      result: { oldItems: [{}, {}, { Item: old }, {}, { error: { message: 'Not read' } }] },
    },
    entries: [
      { operationType: 'PUT', tablePath: ORDERS, batchId: 'transaction', key: { id: 2 } },
      { operationType: 'DELETE', tablePath: ORDERS, batchId: 'transaction', key: { id: 1 }, before: old },
      { operationType: 'PUT', tablePath: USERS, batchId: 'transaction', key: { id: 9 } },
    ],
    summaries: ['Item created', 'Item deleted', 'Item created'],
  },
  {
    write: {
      tablePath: ORDERS,
      id: 'nested',
      operationType: 'PUT',
      params: {
        TableName,
        Item: { id: 1, settings: { a: 'x'.repeat(70), mail: true }, size: { $number: `1${'0'.repeat(20)}1` } },
      },
      result: { Attributes: { id: 1, settings: { a: 'x'.repeat(70), mail: false } } },
    },
    entries: [{ operationType: 'PUT' }],
    summaries: ['settings: …xxxxxxxxxxx","mail":false} → …xxxxxxxxxxx","mail":true}, +size: 1000000000000000000001'],
  },
])('the history tells what $write.id changed', ({ write, entries, summaries }) => {
  const derived = historyEntriesFromOperation(write, ['id']);
  // Objects may have more properties than expected, but the arrays must be equally long, so a
  // surplus entry fails the test.
  expect(derived).toMatchObject(entries);
  // The summary reads neither id nor time, so any values will do for the two that derived entries
  // lack.
  expect(derived.map(entry => summarizeHistoryEntry({ id: '', at: 0, ...entry }))).toEqual(summaries);
});

test('changes stand under how long ago they were made', () => {
  const now = Date.parse('2026-03-05T02:30:00Z');
  // In UTC, 120 minutes before 02:30 is 00:30 of the same day and 200 minutes before is 23:10 of
  // the day before, which parts "Earlier today" from "Earlier".
  const minutes = [0, 5, 30, 120, 200, 1];
  const entries = minutes.map(age => ({ id: `${age}`, at: now - age * 60_000, ...change('') }) as ItemHistoryEntry);
  // The last entry is out of order on purpose: only neighbours with the same label share a group,
  // so "Last 10 minutes" appears twice.
  expect(groupHistoryEntriesByAge(entries, now).map(group => ageLabel(group, now))).toEqual([
    'Just now',
    'Last 10 minutes',
    'Last hour',
    'Earlier today',
    'Earlier',
    'Last 10 minutes',
  ]);
});
