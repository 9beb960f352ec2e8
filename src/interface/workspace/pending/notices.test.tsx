/*
 * Checks what the notifications say after writes that failed, were refused, still wait or were
 * undone, and when that text changes or goes away. A test fills the shared `table` through `open`,
 * then lets two sides act on the same items: `table.edit`, `table.add` and the manager make the
 * user's changes, while `table.put` and `table.remove` change what is stored, as other people
 * would. `save` sends what is queued, `table.fetch` reads the rows again, and `said` gives the
 * text shown at that moment. The order of these calls is what is tested: an item stored after an
 * edit makes a conflict, which a later read, discard, undo or save may settle.
 */
import { act, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { showNotices } from '../../../../test/support/showNotices';
import type { Item } from '../../../shared/values';
import { dismissToast } from '../../ui';
import { draftOf } from '../grid/cells/cellEdit';
import type { EditedCell } from '../grid/cells/editedCell';
import { offerCellText } from '../grid/cells/queueCell';
import type { ItemColumn } from '../grid/columns/ItemColumn';

/**
 * Replaced by `open` in each test. The helpers, and the functions in the `test.each` lists, read
 * it when they are called. Those lists are built before any table is open, so they must hold
 * functions and not results.
 */
let table: Awaited<ReturnType<typeof openEditedTable>>;

// Dismisses the toast apart from closing the table, as it is not reached through `table` and its
// text could otherwise be read by the next test. What `close` returns goes to Vitest, which waits
// for it if it is a promise.
afterEach(() => {
  dismissToast();
  return table.close();
});

/**
 * Without arguments the table starts empty. The notices are shown last because they need the
 * opened table.
 */
async function open(...items: Item[]) {
  table = await openEditedTable(items);
  showNotices(table);
}

/** What the user reads at this moment. */
const said = () => screen.getByLabelText('Notifications').textContent;
/**
 * The row is looked up by the id that it has at the time of the call, so after a change of key the
 * new id is needed.
 */
const discard = (id: string) => act(() => table.manager.discardRow(NOTES, table.row(id)));
/**
 * Runs inside `act`, so that what React renders after the answers is there before `said` reads it.
 * The result must be awaited.
 */
const save = () => act(() => table.save());

test('the notice of failed changes follows those that still wait as they failed', async () => {
  await open();
  // The same three keys are stored by somebody else and then added by the user, who had loaded an
  // empty table. So all three inserts fail for the same reason, and the notice counts 3.
  for (const id of ['a', 'b', 'c']) {
    await table.put({ id });
    table.add({ id, total: 1 });
  }
  await save();
  const reason = 'An item with this key already exists, so it was not added.';
  expect(said()).toContain(`3 operations failed and stay queued for retry. ${reason}`);
  discard('a');
  expect(said()).toContain('2 operations failed');
  const show = (tableKey: string) => act(() => table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey }));
  // In another table the notice also names the table that it is about. `textContent` joins both
  // without a space, hence "notes2 operations": the table "notes" and a count of 2.
  show('local#eu-west-1#copies');
  expect(said()).toContain('notes2 operations failed');
  show(NOTES);
  expect(said()).not.toContain('notes2');
  // With another key, "b" is no longer the write that failed, though it still waits. Only "c"
  // counts, so 2 becomes 1.
  act(() => void table.edit('b', { id: 'free' }));
  expect(said()).toContain('1 operation failed and stays queued');
  // With the stored "c" gone, its insert has nothing in its way, and "b" now goes to the unused
  // key "free". The next save therefore leaves no failure.
  await table.remove('c');
  await save();
  expect(said()).not.toContain('failed');
});

// The user changes only the title, while the others change phone and hours and leave the title as
// it was. The notice must not claim that the title was changed there: it says that the key may
// belong to another item.
test('of items that were replaced, nobody is told that the changed attribute was', async () => {
  const items = ['a', 'b'].map(id => ({ id, title: 'Title', phone: 1, hours: 1 }));
  await open(...items);
  for (const item of items) {
    table.edit(item.id, { title: 'Mine' });
    await table.put({ ...item, phone: 2, hours: 2 });
  }
  await save();
  expect(said()).toContain('others have changed so much that another item may have the key.');
});

test('that changes were put on top of newer items is said as long as these wait', async () => {
  const items = ['a', 'b', 'c'].map(id => ({ id, total: 1, status: 'open' }));
  await open(...items);
  for (const { id } of items) {
    table.edit(id, { total: 2 });
    // For "a" and "b" the others change the status and leave the total at 1, so the user's total
    // of 2 can go on top of the newer item. For "c" they change the total itself to 3, which is a
    // real conflict. That gives 2 items in the first notice, and "c" alone once "a" and "b" are
    // discarded.
    await table.put(id === 'c' ? { id, total: 3 } : { id, total: 1, status: 'done' });
  }
  await save();
  expect(said()).toContain('2 items have changed in the table since they were loaded');
  discard('a');
  expect(said()).toContain('Item id="b" has changed in the table since it was loaded');
  discard('b');
  expect(said()).not.toContain('save again to keep both');
  expect(said()).toContain('Your change of item id="c" is not in the table');
});

test('the notice of a conflict knows what the rows have shown since', async () => {
  await open({ id: 'a', total: 1 }, { id: 'b', total: 1 });
  for (const id of ['a', 'b']) table.edit(id, { total: 2 });
  await table.remove('a');
  await table.put({ id: 'b', total: 3 });
  await save();
  expect(said()).toContain('One of them was deleted there');
  // Now both items are gone, where one was deleted and one changed before. The stored state moves
  // on without another save, so the notice can learn of it only from the rows that `fetch` brings.
  await table.remove('b');
  await act(() => table.fetch());
  expect(said()).toContain('they were deleted there');
  await table.put({ id: 'b', total: 4 });
  await act(() => table.fetch());
  expect(said()).toContain('One of them was deleted there');
  discard('b');
  expect(said()).toContain('the item was deleted there meanwhile');
  await table.put({ id: 'a', total: 3 });
  await act(() => table.fetch());
  expect(said()).toContain('"total" was changed there meanwhile. The table holds "3", yours is "2".');
  // A total of 1 is what the user saw when changing it to 2, so nothing stands against the change
  // any more. The save then stores 2 for "a", while "b" keeps the 4 of the others because its
  // change was discarded.
  await table.put({ id: 'a', total: 1 });
  await act(() => table.fetch());
  expect(said()).not.toContain('Your change');
  await save();
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 2 }, b: { id: 'b', total: 4 } });
});

test('what a notice of a conflict has learned from the rows stays known when these go out of view', async () => {
  await open({ id: 'a', total: 1 });
  table.edit('a', { total: 2 });
  await table.put({ id: 'a', total: 3 });
  await save();
  // No item here has an attribute of this name, so a read with this filter brings no rows.
  const none = { FilterExpression: 'attribute_exists(nothing)' };
  // The first read shows the newest state of the item, the second takes its row out of view. What
  // is asserted afterwards can thus come only from what was remembered.
  const readAgain = async () => {
    await act(() => table.fetch());
    await act(() => table.fetch({ params: { TableName: 'notes', ...none } }));
  };
  await table.put({ id: 'a', total: 4 });
  await readAgain();
  expect(said()).toContain('The table holds "4", yours is "2".');
  await table.remove('a');
  await readAgain();
  expect(said()).toContain('the item was deleted there meanwhile');
});

test.each<{ reason: string; fail: () => unknown }>([
  { reason: 'An item with this key already exists', fail: () => table.add({ id: 'a' }) },
  { reason: 'An item with the new key already exists', fail: () => table.edit('b', { id: 'a' }) },
  {
    reason: 'save again to keep both',
    // The user changes the total and the others the state. As these are different attributes, both
    // changes can be kept, unlike in the two cases above, where a key is taken. The edit comes
    // first, so that it starts from the older item.
    fail: () => {
      table.edit('a', { total: 2 });
      return table.put({ id: 'a', state: 'done' });
    },
  },
])('$reason: that is said until the item is seen to be gone', async ({ reason, fail }) => {
  await open({ id: 'a', state: 'open' }, { id: 'b' });
  await act(async () => void (await fail()));
  await save();
  // A read that still finds "a" must leave the notice as it is. Only the read after its removal
  // may end it.
  await act(() => table.fetch());
  expect(said()).toContain(reason);
  await table.remove('a');
  await act(() => table.fetch());
  expect(said()).not.toContain(reason);
});

test('that an item is in the way is said until the user has taken it away', async () => {
  await open();
  // The first round stores the item, the second fails on that same item. It is the user's own
  // insert that is in the way, so undoing the latest history entry removes the obstacle.
  for (let count = 1; count <= 2; count++) {
    table.add({ id: 'a', count });
    await save();
  }
  expect(said()).toContain('An item with this key already exists');
  await undo(0);
  expect(said()).not.toContain('already exists');
});

test('that a change is in the table already is said until the next one', async () => {
  await open({ id: 'a', total: 1 });
  table.edit('a', { total: 2 });
  // The others store the very value that the user wants, 2, so the notice reports no conflict but
  // that the change is there already.
  await table.put({ id: 'a', total: 2 });
  await save();
  expect(said()).toContain('Your change of item id="a" is in the table already.');
  await act(async () => void table.edit('a', { total: 3 }));
  expect(said()).not.toContain('already');
});

test.each([{ request: undefined }, { request: { params: { TableName: 'notes', Limit: 3 } } }])(
  'changes that have lost their rows are named until these are back: $request',
  async ({ request }) => {
    await open(...['a', 'b', 'c', 'd'].map(id => ({ id })));
    await act(() => table.fetch(request));
    // A scan does not return items in the order of their keys, and with a limit of 3 one of the
    // four may not be shown. So the test takes the first two rows that it finds instead of fixed
    // ids.
    const [first, second] = table.rows().map(({ id }) => String(id)) as [string, string];
    for (const id of [first, second]) {
      table.edit(id, { total: 1 });
      await table.remove(id);
    }
    await act(() => table.fetch(request));
    expect(said()).toContain(`Your unsaved changes of item id="${first}" and 1 other item have no rows here any more`);
    await table.put({ id: second });
    await act(() => table.fetch(request));
    expect(said()).toContain(`Your unsaved change of item id="${first}" has no row here any more`);
    await table.put({ id: first });
    await act(() => table.fetch(request));
    expect(said()).not.toContain('here any more');
  },
);

test('who edits an item that has left the rows is told that none shows the change', async () => {
  await open({ id: 'a' });
  // Both must be taken while the row is still there: after the removal and the next read there is
  // no row "a" to take them from.
  const [unedited, opened] = [table.row('a'), table.opened('a')];
  await table.remove('a');
  await act(() => table.fetch());
  const edit = { item: { id: 'a', total: 1 }, unedited, opened, source: 'editor' as const };
  act(() => void table.manager.editElsewhere({ tablePath: NOTES }, edit));
  expect(said()).toContain('Your unsaved change of item id="a" has no row here any more');
});

test('the notice of a conflict in rows with some attributes only knows when the item is gone', async () => {
  await open({ id: 'a', total: 1 });
  // Only the id is loaded, so the user sets a total without knowing of the stored 1. The notice
  // has to say that there is a value which was not seen, not that it was changed.
  await act(() => table.fetch({ sql: 'SELECT id FROM notes' }));
  table.edit('a', { total: 2 });
  await save();
  expect(said()).toContain('"total" has a value there that you did not see');
  await table.remove('a');
  await act(() => table.fetch());
  expect(said()).toContain('the item was deleted there meanwhile');
});

test.each(['status', 'pet'])('an item that is back is not judged by what is not loaded beside its %s', async name => {
  const rex = { id: 'a', pet: 'Rex', owner: 'Smith', work: 'surgery', status: 'planned' };
  await open(rex);
  table.edit('a', { status: 'cancelled' });
  await table.remove('a');
  await save();
  await table.put({ ...rex, status: 'arrived' });
  await act(() => table.fetch({ sql: `SELECT id, ${name} FROM notes` }));
  // The rows now hold the id and one more attribute. Taking the absent ones for deleted would
  // suggest another item, and without the status loaded it would seem to hold no value. The save
  // after this brings the stored status, "arrived".
  expect(said()).not.toMatch(/another item|holds no value/);
  await save();
  expect(said()).toContain('"status" was changed there meanwhile. The table holds "arrived"');
});

test('the notice of a conflict knows when another item has come to the key', async () => {
  const rex = { id: 'a', pet: 'Rex', owner: 'Smith', work: 'surgery', status: 'planned' };
  await open(rex);
  table.edit('a', { status: 'cancelled' });
  await table.put({ ...rex, status: 'arrived' });
  await save();
  expect(said()).toContain('"status" was changed there meanwhile. The table holds "arrived"');
  // The status is back at "planned", as the user saw it, but pet, owner and work all differ. So it
  // is no longer a conflict about the status alone, and the key may belong to another item.
  await table.put({ id: 'a', pet: 'Luna', owner: 'Jones', work: 'nails', status: 'planned' });
  await act(() => table.fetch());
  expect(said()).toContain(
    '"pet", "owner", "work" changed there, so another item may have this key now. For "status", the table holds "planned"',
  );
  discard('a');
  act(() => void table.edit('a', { id: 'b' }));
  // The change of key starts from the row read last, Luna's. Putting Rex back under "a" before the
  // save means that the old key again holds something other than what the user saw.
  await table.put(rex);
  await save();
  expect(said()).toContain('another item may have this key now. "Save mine" gives the new key to that one.');
});

test('an item that an undo has brought back is not said to be gone, also where no row shows it', async () => {
  await open({ id: 'a', total: 1, status: 'open' });
  table.edit('a', { status: 'done' });
  await save();
  table.edit('a', { total: 2 });
  // The filter matches no item, so no row can tell that the item is back. The notice has to learn
  // it from the undo.
  await act(() => table.fetch({ params: { TableName: 'notes', Limit: 1, FilterExpression: 'attribute_exists(x)' } }));
  await table.remove('a');
  await save();
  expect(said()).toContain('the item was deleted there meanwhile');
  // Without force the undo finds no item to work on, as "a" was deleted. With force it brings the
  // item back with the status "open" that it had before the entry. The waiting total of 2 is no
  // part of that and goes out with the next save.
  for (const force of [false, true]) {
    await act(async () => {
      table.manager.undo(table.history.getState().entries[NOTES]![0]!, force);
      await table.settle();
    });
  }
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 1, status: 'open' } });
  expect(said()).not.toContain('the item was deleted there meanwhile');
  await save();
  expect(await table.stored()).toEqual({ a: { id: 'a', total: 2, status: 'open' } });
});

test('rows of another table settle no conflict', async () => {
  await open({ id: 'a', total: 1 });
  // The other table holds the same key with a total of 1, the value that the user started from. If
  // its rows were taken for those of "notes", the conflict would wrongly seem settled.
  await table.put({ id: 'a', total: 1 }, 'copies');
  table.edit('a', { total: 2 });
  await table.put({ id: 'a', total: 3 });
  await save();
  await act(() => table.fetch({ sql: 'SELECT * FROM copies' }));
  expect(said()).toContain('The table holds "3", yours is "2".');
});

test('another tab with older rows settles no conflict', async () => {
  await open({ id: 'a', total: 1 });
  table.tabs.dispatch({ type: 'NEW_TAB', tablePath: NOTES });
  // The second tab has to load its rows before "a" is removed, so that it holds an older state in
  // which the item still exists.
  await table.settle();
  table.edit('a', { total: 2 });
  await table.remove('a');
  await save();
  expect(said()).toContain('the item was deleted there meanwhile');
  for (const { key: tabKey } of table.tabs.getState().tabs) {
    await act(async () => table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey }));
    expect(said()).toContain('the item was deleted there meanwhile');
  }
});

// In each case `make` brings about a refused edit, `told` is the text for it, and `settle` takes
// the reason away. In between, the test queues an unrelated item, which must not end the notice.
test.each<{ edit: string; make: () => unknown; told: string; settle: () => unknown }>([
  {
    edit: 'of an item whose key a new one has',
    make: () => {
      table.add({ id: 'a' });
      // Two rows have the id "a" once the new one is added. `findLast` takes the later one, whose
      // deletion meets the insert waiting under the same key.
      table.manager.deleteRows(NOTES, [table.rows().findLast(({ id }) => id === 'a')!]);
    },
    told: 'Another change with the key id="a" waits to be saved. Discard it first.',
    settle: () => table.manager.discardRow(NOTES, table.row('a')),
  },
  {
    edit: 'that swaps two keys',
    make: () => {
      table.edit('a', { id: 'b' });
      const stored = table.rows().findLast(({ id }) => id === 'b')!;
      // The first edit waits with "b" as its new key, so giving "a" to the stored "b" would touch
      // a key that another waiting change uses.
      table.manager.enqueue(NOTES, 'PUT', { ...stored, id: 'a' }, true, stored);
    },
    told: 'Another change with the key id="b" waits to be saved. Discard it first.',
    settle: () => table.manager.discardAll(NOTES),
  },
  {
    edit: 'that adds an item in the place of one that is to be deleted',
    make: () => {
      table.manager.deleteRows(NOTES, [table.row('a')]);
      table.add({ id: 'a' });
    },
    told: 'Give this item another key, or copy it and save or discard that change first.',
    settle: () => table.manager.discardAll(NOTES),
  },
  {
    edit: 'of which only a part is loaded',
    make: async () => {
      // Of the map "more" only the member "y" is loaded. Writing the whole attribute from that
      // could drop its other members, so the edit is refused until a full read.
      await table.fetch({ params: { TableName: 'notes', ProjectionExpression: 'id, more.y' } });
      table.edit('a', { more: { y: 2 } });
    },
    told: 'Only a part of "more" was asked for, so it cannot be changed. Load all of it first.',
    settle: () => table.fetch(),
  },
  {
    edit: 'that the next one follows',
    make: () => table.add({ id: '' }),
    told: 'An item needs a value for "id".',
    settle: () => table.add({ id: 'c' }),
  },
])('what was said of an edit $edit goes with its reason', async ({ make, told, settle }) => {
  await open({ id: 'a', total: 1 }, { id: 'b', total: 1 });
  await act(async () => void (await make()));
  expect(said()).toContain(told);
  // It has nothing to do with that.
  act(() => table.queue.dispatch({ type: 'ADD', tablePath: NOTES, operationType: 'PUT', params: { id: 'other' } }));
  expect(said()).toContain(told);
  await act(async () => void (await settle()));
  expect(said()).not.toContain(told);
});

test('many rows that cannot be deleted bring one notice', async () => {
  const items = ['a', 'b', 'c'].map(id => ({ id }));
  await open(...items);
  // Read before the inserts, since afterwards the rows also contain the new items with the same
  // three keys.
  const stored = table.rows();
  for (const item of items) table.add(item);
  act(() => void table.manager.deleteRows(NOTES, stored));
  expect(screen.getAllByText(/waits to be saved/)).toHaveLength(1);
});

/**
 * The newest entry has the index 0, and higher ones go back in time.
 */
const latest = (index = 0) => table.history.getState().entries[NOTES]![index]!;
const undo = (index: number, force?: boolean) =>
  act(() => {
    table.manager.undo(latest(index), force);
    return table.settle();
  });

test('what stands in the way of an undo is said until it is undone or forgotten', async () => {
  await open({ id: 'a', total: 1 });
  table.edit('a', { id: 'b' });
  await save();
  await table.put({ id: 'a', total: 2 });
  await undo(0);
  // It takes the place of the other item.
  await undo(0, true);
  table.edit('a', { id: 'c' });
  await save();
  // By now index 0 is the change to "c", 1 the forced undo and 2 the first change from "a" to "b".
  // The later changes stand on that one, so it cannot be undone before them.
  await undo(2);
  expect(said()).toContain('Undo that first.');
  await undo(0);
  expect(said()).not.toContain('Undo that first.');

  table.edit('a', { total: 3 });
  await save();
  table.manager.deleteRows(NOTES, [table.row('a')]);
  await save();
  // Index 0 is the deletion and 1 the change of the total. Its item is gone, so only a forced undo
  // could go on. Clearing the history removes the entry, and with it the advice.
  await undo(1);
  expect(said()).toContain('Use "Force undo"');
  await act(async () => table.history.dispatch({ type: 'CLEAR', tablePath: NOTES }));
  expect(said()).not.toContain('Use "Force undo"');
});

test('that a change waits in another table is said until the user goes there', async () => {
  await open({ id: 'a' });
  // Taken while "notes" is the active table, because the change is handed in after the user has
  // gone to "copies". The key schema is kept for the same reason.
  const edit = { item: { id: 'a', total: 1 }, unedited: table.row('a'), opened: table.opened('a') };
  const { KeySchema: keySchema } = table.tab().schema!;
  const goTo = (tableKey: string) =>
    act(async () => table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey }));
  await goTo('local#eu-west-1#copies');
  act(() => void table.manager.editElsewhere({ tablePath: NOTES, keySchema }, { ...edit, source: 'editor' }));
  expect(said()).toContain('Your change to an item of notes waits to be saved.');
  await goTo(NOTES);
  expect(said()).not.toContain('waits to be saved');
  await act(() => table.settle());
});

test('the window of an item hears why its change was refused', async () => {
  await open({ id: 'a', total: 1 });
  // Taken before the edit, so the window still stands on a total of 1 when the main window already
  // has 2. Its own 3 is refused for that.
  const opened = table.opened('a');
  act(() => void table.edit('a', { total: 2 }));
  const request = { tablePath: NOTES, tabKey: NOTES, keySchema: table.tab().schema!.KeySchema, editorWindowId: 1 };
  const change = { params: { id: 'a', total: 3 }, orgItem: { id: 'a', total: 1 }, opened };
  act(() => table.fake.emit('SAVE_ITEM', { ...request, ...change }));
  const reason = '"total" changed since you opened this item, so nothing was queued. Open it again.';
  expect(said()).toContain(reason);
  // The window gets the same reason as the main one, with a sentence in front that tells where it
  // comes from.
  expect(table.fake.sentOn('SAVE_ITEM_RESULT')).toEqual([
    { editorWindowId: 1, success: false, error: `The main Sorvanta window answered: ${reason}` },
  ]);
});

test('a change that was discarded while its item stood in a window of its own is not said to be saved', async () => {
  await open({ id: 'a', total: 1, state: 'open' });
  const place = { tablePath: NOTES, keySchema: table.tab().schema!.KeySchema };
  const discard = () => table.manager.discardAll(NOTES);
  // Only a change that was discarded counts. Deleting the row meanwhile is no discard, and a
  // changed key is to be told of like a changed value.
  const cases: [change: Record<string, unknown>, meanwhile: (row: Item) => unknown, isDiscarded: boolean][] = [
    [{ total: 2 }, () => {}, false],
    [{ total: 2 }, row => table.manager.deleteRows(NOTES, [row]), false],
    [{ total: 2 }, discard, true],
    [{ id: 'b' }, discard, true],
  ];
  for (const [change, meanwhile, isDiscarded] of cases) {
    act(() => void table.edit('a', change as Item));
    // Read from the rows and not fixed, since the last case has renamed "a" to "b".
    const unedited = table.row(table.rows()[0]!.id as string);
    const opened = table.opened(unedited.id as string);
    act(() => void meanwhile(unedited));
    // Holds the earlier change as well, such as the total of 2, because the window was opened
    // after it. Only the state is new.
    const item = { ...unedited, state: 'done' };
    act(() => void table.manager.editElsewhere(place, { item, unedited, opened, source: 'editor' }));
    expect(said().includes('was discarded since, and is not saved with this one.')).toBe(isDiscarded);
    // The cases share one open table, so both the queue and the toast are emptied, or the next
    // case would read what this one left.
    act(() => table.manager.discardAll(NOTES));
    dismissToast();
  }
});

// If both items lost a title, either may be named first. If one lost an owner and the other a
// title, the name must stand with its own item, and the second is only counted, as values.
test.each([
  { theirs: { title: 'Theirs' }, told: /"title" of id="[ab]" and 1 other item in notes\./ },
  { theirs: { owner: 'them' }, told: /("title" of id="b"|"owner" of id="a") and values of 1 other item in notes\./ },
])('of several items that lost something, attributes are named only where that is true: $told', async test => {
  await open({ id: 'a' }, { id: 'b' });
  act(() => void table.manager.deleteRows(NOTES, table.rows()));
  await table.put({ id: 'a', ...test.theirs });
  await table.put({ id: 'b', title: 'Theirs' });
  await save();
  expect(said()).toMatch(test.told);
});

test('who deletes an item that is gone already is not told to have deleted it', async () => {
  await open({ id: 'a' }, { id: 'b' });
  act(() => void table.manager.deleteRows(NOTES, table.rows()));
  await table.remove('a');
  await save();
  expect(said()).toContain('2 / 2 succeeded. 1 item had been deleted or given another key already.');
});

test('who deletes rows of some attributes hears which items had more', async () => {
  await open({ id: 'a', total: 1 }, { id: 'b', total: 1 }, { id: 'c' });
  await act(() => table.fetch({ sql: 'SELECT id, total FROM notes' }));
  act(() => void table.manager.deleteRows(NOTES, table.rows()));
  // "a" gets a title that the rows did not show, "b" has nothing beyond what was loaded, and "c"
  // is gone before its deletion. So 3 of 3 succeed, with 1 item gone already and 1 that had more.
  await table.put({ id: 'a', total: 1, title: 'Theirs' });
  await table.remove('c');
  await save();
  expect(said()).toContain(
    '3 / 3 succeeded. 1 item had been deleted or given another key already. 1 deleted item had values that were not loaded: the history has them.',
  );
});

test('that the table may hold a discarded change is said until it is read again', async () => {
  await open({ id: 'a', total: 1 });
  act(() => void table.edit('a', { total: 2 }));
  // The answer to one update is cut off, so it is not known whether the table took the 2.
  // Discarding the change cannot settle that; only reading the rows can.
  table.script('UpdateItem', { times: 1, cut: 'after' });
  await save();
  act(() => table.manager.discardAll(NOTES));
  expect(said()).toContain('Refetch to see');
  await act(() => table.fetch());
  expect(said()).not.toContain('Refetch to see');
});

test('a text that was left in a cell names its item by the key that this has now, and its table', async () => {
  await open({ id: 'a', total: 1 });
  const column = { key: 'total', name: 'total' } as ItemColumn;
  const draft = draftOf('String', 'typed');
  const cell = { row: table.row('a'), opened: table.opened('a'), column, draft } as EditedCell;
  act(() => offerCellText(cell, { tab: table.tab(), updatesManager: table.manager }));
  expect(said()).toContain('You left "total" of id="a" without saving');
  // The notice was made when the item had the key "a". After this save it must name "b", or it
  // would point to an item that no longer exists.
  table.edit('a', { id: 'b' });
  await save();
  expect(said()).toContain('You left "total" of id="b" without saving');
  await act(async () => {
    table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: 'local#eu-west-1#copies' });
    await table.settle();
  });
  expect(said()).toContain('notesYou left');
});
