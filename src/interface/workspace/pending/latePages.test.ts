/*
 * Checks that data read before a save cannot undo it in the grid when it arrives late. Pages come
 * in two ways: `startLongRead` feeds them by hand into a read that stays open, and a scripted Scan
 * answers one fetch with old items. Most tests set up one such case, and the last plays random
 * steps against snapshots of the store. Each test opens its own table into the shared `table`,
 * which is closed after it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { SampleRandom } from '../../../../test/support/samples/SampleRandom';
import { type Item, itemToAttributeValues, losslessEquals } from '../../../shared/values';

// Vitest lifts these calls above the imports, so the modules under test get the mocked notices
// from the start.
vi.mock('../../state/Notifications');
vi.mock('./notices/notifyConflicts');
vi.mock('./notices/notifyLostAttributes');

let table: Awaited<ReturnType<typeof openEditedTable>>;
afterEach(() => table.close());

/** Starts a long read, which gets its pages from the test. */
async function startLongRead(): Promise<(page: Item[]) => void> {
  // The empty handler swallows the request, so no page arrives but those that the test hands over.
  table.fake.onSend('FETCH_DATA_REQUEST', () => {});
  await table.fetch();
  // Taken from the tab after the fetch, so that the pages made below carry the keys of the read
  // that is now open.
  const { key, tablePath, requestKey = '', streamId = '' } = table.tab();
  const operationType = 'SCAN' as const;
  const read = { key, tablePath, path: tablePath, operationType, requestKey, streamId, willStreamMore: true };
  const stats = { miliseconds: 1, bytes: 1, consumedCapacity: 1, scannedItems: 1, matchedItems: 1 };
  let pages = 0;
  return Items => {
    const data = { Items, Count: Items.length };
    // The first page gives 0 > 0, so it is not marked as paginated; later ones are. The count is
    // raised here already, so the stats of the first page say 1.
    const isPaginatedData = pages++ > 0;
    const payload = { ...read, isPaginatedData, data, stats: { ...stats, pages, elapsedMilliseconds: pages } };
    table.tabs.dispatch({ type: 'FETCH_DATA_RESULT', payload });
  };
}

test('after a save, each page of a long read costs as much as its own rows', async () => {
  table = await openEditedTable([{ id: 'a', title: 0 }]);
  table.edit('a', { title: 1 });
  await table.save();
  const receive = await startLongRead();
  let looks = 0;
  // The getter counts how often the id is read, which measures the work without a clock.
  const rowNumber = (number: number): Item => ({
    get id() {
      looks += 1;
      return `row ${number}`;
    },
  });
  for (let page = 0; page < 100; page++) receive(Array.from({ length: 5 }, (_, row) => rowNumber(page * 5 + row)));
  expect(table.rows()).toHaveLength(500);
  // Allows ten looks for each of the 500 rows, 5000 in all. Going over all rows again with each
  // page would take at least 5 + 10 + … + 500 = 25250 and fail.
  expect(looks).toBeLessThan(500 * 10);
});

test('an old page of a long read does not take back what was saved, wherever its item stands', async () => {
  table = await openEditedTable([{ id: 'a', title: 0 }]);
  const receive = await startLongRead();
  receive([{ id: 'a', title: 0 }]);
  receive([{ id: 'b' }]);
  table.add({ id: 'new', title: 1 });
  await table.save();
  // Both kinds of row are edited: one added during the read and one that its first page brought.
  for (const id of ['new', 'a']) table.edit(id, { title: 2 });
  await table.save();
  // The page still has the title that 'new' was first saved with. The row must keep title 2 and
  // its place at the front, and only 'c' is appended.
  receive([{ id: 'new', title: 1 }, { id: 'c' }]);
  expect(table.rows()).toEqual([{ id: 'new', title: 2 }, { id: 'a', title: 2 }, { id: 'b' }, { id: 'c' }]);
  await table.settle();
});

test('an old page does not take a waiting change for saved', async () => {
  const item = { id: 'a', title: 0 };
  table = await openEditedTable([item]);
  table.edit('a', { title: 1 });
  await table.save();
  // Back to the value that the old page has. Grid and page now agree while the store still has
  // title 1, so the change must go on waiting.
  table.edit('a', { title: 0 });
  table.script('Scan', { times: 1, reply: { Items: [itemToAttributeValues(item)], Count: 1 } });
  await table.fetch();
  expect(table.looks()).toEqual([['a', 'changed']]);
  await table.save();
  // Shows that the change was really written: had the page passed for the saved state, title 1
  // would be left in the store.
  expect(await table.stored()).toEqual({ a: item });
});

test('a row that is still to be read again can get another key', async () => {
  const items = [{ id: 'a' }, { id: 'b', title: 1 }];
  table = await openEditedTable(items);
  const receive = await startLongRead();
  receive([items[0]!]);
  // The page with 'b' has not come in again, yet changing its key to 'c' must be accepted; an
  // empty id would mean a refusal.
  expect(table.manager.enqueue(NOTES, 'PUT', { id: 'c', title: 1 }, true, items[1])).not.toBe('');
  await table.save();
  expect(await table.stored()).toEqual({ a: { id: 'a' }, c: { id: 'c', title: 1 } });
});

test('an old page does not take back what a bulk edit has done', async () => {
  const [before, after] = [0, 1].map(title => ({ id: 'a', title }));
  table = await openEditedTable([before!]);
  // Written to the store directly, so the grid can learn of the change only from the history entry
  // recorded below.
  await table.put(after!);
  const change = {
    tablePath: NOTES,
    source: 'bulk',
    operationType: 'UPDATE',
    key: { id: 'a' },
    before,
    after,
  } as const;
  table.history.dispatch({ type: 'RECORD', entries: [change] });
  // The reply is the item from before the bulk edit, although the store has the later one.
  table.script('Scan', { times: 1, reply: { Items: [itemToAttributeValues(before!)], Count: 1 } });
  await table.fetch();
  expect(table.rows()).toEqual([after]);
});

test('a row shows no more of an attribute than was asked for, also after a bulk edit of it', async () => {
  const [before, after] = [1, 2].map(y => ({ id: 'a', more: { x: 0, y } }));
  table = await openEditedTable([after!]);
  const change = {
    tablePath: NOTES,
    source: 'bulk',
    operationType: 'UPDATE',
    key: { id: 'a' },
    before,
    after,
  } as const;
  table.history.dispatch({ type: 'RECORD', entries: [change] });
  // The recorded item has `more.x` as well. Putting it over the row whole would show an attribute
  // that the projection left out.
  await table.fetch({ params: { TableName: 'notes', ProjectionExpression: 'id, more.y' } });
  expect(table.rows()).toEqual([{ id: 'a', more: { y: 2 } }]);
});

test.each([
  ['a part of the table', { Segment: 0, TotalSegments: 2 }],
  ['no rows', { Select: 'COUNT' as const }],
])('a read that asks for %s does not get what was saved', async (_read, params) => {
  table = await openEditedTable([{ id: 'a', title: 0 }, { id: 'b' }]);
  table.edit('a', { title: 1 });
  await table.save();
  // The reply has no items. The saved 'a' must not be added to it, since such a read says nothing
  // about whether that row belongs in the result.
  table.script('Scan', { times: 1, reply: { Items: [], Count: 1 } });
  await table.fetch({ params: { TableName: 'notes', ...params } });
  expect(table.rows()).toEqual([]);
});

const STEPS = 40;
/**
 * Three of the four exist at the start, so an addition can meet a free key or a taken one.
 */
const IDS = ['a', 'b', 'c', 'd'];

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'however old a page is, the grid shows what the user has saved (%i)',
  async seed => {
    const random = new SampleRandom(seed);
    table = await openEditedTable(IDS.slice(0, 3).map(id => ({ id, title: 0 })));
    // One snapshot for the start and one after each step; the last is what the store holds when a
    // page is received.
    const states = [await table.stored()];
    /** The ids of items that nobody else has changed since the user did. */
    const mine = new Set<string>();

    // The extra item gives `pick` something to choose when the grid is empty, and may name an item
    // that is gone.
    const anyRow = () => random.pick([...table.rows(), { id: 'a' }]);
    const steps = {
      edit: () => table.edit(String(anyRow().id), { [random.pick(['title', 'total'])]: random.pick([1, 2, 3]) }),
      add: () => table.add({ id: random.pick(IDS), title: 9 }),
      remove: () => table.manager.deleteRows(NOTES, [anyRow()]),
      // Takes the newest entry, which stands first in the history. With no history the list is
      // empty and nothing is undone.
      undo: () => table.manager.undoAll(table.history.getState().entries[NOTES]?.slice(0, 1) ?? []),
    };

    async function writeAsSomebodyElse(): Promise<void> {
      const id = random.pick(IDS);
      if (random.chance(30)) await table.remove(id);
      else await table.put({ id, title: random.pick([0, 1, 2, 3]) });
      // The user's save is no longer the last word on this item, so an old page may rightly show
      // something else.
      mine.delete(id);
    }

    async function change(): Promise<void> {
      const before = await table.stored();
      random.pick(Object.values(steps))();
      await table.save();
      // Drops what the save left waiting, so that the next page is compared with the store and not
      // with an open change.
      table.manager.discardAll(NOTES);
      const after = await table.stored();
      // Goes by what the store shows: a step that was refused, or that wrote the same values,
      // makes no item the user's.
      for (const id of IDS) if (!losslessEquals(before[id], after[id])) mine.add(id);
    }

    async function receiveOldPage(): Promise<void> {
      // One of the last four snapshots, or of fewer in the first steps. The newest can be drawn
      // too, and then the page is not old.
      const state = random.pick(states.slice(-4));
      const items: Item[] = Object.values(state);
      const { length } = items;
      const reply = { Items: items.map(item => itemToAttributeValues(item)), Count: length, ScannedCount: length };
      table.script('Scan', { times: 1, reply });
      await table.fetch();
      const rows = table.rows();
      const stored = await table.stored();
      // A page that is not old at all shows everything, also what somebody has put back as it was.
      for (const id of state === states.at(-1) ? IDS : mine) {
        // Comparing whole lists also catches a row shown twice, and a deleted item that an old
        // page brings back.
        expect(rows.filter(row => row.id === id)).toEqual(stored[id] ? [stored[id]] : []);
      }
    }

    for (let step = 0; step < STEPS; step++) {
      await (random.chance(20) ? writeAsSomebodyElse() : change());
      // Must come before the page is received, which recognises the current state by identity with
      // the last snapshot.
      states.push(await table.stored());
      if (random.chance(60)) await receiveOldPage();
    }
  },
);
