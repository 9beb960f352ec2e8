/*
 * Checks what the page makes of writes whose answers do not arrive, and of saves that an earlier
 * page had begun. A scripted cut 'after' lets the write reach the table and loses its answer,
 * while 'before' keeps it from the table; to the page both look alike. The next save or undo, or a
 * later look at the table, has to tell them apart. The tests then compare the stored items with
 * the rows, the queue, the history and the mocked notices.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { SampleRandom } from '../../../../test/support/samples/SampleRandom';
import type { ItemOperationResult, RecentWrites } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { notifyError, notifyInfo, notifyWarning } from '../../state/Notifications';
import { createItemHistoryStore } from '../history/ItemHistoryContext';
import { isUndoable } from '../history/useItemHistory';
import { notifyConflicts } from './notices/notifyConflicts';
import { notifyLostAttributes } from './notices/notifyLostAttributes';
import { notifyOpen } from './notices/notifyOpen';

vi.mock('../../state/Notifications');
vi.mock('./notices/notifyConflicts');
vi.mock('./notices/notifyOpen');
vi.mock('./notices/notifyLostAttributes');

/**
 * The functions in the lists of cases read this variable when they run, which is after their test
 * has opened its table.
 */
let table: Awaited<ReturnType<typeof openEditedTable>>;

// The tests count calls and take the decision function out of the last one, so calls of an earlier
// test must not remain.
beforeEach(() => vi.clearAllMocks());
afterEach(() => table.close());

const note = { id: 'a', total: 1 };
/**
 * The history has no list for a table without entries, hence the empty one.
 */
const entries = () => table.history.getState().entries[NOTES] ?? [];

// The operation has to be the one that the change is sent as, or the scripted cut would not meet
// it.
test.each([
  { change: 'an edit', operation: 'UpdateItem', make: () => table.edit('a', { total: 2 }) },
  {
    change: 'an edit of all attributes',
    operation: 'UpdateItem',
    make: () => table.edit('a', { total: 2, title: 'New', owner: 'you' }),
  },
  { change: 'a new item', operation: 'PutItem', make: () => table.add({ id: 'new' }) },
  { change: 'a deletion', operation: 'DeleteItem', make: () => table.manager.deleteRows(NOTES, [table.row('a')]) },
  { change: 'a changed key', operation: 'TransactWriteItems', make: () => table.edit('a', { id: 'b' }) },
])('$change whose answer got lost is known as saved after the next save, and can be undone', async test => {
  // Three attributes besides the key, so that the second case can replace every one of them.
  const item = { ...note, title: 'Old', owner: 'me' };
  table = await openEditedTable([item]);
  test.make();
  // A transaction is sent again by itself.
  table.script(test.operation, { times: test.operation === 'TransactWriteItems' ? 2 : 1, cut: 'after' });
  // The write reaches the table and its answer does not come back. The change stays in the queue,
  // and the history gets no entry yet, because the page cannot say that it was saved.
  await table.save();
  expect(notifyOpen).toHaveBeenCalledTimes(1);
  expect(table.textOf(vi.mocked(notifyOpen).mock.lastCall![0])).toContain(
    'the table may or may not have taken the change',
  );
  expect(entries()).toEqual([]);

  // Kept between the two saves: the second one has to recognize the change in the table, not apply
  // it again.
  const stored = await table.stored();
  await table.save();
  expect(await table.stored()).toEqual(stored);
  expect(notifyOpen).toHaveBeenCalledTimes(1);
  expect(table.queue.getState().enqueued).toEqual([]);
  // The entries exist since the second save. The undo needs the values from before the change,
  // which must have survived the lost answer.
  table.manager.undoAll(entries());
  await table.settle();
  expect(await table.stored()).toEqual({ a: item });
  expect(table.rows()).toEqual([item]);
});

test('a new item whose answer got lost, and which somebody has changed since, is not called one of others', async () => {
  table = await openEditedTable();
  table.add({ id: 'new', total: 1 });
  table.script('PutItem', { times: 1, cut: 'after' });
  await table.save();
  // The table now holds total 2 where the page had sent 1, so the next save cannot tell whether
  // this item began as its own.
  await table.put({ id: 'new', total: 2 });
  await table.save();
  expect(table.textOf(vi.mocked(notifyOpen).mock.lastCall![0])).toContain('It may be yours');
});

test('a deletion whose answer got lost never brings back only the attributes that were loaded', async () => {
  table = await openEditedTable([note]);
  // From here on the row has the id alone, so the page does not know the total of the item that it
  // is going to delete.
  await table.fetch({ sql: 'SELECT id FROM notes' });
  table.manager.deleteRows(NOTES, table.rows());
  table.script('DeleteItem', { times: 1, cut: 'after' });
  await table.save();
  await table.save();
  expect(table.rows()).toEqual([]);
  // An entry would offer an undo that puts back { id: 'a' } without total 1, so the history gets
  // none.
  expect(entries()).toEqual([]);
});

test('a decided change whose answer got lost can be undone to what was seen, and says what nobody knows', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { total: 2 });
  // The user saw 1 and typed 2 while the table came to hold 5, so the save asks which value is to
  // stay.
  await table.put({ ...note, total: 5 });
  await table.save();
  // The question was about 5. The table moves on to 6, which the page has not read, and the answer
  // to the write that replaces it is lost as well.
  await table.put({ ...note, total: 6 });
  table.script('UpdateItem', { times: 1, cut: 'after' });
  // The second argument of the notice is the function that takes the user's decision.
  vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
  await table.settle();
  await table.save();
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('the history does not have those values'));
  expect(entries()[0]?.isUncertain).toBe(true);
  table.manager.undoAll(entries());
  await table.settle();
  // Back to 5, the last value of the others that the page had seen. The 6 is gone, which is what
  // the warning has said.
  expect(await table.stored()).toEqual({ a: { ...note, total: 5 } });
});

test.each([
  { way: 'in its row', discard: () => table.manager.discardRow(NOTES, table.row('a')) },
  { way: 'with all others', discard: () => table.queue.dispatch({ type: 'DISCARD_ALL', tablePath: NOTES }) },
])(
  'an item is not edited further while nobody knows what the table holds, until that is discarded $way',
  async test => {
    table = await openEditedTable([note]);
    table.edit('a', { total: 2 });
    table.script('UpdateItem', { times: 1, cut: 'after' });
    await table.save();
    // An empty id means that the edit was refused. Typing the old total 1 again must not count as
    // a way back while the table may hold 2.
    expect(table.edit('a', { total: 1 })).toBe('');
    expect(table.manager.deleteRows(NOTES, [table.row('a')])).toEqual([]);
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('Save it again first'));
    // Discarding removes the change from the queue but not from the table, so the user is told to
    // look there.
    test.discard();
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('Refetch to see'));
    await table.fetch();
    // The write had reached the table before its answer got lost, so the refetch shows 2 although
    // the change was discarded.
    expect(table.row('a')).toEqual({ id: 'a', total: 2 });
  },
);

test('an undo whose answer got lost is known as done after the next one', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { total: 2 });
  await table.save();
  // Cuts one answer, so the first round of the loop ends in doubt and the second one finds the
  // undo done.
  table.script('UpdateItem', { times: 1, cut: 'after' });
  for (let attempt = 0; attempt < 2; attempt++) {
    table.manager.undoAll(entries().filter(isUndoable));
    await table.settle();
    expect(table.rows()).toEqual([note]);
  }
  expect(await table.stored()).toEqual({ a: note });
  // Newest first: one entry for the undo and one for the edit. The second attempt must not record
  // the undo again.
  expect(entries()).toMatchObject([{ source: 'undo', after: note }, { undoneBy: expect.any(String) }]);
});

// The operation of each case is that of the undo, not of the change: a deletion is undone by a
// PutItem, a new item by a DeleteItem. The arrive function then writes what that undo would have
// written.
test.each<{ change: string; operation: string; make: () => unknown; arrive: () => Promise<unknown>; rows: Item[] }>([
  {
    change: 'an edit',
    operation: 'UpdateItem',
    make: () => table.edit('a', { total: 2 }),
    arrive: () => table.put(note),
    rows: [note],
  },
  {
    change: 'a deletion',
    operation: 'PutItem',
    make: () => table.manager.deleteRows(NOTES, table.rows()),
    arrive: () => table.put(note),
    rows: [note],
  },
  {
    change: 'a new item',
    operation: 'DeleteItem',
    make: () => table.add({ id: 'new' }),
    arrive: () => table.remove('new'),
    rows: [note],
  },
  {
    change: 'a changed key',
    operation: 'TransactWriteItems',
    make: () => table.edit('a', { id: 'b' }),
    arrive: () => Promise.all([table.put(note), table.remove('b')]),
    rows: [note],
  },
])('the undo of $change shows also when it reaches the table long after its answer got lost', async test => {
  table = await openEditedTable([note]);
  test.make();
  await table.save();
  // Kept for the time in which the undo is in doubt: until it arrives, the rows have to go on
  // showing the change.
  const changed = table.rows();
  const stored = await table.stored();
  // A transaction is sent again by itself.
  table.script(test.operation, { times: test.operation === 'TransactWriteItems' ? 2 : 1, cut: 'before' });
  table.manager.undoAll(entries());
  await table.settle();
  expect(table.rows()).toEqual(changed);
  // Brings the table into the state that the undo aims at, as if the write had been under way all
  // the time.
  await test.arrive();
  // Nothing here refetches, so the rows can follow only because the page looks at the table
  // itself.
  await expect.poll(() => table.rows(), { timeout: 3_000 }).toEqual(test.rows);
  expect(entries().filter(({ undoError }) => undoError)).toEqual([]);
  expect(
    entries()
      .filter(({ undoOf }) => !undoOf)
      .every(({ undoneBy }) => undoneBy),
  ).toBe(true);
  // The undo that arrived late has entries like any other, and undoing these leads back to the
  // changed state.
  table.manager.undoAll(entries().filter(({ undoOf }) => undoOf));
  await table.settle();
  expect(await table.stored()).toEqual(stored);
});

test('an undo that has not reached the table after its answer got lost is to be made again', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { total: 2 });
  await table.save();
  // The write does not reach the table here, so looking later finds the change still in place.
  table.script('UpdateItem', { times: 1, cut: 'before' });
  table.manager.undo(entries()[0]!);
  await table.settle();
  expect(entries()[0]!.undoError).toContain('may or may not');
  // First the error says that nobody knows; once the page has looked at the table, it advises to
  // undo again.
  await expect.poll(() => entries()[0]!.undoError, { timeout: 3_000 }).toContain('Undo the change once more');
  table.manager.undo(entries()[0]!);
  await table.settle();
  expect(await table.stored()).toEqual({ a: note });
});

test('an undo that is made again while the table is asked about the first one is known once', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { total: 2 });
  await table.save();
  table.script('UpdateItem', { times: 1, cut: 'after' });
  table.manager.undo(entries()[0]!);
  await table.settle();
  // Slows the second undo down, so that it is still under way while the page asks the table what
  // became of the first.
  table.script('UpdateItem', { times: 1, delayMs: 1_500 });
  table.manager.undo(entries()[0]!);
  await table.settle();
  expect(entries()).toMatchObject([{ source: 'undo' }, { undoneBy: expect.any(String) }]);
  expect(entries()).toHaveLength(2);
});

test('the undo of an added item brings back what somebody else has added to it', async () => {
  table = await openEditedTable();
  table.add(note);
  await table.save();
  // The added item has an owner by now that the user has not seen, and the undo deletes the item
  // with it.
  await table.put({ ...note, owner: 'them' });
  table.manager.undoAll(entries());
  await table.settle();
  expect(await table.stored()).toEqual({});
  expect(notifyLostAttributes).toHaveBeenCalledExactlyOnceWith(
    { names: ['owner'], isUndo: true, items: 'id="a" in notes' },
    expect.any(Function),
  );
  // The second argument takes the loss back. The whole item returns, the user's own total 1
  // included, not just the owner.
  vi.mocked(notifyLostAttributes).mock.lastCall![1]();
  await table.settle();
  expect(await table.stored()).toEqual({ a: { ...note, owner: 'them' } });
});

test('a session that has ended is told of once, and the changes wait', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { total: 2 });
  // Answers the batch itself with an error that says the session is over, built from the first
  // write that was sent.
  table.fake.onSend('ITEM_OPERATION_REQUESTS', ([write]) => {
    const error = {
      kind: 'signed-out',
      name: 'AuthRequiredError',
      code: 'AUTH_REQUIRED',
      message: 'Sign in.',
    } as const;
    table.fake.emit('ITEM_OPERATION_RESULTS', [{ ...write!, error, endDate: '1.00' }]);
  });
  await table.save();
  expect(notifyError).not.toHaveBeenCalled();
  // The row still looks changed, so the edit is waiting and can be saved after signing in.
  expect(table.looks()).toEqual([['a', 'changed']]);
});

/**
 * The id of the write depends on the item alone, so emitting the same one twice stands for one
 * write that is told twice. Its endDate '5.00' comes back as at: 5 in the history.
 */
const putOf = (id: string): ItemOperationResult => ({
  tablePath: NOTES,
  id: `write ${id}`,
  startDate: '1.00',
  endDate: '5.00',
  isLoading: true,
  batchId: 'batch',
  operationType: 'PUT',
  params: { TableName: 'notes', Item: { id, total: 1 } },
  result: { Attributes: { id } },
});

const failure = { kind: 'other', name: 'Error', message: 'No.' } as const;

/**
 * A save of two changes that ended while no page listened. The tests below override single fields
 * of it.
 */
const recentSave: RecentWrites = {
  tablePath: NOTES,
  keyNames: ['id'],
  isUndo: false,
  total: 2,
  saved: 2,
  failed: 0,
  unanswered: [],
  status: 'over',
  wasRunning: false,
  results: [putOf('a'), putOf('b')],
};

test('the next start adds to the history what was saved unseen, once, and tells of a save that was cut off', async () => {
  table = await openEditedTable(['a', 'b', 'c'].map(id => ({ id })));
  // The first message brings a, the second adds b, the third has nothing new. So two notices
  // appear, and the history has each item once.
  for (const results of [[putOf('a')], recentSave.results, recentSave.results]) {
    table.fake.emit('RECENT_WRITES_RESULT', { ...recentSave, results });
  }
  expect(vi.mocked(notifyInfo).mock.calls).toEqual(
    Array(2).fill(['2 of 2 changes of notes were saved, and went into the change history.']),
  );
  expect(entries()).toMatchObject([
    { key: { id: 'b' }, at: 5, batchId: 'batch' },
    { key: { id: 'a' }, batchId: 'batch' },
  ]);

  // Four keys without an answer: the text names three of them and counts the last as "1 more".
  const unanswered = ['c', 'd', 'e', 'f'].map(id => ({ id }));
  table.fake.emit('RECENT_WRITES_RESULT', { ...recentSave, total: 500, status: 'cut-off', unanswered });
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(
    'Sorvanta ended during a save. 2 of 500 changes of notes were saved, and went into the change history. 4 changes had no answer yet and may or may not be saved: look at id="c"; id="d"; id="e" and 1 more.',
  );
});

// The text keeps a refusal apart from a lost answer. The first "must be made again"; after an
// unknown outcome the table may hold the change. The counts also choose between singular and
// plural.
test.each<{ save: Partial<RecentWrites>; text: string }>([
  {
    save: { total: 20, saved: 19, failed: 1, firstFailure: { ...putOf('c'), error: failure } },
    text: '19 of 20 changes of notes were saved, and went into the change history. One failed and must be made again (id="c"). No.',
  },
  {
    save: {
      total: 20,
      saved: 19,
      failed: 1,
      firstFailure: { ...putOf('c'), error: { ...failure, outcome: 'unknown' } },
    },
    text: '19 of 20 changes of notes were saved, and went into the change history. One got no answer (id="c"). No, so the table may or may not have taken the change.',
  },
  {
    save: { total: 1, saved: 0, failed: 1, firstFailure: { ...putOf('c'), error: { ...failure, outcome: 'unknown' } } },
    text: 'No change of notes is known to be saved. One got no answer (id="c"). No, so the table may or may not have taken the change.',
  },
  {
    save: { total: 3, saved: 1, failed: 1, firstFailure: { ...putOf('c'), error: failure }, status: 'cut-off' },
    text: 'Sorvanta ended during a save. 1 of 3 changes of notes was saved, and went into the change history. One failed and must be made again (id="c"). No.',
  },
  {
    save: { isUndo: true, total: 30, saved: 1, status: 'cut-off', unanswered: [{ id: 'c' }] },
    text: 'Sorvanta ended or was reloaded during an undo. 1 of 30 changes of notes was undone, and went into the change history. One change had no answer yet and may or may not be undone: look at id="c".',
  },
  {
    save: { isUndo: true, isRedo: true, total: 30, saved: 2, status: 'cut-off' },
    text: 'Sorvanta ended or was reloaded during an undo. 2 of 30 undos of notes were taken back, and went into the change history.',
  },
])('a page hears how a save ended that was under way when it was opened: $text', async ({ save, text }) => {
  table = await openEditedTable();
  // No results come along, since these were heard already or are of no use here; the counts alone
  // have to give the text.
  table.fake.emit('RECENT_WRITES_RESULT', { ...recentSave, ...save, results: [], wasRunning: true });
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(text);
});

test('a lost answer to the page before this one is not taken for that to a discarded change', async () => {
  table = await openEditedTable([{ id: 'a' }]);
  // Nobody on this page awaits this answer, so the edit that follows must not bring up the warning
  // about discarded changes in doubt.
  table.fake.emit('ITEM_OPERATION_RESULT', { ...putOf('c'), error: { ...failure, outcome: 'unknown' } });
  table.edit('a', { total: 1 });
  expect(notifyWarning).not.toHaveBeenCalled();
});

test('the next start tells of a save that was refused when its page had gone', async () => {
  table = await openEditedTable();
  const refusal = { ...putOf('c'), error: failure };
  // Nothing was saved and no result is listed, yet the one failure is enough for a warning.
  const save = { ...recentSave, total: 1, saved: 0, failed: 1, firstFailure: refusal, results: [] };
  table.fake.emit('RECENT_WRITES_RESULT', save);
  const text = 'No change of notes was saved. One failed and must be made again (id="c"). No.';
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(text);
});

test('what a page of another browser was told of goes to the history without a word', async () => {
  table = await openEditedTable();
  // Another page has told the user of the failure, so this one fills its history with both writes
  // and stays silent.
  const save = { ...recentSave, failed: 1, wasTold: true };
  table.fake.emit('RECENT_WRITES_RESULT', save);
  expect(entries()).toHaveLength(2);
  expect(notifyWarning).not.toHaveBeenCalled();
  table.fake.emit('RECENT_WRITES_RESULT', { ...save, wasTold: false });
  // Still marked as told, but cut off, and that calls for a warning all the same. With the message
  // before it, that makes two.
  table.fake.emit('RECENT_WRITES_RESULT', { ...save, status: 'cut-off' });
  expect(notifyWarning).toHaveBeenCalledTimes(2);
});

test('a page asks only for writes that it was not told of, also after its history was cleared', async () => {
  table = await openEditedTable();
  const [first] = table.fake.sentOn('RECENT_WRITES_REQUEST');
  expect(first?.upTo).toBe(1);
  table.fake.emit('RECENT_WRITES_RESULT', recentSave);
  table.fake.emit('WRITES_TOLD', { pageId: first!.pageId, upTo: 7 });
  // The higher number is meant for another page. Taking it would make this page skip writes that
  // it has not heard of.
  table.fake.emit('WRITES_TOLD', { pageId: 'the one before', upTo: 9 });
  table.history.dispatch({ type: 'CLEAR', tablePath: NOTES });
  // The history store is kept at this event, and the store created in the next line reads what was
  // kept: no entries, but still the number 7.
  dispatchEvent(new Event('pagehide'));
  expect(createItemHistoryStore().getState()).toMatchObject({ entries: {}, knownUpTo: 7 });
});

test.each([1, 2, 3, 4, 5, 6])(
  'whichever answers get lost, each change is saved once and can be undone (%i)',
  async seed => {
    // The seed makes a run repeatable: a failing case takes the same steps each time.
    const random = new SampleRandom(seed);
    const items = Object.fromEntries(['a', 'b', 'c', 'd'].map(id => [id, { id, total: 0 }]));
    table = await openEditedTable(Object.values(items));
    // What the user regards as the table: rows without those marked as deleted. The looks are
    // matched by position, not by id, because two rows can have the same id while a key change
    // waits.
    const visible = () => {
      const states = new Map(table.looks().map(([id, state], index) => [index, [id, state]]));
      return Object.fromEntries(
        table.rows().flatMap((row, index) => (states.get(index)?.[1] === 'deleted' ? [] : [[row.id, row]])),
      );
    };
    let count = 0;
    const newId = () => {
      count += 1;
      return `new ${count}`;
    };
    const anyId = () => String(random.pick(Object.keys(visible())));
    const steps = [
      () => table.edit(anyId(), { total: random.pick([1, 2, 3]) }),
      () => table.edit(anyId(), { note: random.pick(['x', undefined]) }),
      () => table.edit(anyId(), { id: newId() }),
      () => table.add({ id: newId() }),
      () => table.manager.deleteRows(NOTES, [table.row(anyId())]),
    ];
    const operations = ['PutItem', 'UpdateItem', 'DeleteItem', 'TransactWriteItems'];
    for (let step = 0; step < 30; step++) {
      // With nothing visible there is no id to pick for an edit or a deletion.
      if (Object.keys(visible()).length > 0) random.pick(steps)();
      // Without a save the changes pile up, so later steps meet rows that have changes waiting.
      if (!random.chance(40)) continue;
      table.script(random.pick(operations), { times: random.pick([1, 2]), cut: random.pick(['before', 'after']) });
      await table.save();
    }
    // Taken before the last saves: whatever happened to the answers, the table has to end up as
    // the rows looked here.
    const wanted = visible();
    // Bounded, so that a change that cannot be saved fails the comparison below instead of hanging
    // the test.
    for (let attempt = 0; attempt < 20 && table.queue.getState().enqueued.length > 0; attempt++) await table.save();
    expect(await table.stored()).toEqual(wanted);
    expect(notifyConflicts).not.toHaveBeenCalled();

    for (const entry of entries()) {
      // Looks the entry up again in each round, because an undo may itself lose its answer and has
      // to be repeated until undoneBy is set. The outer loop runs over the entries as they were at
      // its start, so the undos are not undone in turn.
      for (let attempt = 0; attempt < 100 && !entries().find(({ id }) => id === entry.id)?.undoneBy; attempt++) {
        table.manager.undo(entry);
        await table.settle();
      }
    }
    expect(await table.stored()).toEqual(items);
  },
);
