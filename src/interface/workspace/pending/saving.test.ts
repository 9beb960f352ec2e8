/*
 * Runs edits, saves and undos of table rows from start to end, with the notices mocked so that
 * their calls can be checked. A test opens a table with some items, queues changes by `edit`,
 * `add` or `deleteRows`, sends them with `save` or `executeAll`, and then compares what the table
 * stores, what the rows show and what the history holds. `put` and `remove` play somebody else who
 * writes to the table past the queue. Where the order of answers matters, a test gives a channel
 * an empty handler and emits the results itself. `settle` has to be awaited before results are
 * read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import type { ItemOperationResult, ItemWrite } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { notifyError, notifyInfo, notifySuccess, notifyWarning } from '../../state/Notifications';
import { getFetchingOptions, storeFetchingOptions } from '../../utils/fetchingOptions';
import { isUndoable } from '../history/useItemHistory';
import { notifyLostAttributes } from './notices/notifyLostAttributes';
import { notifyOpen } from './notices/notifyOpen';
import { notifySave } from './notices/notifySave';
import { BEING_SAVED } from './planning/EditedTable';

vi.mock('../../state/Notifications');
vi.mock('./notices/notifyLostAttributes');
vi.mock('./notices/notifyOpen');
// The other exports of this module stay real, because code under test may use them too; just the
// function that tells the outcome of a save is replaced, so that its counts can be compared.
vi.mock(import('./notices/notifySave'), async original => ({ ...(await original()), notifySave: vi.fn() }));

/**
 * Each test assigns this before anything else, since the helpers below and the closing after the
 * test read it at the time they are called.
 */
let table: Awaited<ReturnType<typeof openEditedTable>>;

// The mocks belong to the modules and outlive a test. Without this, checks such as
// `toHaveBeenCalledOnce` would count the calls of earlier tests as well.
beforeEach(() => vi.clearAllMocks());
afterEach(() => table.close());

const COPIES = 'local#eu-west-1#copies';
/**
 * The newest entry comes first, so `entries()[0]` is the last write, and an undo stands before the
 * entry that it undid. A table that has no history yet gives an empty list.
 */
const entries = (tablePath = NOTES) => table.history.getState().entries[tablePath] ?? [];

test('a failed write stays to be tried again, beside others that were saved', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  // The tab does not learn of this item, so the `add` below looks fine when it is queued and fails
  // when it is sent. Of the three writes the edit and the deletion succeed: 2 of 3.
  await table.put({ id: 'taken' });
  table.edit('a', { total: 1 });
  table.add({ id: 'taken' });
  table.manager.deleteRows(NOTES, [table.row('b')]);
  await table.save();
  expect(notifySave).toHaveBeenLastCalledWith({
    tablePath: NOTES,
    succeeded: 2,
    gone: 0,
    unseen: 0,
    total: 3,
    isDone: true,
  });
  expect(table.textOf(vi.mocked(notifyOpen).mock.lastCall![0])).toMatch(/^1 operation failed and stays queued/);
  expect(table.rows()).toEqual([{ id: 'taken' }, { id: 'a', total: 1 }]);
  expect(table.looks()).toEqual([
    ['taken', 'new'],
    ['a', undefined],
  ]);
  // The two writes that succeeded share one batch id, although the third of the same save failed.
  // The history can therefore still treat them as one step.
  expect(new Set(entries().map(({ batchId }) => batchId)).size).toBe(1);

  // With the item in the way gone, the very same queued write can succeed. It is sent alone by its
  // id, which leads to the notice for a single operation instead of the summary of a save.
  await table.remove('taken');
  const [failed] = table.manager.getEnqueuedByTable(NOTES);
  table.manager.execute(failed!.id);
  await table.settle();
  expect(notifySuccess).toHaveBeenCalledWith('Operation succeeded.');
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 1 }, taken: { id: 'taken' } });
});

test('a change moves onto an item that has changed since, and is saved with the next save', async () => {
  table = await openEditedTable([{ id: 'a', total: 1, status: 'open' }]);
  table.edit('a', { total: 2 });
  await table.put({ id: 'a', total: 1, status: 'done' });
  // The edit was made on status "open" but the table now says "done", so this save writes nothing
  // to the item. The change to `total` is laid over the newer item instead and stays queued, and
  // the user is told once.
  await table.save();
  expect(notifyOpen).toHaveBeenCalledOnce();
  expect(table.textOf(vi.mocked(notifyOpen).mock.lastCall![0])).toMatch(/^Item id="a" .* was not saved yet/);
  expect(table.row('a')).toEqual({ id: 'a', total: 2, status: 'done' });
  // Others may change it again and again.
  await table.put({ id: 'a', total: 1, status: 'archived' });
  await table.save();
  // The status has changed once more since the notice, from "done" to "archived", yet the save
  // goes through: another attribute than the edited one does not hold it up a second time. The
  // foreign value survives beside `total: 2`.
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 2, status: 'archived' } });
  expect(table.queue.getState().enqueued).toEqual([]);
});

test('an item that a running save has deleted is not edited, but its deletion can be undone', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  const row = table.row('a');
  table.manager.deleteRows(NOTES, table.rows());
  // Not awaited, so both deletions are on their way while the next lines run.
  table.manager.executeAll(NOTES);
  const deletion = table.fake
    .sentOn('ITEM_OPERATION_REQUESTS')[0]!
    .find(({ params }) => 'Key' in params && params.Key.id === 'a')!;
  // Answers the deletion of "a" and leaves that of "b" open, so the save has not ended. The row of
  // "a" may still be on the screen at this point, which is why an edit of it has to be refused
  // while its history entry can already be undone.
  table.fake.emit('ITEM_OPERATION_RESULTS', [{ ...deletion, result: { Attributes: row }, endDate: '1.00' }]);
  expect(table.manager.enqueue(NOTES, 'PUT', { ...row, total: 1 }, true, row)).toBe('');
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(BEING_SAVED);
  expect(table.manager.undo(entries()[0]!)).not.toBe('');
  await table.settle();
});

test('a change that is typed back is no change any more, and no refusal', async () => {
  table = await openEditedTable([
    { id: 'a', total: 1 },
    { id: 'b', total: 1 },
  ]);
  for (const id of ['a', 'b']) table.edit(id, { total: 2 });
  // Typing the old value back takes the queued write away, but it must not look like a refusal to
  // the caller: the result differs from the one that a refused edit gives.
  expect(table.edit('a', { total: 1 })).not.toBe('');
  expect(table.edit('b', { total: 1 })).not.toBe('');
  expect(notifyInfo).toHaveBeenLastCalledWith('No attribute changed, so this item has nothing to save.');
  expect(table.queue.getState().enqueued).toEqual([]);

  table.manager.deleteRows(NOTES, [table.row('a')]);
  // An edit without any change, on a row that waits for its deletion, takes the deletion back.
  // Nothing is left to save, so the queue ends up empty.
  table.edit('a', {});
  expect(notifyInfo).toHaveBeenLastCalledWith('This item was about to be deleted. It stays now.');
  expect(table.queue.getState().enqueued).toEqual([]);
});

test('a batch is taken back several items at a time, and brought back as a whole', async () => {
  table = await openEditedTable([{ id: 'a', total: 1 }, { id: 'b' }, { id: 'c' }]);
  table.edit('a', { total: 2 });
  table.edit('b', { id: 'd' });
  table.manager.deleteRows(NOTES, [table.row('c')]);
  await table.save();
  const after = { a: { id: 'a', total: 2 }, d: { id: 'd' } };
  expect(await table.stored()).toEqual(after);

  // Picks the newest entry that can still be undone and takes everything of its batch along, as a
  // button for undoing the last step would. With nothing left to undo the list is empty.
  const undoLast = () => {
    const latest = entries().filter(isUndoable);
    table.manager.undoAll(latest.filter(({ batchId }) => batchId === latest[0]?.batchId));
  };
  undoLast();
  // The item with the new key goes in the same write in which the old one comes back.
  expect(table.fake.sentOn('ITEM_OPERATION_REQUEST')).toHaveLength(3);
  // Somebody impatient presses the button again and again.
  const stop = table.history.subscribe(undoLast);
  // While the undos run, each change of the history calls `undoLast` once more. These repeated
  // calls must neither raise an error nor disturb the result, which is the state before the save.
  await table.settle();
  stop();
  expect(notifyError).not.toHaveBeenCalled();
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 1 }, b: { id: 'b' }, c: { id: 'c' } });
  expect(Object.fromEntries(table.rows().map(row => [row.id, row]))).toEqual(await table.stored());

  // The undos carry a batch id of their own in common, so undoing that batch repeats the whole
  // save: "a" gets total 2 again, "b" becomes "d", and "c" goes.
  const [newest] = entries();
  table.manager.undoAll(entries().filter(({ batchId }) => batchId === newest!.batchId));
  await table.settle();
  expect(await table.stored()).toEqual(after);
});

test('changes of one item are taken back one after the other', async () => {
  table = await openEditedTable([{ id: 'a', total: 1 }]);
  for (const total of [2, 3]) {
    table.edit('a', { total });
    await table.save();
  }
  table.manager.undoAll(entries());
  // Just one request may leave at first. The item holds 3, so the undo of 2 to 3 has to land
  // before the undo of 1 to 2 finds the value it expects; sent together, the second could be
  // refused.
  expect(table.fake.sentOn('ITEM_OPERATION_REQUEST')).toHaveLength(1);
  await table.settle();
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 1 } });
});

test('an undo of many items keeps them from being edited, and draws the page a few times only', async () => {
  const items = Array.from({ length: 100 }, (_, index) => ({ id: `${index}`, total: 1 }));
  table = await openEditedTable(items);
  // The first row is left out of the deletion so that it can be edited: 99 deletions and one edit
  // make the 100 changes that the notice counts further down.
  table.manager.deleteRows(NOTES, table.rows().slice(1));
  table.edit(String(table.rows()[0]!.id), { total: 2 });
  await table.save();
  const changes = vi.fn();
  for (const store of [table.tabs, table.queue, table.history]) store.subscribe(changes);
  table.manager.undoAll(entries());
  // The undo of this item has not been answered yet. An edit now would build on a value that is
  // about to be replaced, so it is refused with the same warning as during a save.
  expect(table.edit(String(table.rows()[0]!.id), { total: 3 })).toBe('');
  expect(notifyWarning).toHaveBeenLastCalledWith(BEING_SAVED);
  await table.settle();
  // The limit covers the notifications of three stores together. With 100 undos it leaves fewer
  // than two for each, so a store that announced every single step of every undo would soon go
  // beyond it.
  expect(changes.mock.calls.length).toBeLessThan(200);
  expect(notifySuccess).toHaveBeenCalledExactlyOnceWith('100 changes reverted.');
  expect(Object.values(await table.stored())).toHaveLength(100);
  expect(table.rows().every(({ total }) => total === 1)).toBe(true);
});

test('an undo that outlives its tab is remembered', async () => {
  table = await openEditedTable([{ id: 'a', total: 1 }]);
  table.edit('a', { total: 2 });
  table.add({ id: 'new' });
  await table.save();
  table.manager.undoAll(entries());
  // Moves away from the table while its undos are under way. Their answers must still reach the
  // history: two new entries for the undos, followed by the two original ones, now marked as
  // undone.
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: '' });
  await table.settle();
  const undone = { undoneBy: expect.any(String) };
  expect(entries()).toMatchObject([{ key: { id: 'a' } }, { key: { id: 'new' } }, undone, undone]);
  expect(notifyError).not.toHaveBeenCalled();
});

test('undos of two tables at a time have nothing to do with each other', async () => {
  table = await openEditedTable([{ id: 'a', total: 1 }, { id: 'b' }]);
  table.edit('a', { total: 2 });
  await table.save();
  table.tabs.dispatch({ type: 'NEW_TAB', tablePath: COPIES });
  await table.settle();
  table.manager.enqueue(COPIES, 'PUT', { id: 'b' });
  table.manager.executeAll(COPIES);
  await table.settle();
  // This edit waits in one table while the undo in the other touches an item with the same key,
  // "b". Key alone must not decide which queued writes an undo affects, so the edit has to be
  // there at the end.
  const waiting = table.edit('b', { total: 1 });
  table.manager.undoAll(entries());
  table.manager.undoAll(entries(COPIES));
  await table.settle();
  // Index 1 is the original write, since its undo has been put before it.
  for (const path of [NOTES, COPIES]) expect(entries(path)[1]).toHaveProperty('undoneBy');
  expect(table.manager.getEnqueuedByTable(NOTES)).toMatchObject([{ id: waiting }]);
});

test('an undo that removes an item leaves what is to take its place', async () => {
  table = await openEditedTable([{ id: 'a' }]);
  table.add({ id: 'b', total: 1 });
  await table.save();
  // Gives "a" the key of an item that exists. Undoing the creation of "b" then frees that key, and
  // the waiting move must not be dropped along with the item that was removed.
  table.edit('a', { id: 'b' });
  table.manager.undo(entries()[0]!);
  await table.settle();
  expect(table.looks()).toEqual([
    ['b', 'new'],
    ['a', 'deleted'],
  ]);
  await table.save();
  // The stored "b" has no `total`, which shows that it is the moved "a" and not the item that was
  // added first.
  expect(await table.stored()).toEqual({ b: { id: 'b' } });
});

test('a save during an undo has the last word', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  for (const id of ['a', 'b']) table.edit(id, { total: 1 });
  await table.save();
  table.manager.deleteRows(NOTES, [table.row('b')]);
  // The scripted answers are used up in order: the first undo is answered after 1 ms, the second
  // after 100 ms. That leaves time to start a save while an undo is still open.
  table.script('PutItem', { times: 1, delayMs: 1 });
  table.script('PutItem', { times: 1, delayMs: 100 });
  table.manager.undoAll(entries());
  // Saving before both undo requests are out would test another order. Once the deletion is saved,
  // it has to be the newest entry for "b", and the late answer of an undo must not bring the row
  // back.
  await expect.poll(() => table.fake.sentOn('ITEM_OPERATION_REQUEST')).toHaveLength(2);
  await table.save();
  expect(table.rows()).toEqual([{ id: 'a' }]);
  expect(entries().filter(({ key }) => key.id === 'b')[0]).toMatchObject({ operationType: 'DELETE', source: 'grid' });
});

test('an undo ends when nothing can be written any more, and says how much is left', async () => {
  table = await openEditedTable(['a', 'b', 'c'].map(id => ({ id })));
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  // One undo gets through, then writing is denied. The expected outcome is one item restored, two
  // reported as not reverted in a single notice, and no undo left behind in the queue.
  table.script('PutItem', { times: 1, delayMs: 1 });
  table.script('PutItem', { error: { code: 'AccessDeniedException', message: 'Not any more.' } });
  table.manager.undoAll(entries());
  await table.settle();
  expect(notifyError).toHaveBeenCalledExactlyOnceWith(
    '2 of 3 changes were not reverted. Undo failed: Not any more.',
    'Undo failed',
    expect.anything(),
    expect.anything(),
  );
  expect(Object.keys(await table.stored())).toHaveLength(1);
  expect(table.queue.getState().enqueued).toEqual([]);
});

test('a page that was loaded anew shows what becomes of the changes before, and counts none of them', async () => {
  table = await openEditedTable([{ id: 'a', total: 1 }, { id: 'b' }, { id: 'c' }]);
  // The empty handler swallows the requests, so the writes stay unanswered until the test emits
  // results for them.
  table.fake.onSend('ITEM_OPERATION_REQUESTS', () => {});
  table.edit('a', { total: 2 });
  table.manager.deleteRows(NOTES, [table.row('b'), table.row('c')]);
  await table.save();
  const [edited, deleted, failed] = table.manager.getEnqueuedByTable(NOTES);
  // Empties the queue as a newly loaded page would find it. The results below then belong to
  // writes that this page does not know.
  table.queue.dispatch({ type: 'DISCARD_ALL', tablePath: NOTES });
  table.fake.emit('ITEM_OPERATION_RESULTS', [
    { ...edited!, result: { Attributes: { id: 'a', total: 1 } }, endDate: '1.00' },
    { ...deleted!, result: {}, endDate: '1.00' },
    { ...failed!, error: { kind: 'other', name: 'Error', message: 'No.' }, endDate: '1.00' },
  ]);
  // The edit shows, one deletion takes its row and the failed one leaves its row in place: two of
  // three rows remain. No save was started here as far as the page knows, so nothing is counted or
  // announced.
  expect(table.rows()).toHaveLength(2);
  expect(table.row('a')).toEqual({ id: 'a', total: 2 });
  expect(entries()).toHaveLength(1);
  for (const notify of [notifySave, notifySuccess, notifyError]) expect(notify).not.toHaveBeenCalled();
});

test('a change that fails and is sent again during a save counts once', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  table.fake.onSend('ITEM_OPERATION_REQUESTS', () => {});
  for (const id of ['a', 'b']) table.edit(id, { total: 1 });
  table.manager.executeAll(NOTES);
  const [first, second] = table.manager.getEnqueuedByTable(NOTES);
  // Answers one write in a message of its own, by default as a success. A test can so decide which
  // write of the batch is answered when, and how.
  const answer = (write = first!, outcome: object = { result: {} }) =>
    table.fake.emit('ITEM_OPERATION_RESULTS', [{ ...write, ...outcome, endDate: '1.00' } as ItemOperationResult]);
  // The first write fails while the second is still open, and is sent again within the same save.
  // It ends as one success, giving 2 of 2, and its earlier failure is not told as something left
  // open.
  answer(first, { error: { kind: 'throttled', name: 'Error', message: 'Too fast.' } });
  table.manager.executeAll(NOTES);
  answer(first);
  answer(second);
  expect(notifySave).toHaveBeenLastCalledWith({
    tablePath: NOTES,
    succeeded: 2,
    gone: 0,
    unseen: 0,
    total: 2,
    isDone: true,
  });
  expect(notifyOpen).not.toHaveBeenCalled();
});

test('values of others that a save has taken are told once, at its end, and come back together', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }, { id: 'c' }]);
  table.manager.deleteRows(NOTES, table.rows());
  // The deletions were queued when the rows had no `owner`. The values that are added now would
  // vanish without anybody having seen them.
  for (const id of ['a', 'b']) await table.put({ id, owner: 'them' });
  table.fake.onSend('ITEM_OPERATION_REQUESTS', () => {});
  await table.save();
  const writes = table.fake.sentOn('ITEM_OPERATION_REQUESTS')[0]!;
  for (const [index, write] of writes.entries()) {
    // Checked at the start of each round, so it also covers the time after the answers for earlier
    // items: the notice has to wait for the last answer even though a loss is known before.
    expect(notifyLostAttributes).not.toHaveBeenCalled();
    const { Key = {} } = write.params as { Key?: Item };
    const Attributes: Item = Key.id === 'c' ? Key : { ...Key, owner: 'them' };
    table.fake.emit('ITEM_OPERATION_RESULTS', [{ ...write, result: { Attributes }, endDate: `${index}.00` }]);
    // The real deletion never took place, because the request was swallowed. It is made up for
    // here so that the stored items agree with the answers.
    await table.remove(String(Key.id));
  }
  expect(notifyLostAttributes).toHaveBeenCalledOnce();
  // The second argument of the notice is the callback that brings the items back. "c" held nothing
  // but its key, so nothing of it was lost and it stays deleted.
  vi.mocked(notifyLostAttributes).mock.lastCall![1]();
  await table.settle();
  expect(await table.stored()).toEqual({ a: { id: 'a', owner: 'them' }, b: { id: 'b', owner: 'them' } });
});

test('a page asks before it goes with changes that are not in the table yet', async () => {
  table = await openEditedTable([{ id: 'a' }]);
  // `dispatchEvent` gives false when a listener has called `preventDefault` on a cancelable event,
  // and that is how a page asks the browser to hold the user back. Hence the negation.
  const isAsking = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(isAsking()).toBe(false);
  table.edit('a', { total: 1 });
  expect(isAsking()).toBe(true);
  // The promise is kept and not awaited yet, so the next check falls into the running save. The
  // changes are not in the table before it ends, and the page must go on asking.
  const saved = table.save();
  expect(isAsking()).toBe(true);
  await saved;
  expect(isAsking()).toBe(false);
});

test('what is saved together is one step of the history, in however many messages the answers come', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }, { id: 'c' }]);
  table.manager.deleteRows(NOTES, [table.row('c')]);
  await table.save();
  for (const channel of ['ITEM_OPERATION_REQUEST', 'ITEM_OPERATION_REQUESTS'] as const) {
    table.fake.onSend(channel, () => {});
  }
  // It is still on its way when the others are answered.
  table.manager.undo(entries()[0]!);
  for (const total of [1, 2]) {
    table.edit('a', { total });
    table.edit('b', { total });
    await table.save();
    // Takes the batch that was sent last and answers each write in a separate message. The two
    // answers must nevertheless end up under one batch id.
    for (const write of table.fake.sentOn('ITEM_OPERATION_REQUESTS').at(-1) ?? []) {
      table.fake.emit('ITEM_OPERATION_RESULTS', [{ ...write, result: {}, endDate: '1.00' }]);
    }
  }
  // The newest come first, so the first pair belongs to the round with total 2 and the second pair
  // to that with total 1. The pairs must differ, even though an undo stayed open across both
  // saves.
  const [first, second, third, fourth] = entries().map(({ batchId }) => batchId);
  expect([first, third]).toEqual([second, fourth]);
  expect(first).not.toBe(third);
});

test.each([
  { place: 'is taken', take: (item: Item) => table.put(item) },
  {
    place: 'is being taken',
    // Here the write that takes the key is still on its way when the undo begins, while the other
    // case has it in the table already. Neither may cost the moved item its place at "b".
    take: (item: Item) => {
      table.add(item);
      table.manager.executeAll(NOTES);
    },
  },
])('a moved item is not removed when its old place $place', async ({ take }) => {
  table = await openEditedTable([{ id: 'a', total: 1 }]);
  table.edit('a', { id: 'b' });
  await table.save();
  await take({ id: 'a', total: 'taken' });
  table.manager.undoAll(entries());
  await table.settle();
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 'taken' }, b: { id: 'b', total: 1 } });
});

test('who types a value anew after a conflict was told has decided, as long as the table still holds what was told', async () => {
  table = await openEditedTable([{ id: 'a', places: 18 }]);
  // Stands for others who lower the number in the table while somebody edits it.
  const sell = (places: number) => table.put({ id: 'a', places });
  table.edit('a', { places: 28 });
  await sell(15);
  // The edit was made on 18 and the table holds 15, so 28 is not written. Typing 25 now counts as
  // a decision against 15, but the table moves on to 14 and that save is held up too. Typing 24
  // against 14 finds the value that was told, and is written.
  await table.save();
  expect(await table.stored()).toEqual({ a: { id: 'a', places: 15 } });
  expect(table.edit('a', { places: 25 })).not.toBe('');
  await sell(14);
  await table.save();
  expect(await table.stored()).toEqual({ a: { id: 'a', places: 14 } });
  expect(table.edit('a', { places: 24 })).not.toBe('');
  await table.save();
  expect(await table.stored()).toEqual({ a: { id: 'a', places: 24 } });
});

test('the same value typed once more decides as well, for its own attribute only', async () => {
  table = await openEditedTable([{ id: 'a', places: 18, state: 'open' }]);
  const retype = (name: string) => table.manager.retype(NOTES, table.row('a'), name);
  table.edit('a', { places: 28 });
  // Confirming the value before the conflict decides nothing about it: the table still held 18
  // then. Confirming `state` later does not help `places` either, so 15 stays until `places`
  // itself is confirmed after the notice.
  retype('places');
  await table.put({ id: 'a', places: 15, state: 'full' });
  await table.save();
  retype('state');
  await table.save();
  expect(await table.stored()).toEqual({ a: { id: 'a', places: 15, state: 'full' } });
  retype('places');
  await table.save();
  // The confirmed 28 overwrites 15, while the "full" of the others stays, since the decision
  // covered one attribute.
  expect(await table.stored()).toEqual({ a: { id: 'a', places: 28, state: 'full' } });
});

test('a batch that was undone is brought back as a whole', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  table.manager.undoAll(entries());
  await table.settle();
  expect(await table.stored()).toEqual({ a: { id: 'a' }, b: { id: 'b' } });
  // Entries with `undoOf` are the undos themselves. Undoing them deletes both items again, which
  // leaves the table empty.
  table.manager.undoAll(entries().filter(({ undoOf }) => undoOf));
  await table.settle();
  expect(await table.stored()).toEqual({});
});

test('who discards a change hears what else of the item was changed', async () => {
  table = await openEditedTable([{ id: 'a', price: 5 }]);
  table.edit('a', { price: 6 });
  table.manager.discardRow(NOTES, table.row('a'));
  // With a single change the user knows what is discarded, so there is nothing to tell. The notice
  // is meant for an item with changes to several attributes.
  expect(notifyInfo).not.toHaveBeenCalled();
  const changeTwice = () => [{ price: 6 }, { stock: 1 }].map(fields => table.edit('a', fields));
  changeTwice();
  // The last argument keeps the notice back although two attributes are affected. The same two
  // changes without it, below, produce the notice with both names.
  table.manager.discardRow(NOTES, table.row('a'), true);
  expect(notifyInfo).not.toHaveBeenCalled();
  changeTwice();
  table.manager.discardRow(NOTES, table.row('a'));
  expect(notifyInfo).toHaveBeenCalledWith('All changes of the item were discarded: "price", "stock".');
});

test('undos that were refused together are forced together, and told as one', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  for (const id of ['a', 'b']) table.edit(id, { total: 2 });
  await table.save();
  for (const id of ['a', 'b']) await table.put({ id, total: 3, note: 'new' });
  table.manager.undoAll(entries());
  await table.settle();
  // The third argument of the notice is a function that builds the details when they are asked
  // for. Both refused undos share one notice, and its single choice forces the two together.
  const [choice] = vi.mocked(notifyError).mock.lastCall![2]!().choices!;
  expect(choice!.label).toBe('Force undo of all 2');
  choice!.choose();
  await table.settle();
  // Even a forced undo just takes back what the change had touched: `total` did not exist before
  // and goes, while the `note` of somebody else stays.
  expect(await table.stored()).toEqual({ a: { id: 'a', note: 'new' }, b: { id: 'b', note: 'new' } });
  expect(notifySuccess).toHaveBeenLastCalledWith('2 changes reverted.');
});

test('an undo that begins beside a forced one leaves what others have changed', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  for (const id of ['a', 'b']) table.edit(id, { total: 2 });
  await table.save();
  for (const id of ['a', 'b']) await table.put({ id, total: 3 });
  const [forced, other] = entries();
  table.manager.undoAll([forced!]);
  await table.settle();
  // The forced undo is not awaited, so the next one starts beside it. Force must stay with the
  // entry it was chosen for: that item loses its `total`, while the other keeps the 3 written by
  // somebody else.
  vi.mocked(notifyError).mock.lastCall![2]!().choices![0]!.choose();
  table.manager.undoAll([other!]);
  await table.settle();
  const stored = await table.stored();
  expect([forced, other].map(entry => stored[String(entry!.key.id)]?.total)).toEqual([undefined, 3]);
});

/** Somebody else has changed the item since. */
async function openRefusedUndo(): Promise<void> {
  table = await openEditedTable([{ id: 'a', total: 1 }]);
  table.edit('a', { total: 2 });
  await table.save();
  await table.put({ id: 'a', total: 3 });
  // The change had left 2 in the table, but the undo now finds 3, and is refused.
  table.manager.undo(entries()[0]!);
  await table.settle();
}

test('a change that the history has forgotten since is not called undone', async () => {
  await openRefusedUndo();
  // The choice in the notice outlives the entry it refers to. An entry that cannot be found must
  // not be taken for one that was undone, because the change is still in the table.
  table.history.dispatch({ type: 'CLEAR', tablePath: NOTES });
  vi.mocked(notifyError).mock.lastCall![2]!().choices![0]!.choose();
  expect(notifyInfo).not.toHaveBeenCalledWith('These changes are undone already.');
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('so they stay'));
});

test('an undo is refused when the item has changed, unless it is forced', async () => {
  await openRefusedUndo();
  expect(entries()).toMatchObject([{ undoError: expect.stringContaining('Use "Force undo"') }]);
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 3 } });

  const details = vi.mocked(notifyError).mock.lastCall![2]!();
  expect(details.choices).toMatchObject([{ label: 'Force undo' }]);
  details.choices![0]!.choose();
  await table.settle();
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 1 } });
  expect(entries()).toMatchObject([{ source: 'undo', after: { total: 1 } }, { undoneBy: expect.any(String) }]);
  // The entry is marked as undone by now, so asking again is refused at once and leaves nothing in
  // the queue.
  expect(table.manager.undo(entries()[1]!)).toBe('');
  expect(notifyError).toHaveBeenLastCalledWith(
    'This history entry cannot be undone.',
    undefined,
    undefined,
    expect.anything(),
  );
  expect(table.queue.getState().enqueued).toEqual([]);
});

test('an undo leaves a change that waits for its save', async () => {
  table = await openEditedTable([{ id: 'a', total: 1, status: 'open' }]);
  table.edit('a', { total: 2 });
  await table.save();
  table.edit('a', { status: 'done' });
  // Undoes the saved `total` while the edit of `status` waits. The row must show both at once, the
  // old total 1 and the waiting "done", and the following save must not take the undo for a
  // foreign change.
  table.manager.undo(entries()[0]!);
  await table.settle();
  expect(table.row('a')).toEqual({ id: 'a', total: 1, status: 'done' });
  await table.save();
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 1, status: 'done' } });
  table.edit('a', { note: 'x' });
  await table.save();
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 1, status: 'done', note: 'x' } });
});

test('a deletion that waits takes nothing unseen when the last change of its item is undone first', async () => {
  table = await openEditedTable([{ id: 'a', total: 1 }]);
  table.edit('a', { total: 2 });
  await table.save();
  table.manager.deleteRows(NOTES, [table.row('a')]);
  // The deletion was queued when the item held 2, and the undo puts back 1. That value comes from
  // the user's own undo, so deleting the item afterwards must not be told as a loss of unseen
  // values.
  table.manager.undoAll(entries());
  await table.settle();
  await table.save();
  expect(await table.stored()).toEqual({});
  expect(notifyLostAttributes).not.toHaveBeenCalled();
});

test('an item that a window has added can be undone, also when no tab has shown its table since', async () => {
  table = await openEditedTable();
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: COPIES });
  await table.settle();
  const keySchema = [{ AttributeName: 'id', KeyType: 'HASH' as const }];
  const params = { id: 'new' };
  // The message brings its own key schema, and `orgItem` is undefined for an item that did not
  // exist before. The notes table is not the active one at this moment, so the save cannot lean on
  // its rows being shown.
  table.fake.emit('SAVE_ITEM', {
    params,
    orgItem: undefined,
    opened: { at: 0, isWhole: true },
    tablePath: NOTES,
    tabKey: table.tab().key,
    keySchema,
    editorWindowId: 3,
  });
  await table.save();
  expect(await table.stored()).toEqual({ new: params });
  expect(entries()).toMatchObject([{ key: params, after: params }]);
});

test('an added item has one row, whenever a page brings it too', async () => {
  table = await openEditedTable(['a', 'b', 'c', 'd'].map(id => ({ id })));
  storeFetchingOptions({ ...getFetchingOptions(), checked: false });
  await table.fetch({ params: { TableName: 'notes', Limit: 1 } });
  for (const id of ['new', 'newer', 'newest']) table.add({ id });
  await table.save();
  // Loads the remaining pages one by one. They may bring the three items that are already shown as
  // added, and none of them may get a second row.
  while (table.tab().lastEvaluatedKey) {
    table.tabs.dispatch({ type: 'RESUME_STREAM' });
    await table.settle();
  }
  const ids = () => table.rows().map(({ id }) => id);
  expect(ids().sort()).toEqual(['a', 'b', 'c', 'd', 'new', 'newer', 'newest']);

  // The rows are fetched before the answer to the write has come.
  table.fake.onSend('ITEM_OPERATION_REQUESTS', () => {});
  table.add({ id: 'last' });
  await table.save();
  await table.put({ id: 'last' });
  await table.fetch();
  const [write] = table.manager.getEnqueuedByTable(NOTES);
  table.fake.emit('ITEM_OPERATION_RESULTS', [{ ...write!, result: {}, endDate: '1.00' }]);
  // The item is already among the fetched rows when its write succeeds, so the answer must not add
  // it once more.
  expect(ids().filter(id => id === 'last')).toHaveLength(1);

  // Items of another table have more to their key.
  const events = ['1', '2'].map(at => ({ id: { S: 'new' }, at: { N: at } }));
  // Both events have the id "new", like an item added to notes before. They differ in `at`, so
  // matching by `id` alone would merge or replace rows and the count of 2 would be wrong.
  table.script('ExecuteStatement', { reply: { Items: events } });
  await table.fetch({ sql: 'SELECT * FROM events' });
  expect(table.rows()).toHaveLength(2);
});

test.each(['before', 'after'])('a changed item has one row when it is saved %s a page brings it', async moment => {
  table = await openEditedTable(['a', 'b', 'c'].map(id => ({ id })));
  storeFetchingOptions({ ...getFetchingOptions(), checked: false });
  const id = String(table.rows().at(-1)!.id);
  table.edit(id, { id: 'moved' });
  await table.fetch({ params: { TableName: 'notes', Limit: 1 } });
  // Brings the item back to its old key, now with a `total`. The write that stays must apply to
  // the item under that key, whether the page with it arrives before or after the save.
  table.edit('moved', { id, total: 1 });
  if (moment === 'before') await table.save();
  while (table.tab().lastEvaluatedKey) {
    table.tabs.dispatch({ type: 'RESUME_STREAM' });
    await table.settle();
  }
  await table.save();
  expect(table.rows()).toHaveLength(3);
  expect(Object.fromEntries(table.rows().map(row => [row.id, row]))).toEqual(await table.stored());
});

test('all tabs of a table show the same changes', async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  // Hands each tab to `rows`, so that the queue is laid over the rows of each one and not just
  // over those of the active tab.
  const rowsOfTabs = () => table.tabs.getState().tabs.map(table.rows);
  table.manager.deleteRows(NOTES, [table.row('b')]);
  table.tabs.dispatch({ type: 'NEW_TAB', tablePath: NOTES });
  await table.settle();
  table.edit('a', { total: 1 });
  table.add({ id: 'new' });
  table.manager.discardRow(NOTES, table.row('b'));
  const [first, second] = rowsOfTabs();
  expect(first).toEqual(second);
  // The new row comes first, "b" stays because its deletion was discarded, and "a" shows its edit.
  // The second tab was opened after the deletion was queued and must still agree.
  expect(first).toMatchObject([{ id: 'new' }, { id: 'b' }, { id: 'a', total: 1 }]);

  table.manager.discardAll(NOTES);
  expect(rowsOfTabs()).toEqual([
    [{ id: 'b' }, { id: 'a' }],
    [{ id: 'b' }, { id: 'a' }],
  ]);
});

test('what an item lacks is told before anything is queued', async () => {
  table = await openEditedTable([{ id: 'a' }]);
  expect(table.add({ id: '' })).toBe('');
  expect(notifyWarning).toHaveBeenLastCalledWith('An item needs a value for "id".');
  expect(table.edit('a', { tags: { $set: [] } })).toBe('');
  const refusal = 'The item contains a value DynamoDB cannot store: DynamoDB sets cannot be empty.';
  expect(notifyError).toHaveBeenLastCalledWith(refusal, 'Nothing was queued', undefined, refusal);
  // No tab has loaded the schema of this table. Without it the names of the key attributes are not
  // known, so the write is turned down before it reaches the queue.
  expect(table.manager.enqueue('local#eu-west-1#closed', 'PUT', { id: 'a' }, true)).toBe('');
  const isEarly = 'The table schema is not loaded yet; try again in a moment.';
  expect(notifyError).toHaveBeenLastCalledWith(isEarly, undefined, undefined, isEarly);
  expect(table.queue.getState().enqueued).toEqual([]);
});

test('thousands of rows are deleted and saved at the price of one', async () => {
  const items = Array.from({ length: 3000 }, (_, index) => ({ id: `${index}` }));
  table = await openEditedTable();
  // Puts 3000 rows on the screen without writing them to the table first.
  table.tabs.dispatch({ type: 'SHOW_STORED_RECORDS', records: items.map(item => ({ key: item, item })) });
  const changes = vi.fn();
  const stop = table.queue.subscribe(changes);
  expect(table.manager.deleteRows(NOTES, table.rows())).toHaveLength(3000);
  // The whole batch must enter the queue in one step. A notification per row would mean 3000
  // passes for whoever listens to the queue.
  expect(changes).toHaveBeenCalledTimes(1);
  expect(table.looks().every(([, state]) => state === 'deleted')).toBe(true);
  stop();
  table.manager.discardByKeys(NOTES, '0');
  expect(table.manager.getEnqueuedByTable(NOTES)).toHaveLength(2999);
});

test('deleting many rows does not go through all rows for each of them', async () => {
  let reads = 0;
  // The getter counts how often the key of a row is read, which measures the work independently of
  // how fast the machine is.
  const items = Array.from({ length: 1000 }, (_, index) => ({
    get id() {
      reads += 1;
      return `${index}`;
    },
  }));
  table = await openEditedTable();
  table.tabs.dispatch({ type: 'SHOW_STORED_RECORDS', records: items.map(item => ({ key: item, item })) });
  const rows = table.rows();
  reads = 0;
  expect(table.manager.deleteRows(NOTES, rows)).toHaveLength(1000);
  // The limit allows 50 reads per row. Going through 1000 rows for each of 1000 deletions would
  // take about a million reads, far beyond these 50,000.
  expect(reads).toBeLessThan(50 * 1000);
});

test('writes of an agent are remembered with the item before them', async () => {
  table = await openEditedTable();
  const write = { id: 'x', at: 5, tablePath: NOTES };
  const put: ItemWrite = { operationType: 'PUT', params: { TableName: 'notes', Item: { id: 'a', total: 2 } } };
  const result = { Attributes: { id: 'a', total: 1 } };
  // The answer holds the item as it was before the write, and `params` hold the new one. From the
  // two the history gets `before` with total 1 and `after` with total 2.
  table.fake.emit('MCP_WRITE_PERFORMED', { ...write, ...put, tool: 'put_item', keyNames: ['id'], result });
  const statement = 'DELETE FROM notes';
  table.fake.emit('MCP_WRITE_PERFORMED', {
    ...write,
    id: 'y',
    tool: 'partiql',
    operationType: 'PARTIQL',
    keyNames: [],
    params: { Statement: statement },
    statement,
  });
  // The statement was reported last and stands first. It names no key and brings no earlier item,
  // so its entry carries a note in place of a way back.
  expect(entries()).toMatchObject([
    { source: 'mcp', at: 5, statement, note: expect.stringContaining('cannot be undone') },
    { source: 'mcp', at: 5, before: { total: 1 }, after: { total: 2 } },
  ]);
  expect(notifyInfo).toHaveBeenCalledWith('MCP client wrote to notes. See the History panel.');

  // Without an answer it is no creation, which an undo would delete.
  const lost = { ...write, ...put, id: 'z', keyNames: ['id'], result: {} };
  // Uses the same write with an empty result. Without the flag that would look like a put which
  // found no item before it, that is, a creation.
  table.fake.emit('MCP_WRITE_PERFORMED', { ...lost, tool: 'put_item', isUnanswered: true });
  expect(entries()[0]).toMatchObject({
    key: { id: 'a' },
    note: expect.stringContaining('Look in the table whether it happened'),
  });
});
