/*
 * Edits, saves and undoes changes of a table that somebody else writes to meanwhile, and checks
 * that nobody's values are lost without a question or a notice. The user acts through the table's
 * edit, add, save and manager, while put and remove write to the table behind the page's back.
 * What a change may do depends on whether such a write came before or after the last fetch, so the
 * order of these calls is the point of a test. Notices are mocked, and the functions in their last
 * call give the user's answer. At the end the stored items are compared with the rows, the queue
 * and the history.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import type { FetchParams } from '../../../shared/protocol/tables';
import { type Item, itemToAttributeValues } from '../../../shared/values';
import { notifyError, notifyInfo, notifySuccess, notifyWarning } from '../../state/Notifications';
import { refetchLastQuery } from '../../state/tabs';
import { getFetchingOptions, storeFetchingOptions } from '../../utils/fetchingOptions';
import { newItemText } from '../grid/menu/newItemText';
import { broughtBackIds } from '../history/broughtBackIds';
import { latestChange } from '../history/latestChange';
import { isUndoable } from '../history/useItemHistory';
import type { ItemHistoryEntry } from '../types';
import { comparisonOf } from './notices/comparisonOf';
import { notifyConflicts } from './notices/notifyConflicts';
import { notifyLostAttributes } from './notices/notifyLostAttributes';
import { notifyOpen } from './notices/notifyOpen';
import { waitingConflicts } from './notices/waitingConflicts';
import { BEING_SAVED } from './planning/EditedTable';

vi.mock('../../state/Notifications');
vi.mock('./notices/notifyConflicts');
vi.mock('./notices/notifyLostAttributes');
vi.mock('./notices/notifyOpen');

let table: Awaited<ReturnType<typeof openEditedTable>>;

beforeEach(() => vi.clearAllMocks());
afterEach(() => table.close());

/** What the history has of the table, the newest first. */
const entries = () => table.history.getState().entries[NOTES]!;
/**
 * Reads the entry anew by its id, as the tests look for undoneBy and undoError after an undo has
 * run.
 */
const entryOf = (id: string) => entries().find(entry => entry.id === id)!;

/**
 * Waits until the undo has settled, so the next line sees its result. With force it does what an
 * earlier refusal has announced.
 */
async function undo(entry: ItemHistoryEntry, force = false): Promise<void> {
  table.manager.undo(entry, force);
  await table.settle();
}

/** What the last question to the user is about, as it stands now. */
const openConflicts = () =>
  waitingConflicts(vi.mocked(notifyConflicts).mock.lastCall![0], table.queue.getState(), table.tab());

/** Of every notice about values that were taken from others. */
const lostNames = () => vi.mocked(notifyLostAttributes).mock.calls.map(([{ names }]) => names);

/**
 * The item that the tests start from. Status is the attribute that filters and the index select
 * by, so changing it can move a row in or out.
 */
const note = { id: 'a', status: 'open', title: 'Title', body: 'Body' };
/**
 * 200 numbered attributes are more than a condition can compare, which leaves some of them
 * unguarded during a save.
 */
const manyAttributes: Item = Object.fromEntries(Array.from({ length: 200 }, (_, index) => [`a${index}`, index]));

test.each([
  { rows: 'an index', request: { params: { TableName: 'notes', IndexName: 'byStatus' } } },
  {
    rows: 'chosen attributes',
    request: {
      params: {
        TableName: 'notes',
        ProjectionExpression: 'id, title, #s',
        ExpressionAttributeNames: { '#s': 'status' },
      },
    },
  },
  { rows: 'a statement with columns', request: { sql: 'SELECT id, status FROM notes' } },
])('an edit of rows from $rows keeps the attributes that were not loaded', async ({ request }) => {
  table = await openEditedTable([note]);
  await table.fetch(request);
  // The tab has forgotten its last request, the rows are still there.
  table.tabs.dispatch({ type: 'SET_FILTERING_TYPE', filteringType: request.sql ? 'SIMPLE' : 'SQL' });
  // The owner is new to the item, and the next edit changes the status again: both edits have to
  // be merged into one change of two attributes.
  table.edit('a', { status: 'done', owner: 'me' });
  table.edit('a', { status: 'closed' });
  await table.save();
  // The body was not among the loaded attributes and is still there, so the save must have sent
  // the changed attributes and not the row.
  expect(await table.stored()).toEqual({ a: { ...note, status: 'closed', owner: 'me' } });
  expect(table.row('a')).toMatchObject({ status: 'closed', owner: 'me' });

  // A new key means that the whole item has to move, and this row has only a part of it. The edit
  // is refused with an empty id.
  expect(table.edit('a', { id: 'b' })).toBe('');
  expect(notifyWarning).toHaveBeenCalledWith(expect.stringContaining('its key cannot be changed'));
});

test.each([
  { sql: 'SELECT id, title FROM notes' },
  { params: { TableName: 'notes', FilterExpression: 'attribute_exists(x)' } },
])('an editor that opened with parts of maps saves its item after other rows were read: %j', async request => {
  const item = { ...note, more: { x: 1, y: 2 }, most: { x: 1, y: 2 } };
  table = await openEditedTable([item]);
  // The row gets y of both maps but not x. Saving the maps as the editor has them would cost x: 1.
  await table.fetch({ params: { TableName: 'notes', ProjectionExpression: 'id, title, more.y, most.y' } });
  // Both are taken before the next fetch, as an editor would hold them while its table goes on.
  const [unedited, opened] = [table.row('a'), table.opened('a')];
  // Replaces the rows, once by others without the maps and once by none, so the rows can no longer
  // say that the maps were incomplete.
  await table.fetch(request);
  const edit = { item: { ...unedited, title: 'New' }, unedited, opened, source: 'editor' as const };
  table.manager.editElsewhere({ tablePath: NOTES }, edit);
  await table.save();
  // Both maps still have x: 1, so the edit has changed the title alone.
  expect(await table.stored()).toEqual({ a: { ...item, title: 'New' } });
});

describe('when somebody else moves an item away and puts another one in its place', () => {
  // Rex and Luna have the key, the hour and the status in common. A check of the status alone
  // would take one for the other.
  const rex = { id: 'a', pet: 'Rex', owner: 'Smith', work: 'surgery', hour: 9, status: 'planned' };
  const luna = { id: 'a', pet: 'Luna', owner: 'Jones', work: 'nails', hour: 9, status: 'planned' };
  // Max has the owner of Rex as well, which makes him harder to tell from a Rex that was merely
  // edited.
  const max = { ...rex, pet: 'Max', work: 'x-rays' };

  test.each([
    { change: { status: 'cancelled' }, isRead: true },
    { change: { status: 'cancelled' }, isRead: false },
    { change: { id: 'b' }, isRead: true },
    { change: { status: 'cancelled' }, isRead: true, other: max },
  ])('a change that waits is saved only when the user wants that: $change, read again: $isRead, $other', async test => {
    const { change, isRead, other = luna } = test;
    table = await openEditedTable([rex]);
    const stored = async () => (await table.stored()) as Record<string, Item>;
    // Both answers are tried in turn on the same table: the first round leaves the other item
    // alone, the second changes it.
    for (const winner of ['theirs', 'mine'] as const) {
      table.edit('a', change);
      await table.put(other);
      // The first item turns up under another key, which shows that it was moved and not edited.
      if (other === max) await table.put({ ...rex, id: 'moved' });
      if (isRead) await table.fetch();
      // Saving twice must not count as consent: the second save has to stop before the other item,
      // too.
      for (let time = 0; time < 2; time++) await table.save();
      expect((await stored()).a).toEqual(other);
      vi.mocked(notifyConflicts).mock.lastCall![1](winner);
      await table.settle();
      expect(table.queue.getState().enqueued).toEqual([]);
      // With 'mine' the user's change goes onto the item that is there now, and for a changed key
      // that item is then found at b.
      const wanted = winner === 'mine' ? { ...other, ...change } : other;
      expect((await stored())[wanted.id]).toEqual(wanted);
      // The second round is the last. After the first one Rex has to be put back and read again.
      if (winner === 'mine') continue;
      await table.put(rex);
      await table.fetch();
    }
  });

  const changeStatus = () => table.edit('a', { status: 'cancelled' });
  // This filter leaves Luna out, so after a fetch no row has the key a although the table does.
  const onlyRex = {
    TableName: 'notes',
    FilterExpression: 'pet = :pet',
    ExpressionAttributeValues: { ':pet': 'Rex' },
  };
  /** In a window that stays open while the main one shows something else. */
  const changeElsewhere = async (showOther: () => unknown, showAgain: () => unknown = () => {}) => {
    // What the window knows is fixed here, before Luna comes and before the main window shows
    // something else.
    const opened = table.opened('a');
    await table.put(luna);
    await showOther();
    // The key schema comes along because the edit may arrive while the tab shows another table.
    const place = { tablePath: NOTES, keySchema: table.tab().schema!.KeySchema };
    const edit = { item: { ...rex, status: 'cancelled' }, unedited: rex, opened, source: 'editor' as const };
    table.manager.editElsewhere(place, edit);
    await showAgain();
  };
  const goTo = (tableKey: string) => {
    table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey });
    return table.settle();
  };

  test.each<{ change: string; make: () => unknown }>([
    {
      change: 'that has moved onto a newer state before',
      // The first fetch puts the waiting change onto the Rex with a remark. That newer state, not
      // the first one, is what Luna has to be compared with.
      make: async () => {
        changeStatus();
        await table.put({ ...rex, remark: 'bites' });
        await table.fetch();
        await table.put(luna);
      },
    },
    {
      change: 'that another one follows in the same row',
      // The row shows Luna when the remark is typed, so a single row has a change meant for Rex
      // and one made with Luna in view.
      make: async () => {
        changeStatus();
        await table.put(luna);
        await table.fetch();
        table.edit('a', { remark: 'deaf' });
      },
    },
    {
      change: 'that was decided on before',
      // The question was about a Rex whose status others had changed. The answer 'mine' arrives
      // when Luna is there and must not be taken as a word about her.
      make: async () => {
        changeStatus();
        await table.put({ ...rex, status: 'arrived' });
        await table.save();
        await table.put(luna);
        vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
        await table.settle();
      },
    },
    {
      change: 'of rows with chosen attributes',
      // The hour is not loaded. The remaining attributes still have to be enough to see that Luna
      // is another item.
      make: async () => {
        await table.fetch({ sql: 'SELECT id, pet, owner, "work", status FROM notes' });
        changeStatus();
        await table.put(luna);
      },
    },
    {
      change: 'of an item that has left the rows',
      make: () => changeElsewhere(() => table.fetch({ params: onlyRex })),
    },
    {
      change: 'of an item whose table is out of view',
      make: () =>
        changeElsewhere(
          () => goTo('local#eu-west-1#copies'),
          () => goTo(NOTES),
        ),
    },
  ])('a change $change does not reach that one', async ({ make }) => {
    table = await openEditedTable([rex]);
    await make();
    await table.save();
    expect(await table.stored()).toEqual({ a: luna });
    // The question has to say that it is about another item, not about a changed value.
    expect(openConflicts()).toMatchObject([{ isOther: true }]);
  });

  // Leaves a history in which Rex was deleted, and a waiting change that was made while the row
  // showed Luna.
  const deleteRexAndChangeLuna = async () => {
    table = await openEditedTable([rex]);
    table.manager.deleteRows(NOTES, [table.row('a')]);
    await table.save();
    await table.put(luna);
    await table.fetch();
    changeStatus();
  };

  test('a change does not go with that one when an undo brings it back', async () => {
    await deleteRexAndChangeLuna();
    await table.remove('a');
    // Rex returns to the key for which a change of Luna still waits. Only the undo may show in the
    // table.
    await undo(entries()[0]!);
    await table.save();
    expect(await table.stored()).toEqual({ a: rex });
  });

  test('a change that was sent to that one does not reach a third', async () => {
    const third = { id: 'a', pet: 'Tom', owner: 'Brown', work: 'x-rays', status: 'planned' };
    table = await openEditedTable([rex]);
    table.edit('a', { remark: 'bites' });
    await table.put(luna);
    await table.save();
    // Luna is gone when the answer comes, so there is no item left that the decision was about.
    await table.remove('a');
    vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
    await table.settle();
    // A third item takes the key after the decision. The change was allowed for Luna and must not
    // be saved here.
    await table.put(third);
    await table.save();
    expect(await table.stored()).toEqual({ a: third });
  });

  test('a decision about a row with some attributes only does not reach that one', async () => {
    table = await openEditedTable([rex]);
    // With just the id in the row, the page has little to recognize the item by. It has to go by
    // what the first save found in the table.
    await table.fetch({ sql: 'SELECT id FROM notes' });
    changeStatus();
    await table.save();
    await table.put(luna);
    // The user was asked about Rex. Luna came between the question and the answer.
    vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
    await table.settle();
    expect(await table.stored()).toEqual({ a: luna });
  });

  test('a change of that one does not go with the first when an undo by force brings this back', async () => {
    await deleteRexAndChangeLuna();
    // The force puts Rex in the place of Luna, for whom the change was typed, so the next save has
    // to ask.
    await undo(entries()[0]!, true);
    await table.save();
    expect(await table.stored()).toEqual({ a: rex });
    expect(openConflicts()).toMatchObject([{ isOther: true }]);
  });

  test('what was typed after the question does not reach that one when theirs is taken', async () => {
    table = await openEditedTable([rex]);
    table.edit('a', { id: 'b' });
    // The editor opens on the row while the new key b still waits to be saved.
    const [unedited, opened] = [table.row('b'), table.opened('b')];
    await table.put(luna);
    await table.save();
    await table.fetch({ params: onlyRex });
    const edit = { item: { ...unedited, status: 'cancelled' }, unedited, opened, source: 'editor' as const };
    // The status joins a row whose key change is already in question, and the earlier notice says
    // nothing about it.
    table.manager.editElsewhere({ tablePath: NOTES }, edit);
    vi.mocked(notifyConflicts).mock.lastCall![1]('theirs');
    await table.save();
    expect(await table.stored()).toEqual({ a: luna });
    // Taking theirs gives up the new key. The status that was typed later is left, and it gets a
    // question of its own instead of going to Luna.
    expect(openConflicts()).toMatchObject([{ isOther: true, names: ['status'] }]);
    vi.mocked(notifyConflicts).mock.lastCall![1]('theirs');
    expect(table.queue.getState().enqueued).toEqual([]);
  });

  test('what was typed anew for that one does not reach the first when this comes back', async () => {
    table = await openEditedTable([rex]);
    changeStatus();
    await table.put(luna);
    await table.save();
    // Luna is shown without her hour, and the user types 'arrived' with her in view.
    await table.fetch({ sql: 'SELECT id, pet, owner, "work", status FROM notes' });
    table.edit('a', { status: 'arrived' });
    // Now Rex comes back to the key. Two saves must leave his status at 'planned'.
    await table.put(rex);
    for (let time = 0; time < 2; time++) await table.save();
    expect(await table.stored()).toEqual({ a: rex });
  });

  test('an item stays the same when an undo changes half of it', async () => {
    table = await openEditedTable([rex]);
    // Three attributes of the same item change at once. To the page, this looks much like another
    // item in its place.
    table.edit('a', { pet: 'Max', owner: 'Jones', work: 'x-rays' });
    await table.save();
    changeStatus();
    // The undo turns most of the visible values back while a status change waits. That change is
    // still about the same item and is saved.
    await undo(entries()[0]!);
    await table.save();
    expect(await table.stored()).toEqual({ a: { ...rex, status: 'cancelled' } });
  });

  test('an undo does not take that one for the item as it was before', async () => {
    table = await openEditedTable([rex]);
    table.edit('a', { remark: 'bites' });
    await table.save();
    await table.put({ ...rex, id: 'b', remark: 'bites' });
    // Luna has no remark, just as Rex had none before the edit. The missing remark alone must not
    // make the undo count as done.
    await table.put(luna);
    await undo(entries()[0]!);
    expect(entries()).toMatchObject([{ undoError: expect.any(String) }]);
  });

  test('an undo does not reach that one, although the user has changed it since', async () => {
    table = await openEditedTable([rex]);
    changeStatus();
    await table.save();
    // Luna gets the very status that the user had saved for Rex, so a condition on the status
    // alone would let the undo through.
    const other = { ...luna, status: table.row('a').status! };
    await table.put(other);
    await table.fetch();
    table.edit('a', { remark: 'bites' });
    await table.save();
    // The older entry is the change of Rex, and is refused. The newer one was made on Luna and can
    // be undone in the next step.
    await undo(entries()[1]!);
    expect(await table.stored()).toEqual({ a: { ...other, remark: 'bites' } });
    expect(entries()[1]).toMatchObject({ undoError: expect.stringContaining('The item changed since') });
    await undo(entries()[0]!);
    expect(await table.stored()).toEqual({ a: other });
  });

  test('that one is not deleted by who has chosen the first', async () => {
    table = await openEditedTable([rex]);
    // Holds the row of Rex, as a selection would, while the rows are read anew.
    const chosen = table.row('a');
    await table.put(luna);
    await table.fetch();
    expect(table.manager.deleteRows(NOTES, [chosen])).toEqual([]);
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('Another item may have this key now'));
    // The same call with the present row is accepted, so it is the outdated row that was refused,
    // not the key.
    expect(table.manager.deleteRows(NOTES, [table.row('a')])).toHaveLength(1);
  });

  test('a change that the other item has already is over', async () => {
    table = await openEditedTable([rex]);
    table.edit('a', { status: 'cancelled' });
    // Luna already has the status that the change wants. Nothing is left to write, so the change
    // ends without a question.
    await table.put({ ...luna, status: 'cancelled' });
    await table.save();
    expect(notifyInfo).toHaveBeenLastCalledWith(expect.stringContaining('in the table already'));
    expect(table.queue.getState().enqueued).toEqual([]);
  });

  test('an editor that was opened before is refused', async () => {
    table = await openEditedTable([rex]);
    const edit = { item: { ...rex, status: 'cancelled' }, unedited: rex, opened: table.opened('a') };
    await table.put(luna);
    await table.fetch();
    expect(table.manager.editElsewhere({ tablePath: NOTES }, { ...edit, source: 'editor' })).toBe('');
    // Text that was left behind in the grid is refused like that of an editor: being late is no
    // way around the check.
    expect(table.manager.editElsewhere({ tablePath: NOTES }, { ...edit, isLate: true, source: 'grid' })).toBe('');
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('another item may have this key now'));
  });
});

describe('an item that has changed much', () => {
  const room = { type: 'double', floor: 1, price: 100, view: 'sea', status: 'free' };

  test('by somebody else keeps a change without a question, also where many items are alike', async () => {
    // Three rooms differ in nothing but their key, so a strong likeness to other rows must not
    // make the page doubt which item it has.
    table = await openEditedTable(['a', 'b', 'c'].map(id => ({ ...room, id })));
    table.edit('a', { status: 'reserved' });
    // Others change the type and the price but not the status, so the user's change has nothing to
    // collide with.
    const theirs = { ...room, id: 'a', type: 'single', price: 80 };
    await table.put(theirs);
    for (let time = 0; time < 2; time++) await table.save();
    expect(notifyConflicts).not.toHaveBeenCalled();
    expect((await table.stored()).a).toEqual({ ...theirs, status: 'reserved' });
  });

  test.each([{ isSaved: false }, { isSaved: true }])(
    'by the user can still be saved from an editor that was opened before: $isSaved',
    async ({ isSaved }) => {
      table = await openEditedTable([{ ...room, id: 'a' }]);
      const [unedited, opened] = [table.row('a'), table.opened('a')];
      // Four of the five attributes change, all by the user. The editor still has the old ones and
      // must not be told that another item is there.
      const changes = { type: 'single', floor: 2, price: 80, view: 'yard' };
      table.edit('a', changes);
      // The same changes are known from the queue in one case, from the history in the other.
      if (isSaved) await table.save();
      const item = { ...unedited, status: 'reserved' };
      table.manager.editElsewhere({ tablePath: NOTES }, { item, unedited, opened, source: 'editor' });
      await table.save();
      expect(await table.stored()).toEqual({ a: { ...changes, id: 'a', status: 'reserved' } });
    },
  );
});

test.each([
  { request: { params: { TableName: 'notes', ProjectionExpression: 'id, title, more.y' } } },
  { request: { sql: 'SELECT id, title, more.y FROM notes' } },
])('an attribute of which only a part is loaded is left as it is: $request', async ({ request }) => {
  const item = { ...note, more: { x: 9, y: 'deep' } };
  table = await openEditedTable([item]);
  await table.fetch(request);
  expect(table.row('a')).toEqual({ id: 'a', title: 'Title', more: { y: 'deep' } });
  // Writing { y: 'Mine' } as the whole map would remove x: 9, which the row does not show.
  expect(table.edit('a', { more: { y: 'Mine' } })).toBe('');
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('Only a part of "more" was asked for'));
  table.edit('a', { title: 'Mine' });
  table.edit('a', { owner: 'me' });
  table.add({ id: 'new', more: { y: 1 } });
  // A new item is known as a whole, so its map can be changed although the rows were asked for in
  // parts.
  table.edit('new', { more: { y: 2 } });
  await table.save();
  expect(await table.stored()).toEqual({
    a: { ...item, title: 'Mine', owner: 'me' },
    new: { id: 'new', more: { y: 2 } },
  });
  // After the save the row still shows the part that was asked for, plus the owner that the user
  // has added.
  expect(table.row('a')).toEqual({ id: 'a', title: 'Mine', owner: 'me', more: { y: 'deep' } });
  expect(table.queue.getState().enqueued).toEqual([]);
});

test.each([
  { row: 'an item', prepare: () => {} },
  { row: 'an edited item', prepare: () => table.edit('a', { body: 'Edited' }) },
  { row: 'an item that is about to be deleted', prepare: () => table.manager.deleteRows(NOTES, table.rows()) },
])('text that was typed into $row is kept, and brings the item back when the user wants it', async ({ prepare }) => {
  table = await openEditedTable([note]);
  prepare();
  // Taken after the preparation, so in the second case the typed title belongs to a row whose body
  // is 'Edited'.
  const unedited = table.row('a');
  const edit = { item: { ...unedited, title: 'Mine' }, unedited, opened: table.opened('a') };
  await table.save();
  await table.remove('a');
  await table.fetch();
  // The text arrives late, when the item has gone from the table and from the rows. It has to be
  // kept as a waiting change, which the save then asks about.
  table.manager.editElsewhere({ tablePath: NOTES }, { ...edit, isLate: true, source: 'grid' });
  await table.save();
  vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
  await table.settle();
  // The answer 'mine' stores the complete item as it was in the editor, not the typed title alone.
  expect(await table.stored()).toEqual({ a: edit.item });
});

test('a deleted item comes back only as a whole', async () => {
  table = await openEditedTable([note, { id: 'b' }]);
  // This edit is made while the row has the whole item; the one of a comes after a fetch of two
  // attributes.
  table.edit('b', { title: 'Mine' });
  await table.fetch({ sql: 'SELECT id, title FROM notes' });
  table.edit('a', { title: 'Mine' });
  for (const id of ['a', 'b']) await table.remove(id);
  await table.fetch();
  await table.save();
  vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
  await table.settle();
  // The decision is for both, but a was known only in part and would come back without its status
  // and body. Only b is stored.
  expect(await table.stored()).toEqual({ b: { id: 'b', title: 'Mine' } });
  const [conflicts, decide] = vi.mocked(notifyConflicts).mock.lastCall!;
  // The change of a goes on waiting, marked as one whose item is lost. All that is left to do is
  // to give it up.
  expect(conflicts).toMatchObject([{ names: ['title'], isLost: true }]);
  decide('theirs');
  expect(table.queue.getState().enqueued).toEqual([]);
});

test.each([
  { sql: 'SELECT * FROM copies', reason: 'These rows come from table copies. Open that table to edit them.' },
  { sql: 'SELECT title FROM notes', reason: 'These rows lack the key attribute "id"; add it to the SELECT to edit.' },
])('rows of "$sql" change nothing in the table of the tab', async ({ sql, reason }) => {
  table = await openEditedTable([note]);
  // The same key exists in the other table with another title, so writing this row to notes would
  // look valid.
  await table.put({ ...note, title: 'Copy' }, 'copies');
  await table.fetch({ sql });
  const row = table.rows()[0]!;
  // Both calls name the table of the tab while the row was read from elsewhere or has no key. They
  // are refused before anything gets into the queue.
  expect(table.manager.enqueue(NOTES, 'PUT', { ...row, title: 'New' }, true, row)).toBe('');
  expect(table.manager.deleteRows(NOTES, [row])).toEqual([]);
  expect(notifyWarning).toHaveBeenCalledTimes(2);
  expect(notifyWarning).toHaveBeenCalledWith(reason);
  await table.save();
  expect(await table.stored()).toEqual({ a: note });
});

test('a changed key never costs what somebody else wrote to the old or the new item', async () => {
  table = await openEditedTable([note, { id: 'taken' }]);
  table.edit('a', { id: 'taken' });
  await table.save();
  expect(table.textOf(vi.mocked(notifyOpen).mock.lastCall![0])).toContain('with the new key already exists');

  // The item that is in the way has the key of the new one, and is another.
  const inTheWay = table
    .rows()
    .slice(1)
    .filter(row => row.id === 'taken');
  // Two rows have the id 'taken', and a deletion by key could mean either. It is refused until the
  // changed key is saved or discarded.
  expect(table.manager.deleteRows(NOTES, inTheWay)).toEqual([]);
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('waits to be saved'));
  await table.save();

  table.manager.discardRow(NOTES, table.row('a'));
  table.edit('a', { id: 'b' });
  // The old item changes after the key was edited, so a move with the values of the row would lose
  // the newer body.
  await table.put({ ...note, body: 'Newer' });
  await table.save();
  expect(table.textOf(vi.mocked(notifyOpen).mock.lastCall![0])).toContain('your change was not saved yet');
  expect(await table.stored()).toEqual({ a: { ...note, body: 'Newer' }, taken: { id: 'taken' } });
  // The first save has shown the newer item. The second one moves it, newer body included, and the
  // item at 'taken' is untouched.
  await table.save();
  expect(await table.stored()).toEqual({ b: { ...note, id: 'b', body: 'Newer' }, taken: { id: 'taken' } });
});

test.each([
  { fault: 'another item has', other: { id: 'b' } },
  { fault: 'one just like it has', other: { ...note, id: 'b' } },
])('an item that is gone does not count as moved when $fault the new key', async ({ other }) => {
  table = await openEditedTable([note, other]);
  table.edit('a', { id: 'b' });
  // Now the table has b and not a, just as it would after a successful move. The second case even
  // has the same values.
  await table.remove('a');
  await table.save();
  expect(table.textOf(vi.mocked(notifyOpen).mock.lastCall![0])).toContain('No item has the old key any more');
  expect(table.queue.getState().enqueued).toHaveLength(1);
  table.manager.discardAll(NOTES);
  // Discarding leaves the item that really exists. The row of a was there for the waiting change
  // only.
  expect(table.rows()).toEqual([other]);
  expect(entries() ?? []).toEqual([]);
});

test('the row of an item that somebody has deleted goes with the last change that waits for it', async () => {
  table = await openEditedTable([note, { ...note, id: 'b' }, { ...note, id: 'c' }]);
  for (const id of ['a', 'b', 'c']) table.edit(id, { title: 'Mine' });
  for (const id of ['a', 'b']) await table.remove(id);
  await table.save();
  // Two of the items are gone, but their rows stay as long as the user's text in them waits.
  expect(table.looks()).toHaveLength(3);
  table.manager.discardRow(NOTES, table.row('a'));
  expect(table.rows().map(({ id }) => id)).toEqual(['b', 'c']);
  // Somebody has brought it back.
  await table.put({ ...note, id: 'b' });
  await table.fetch();
  table.manager.discardAll(NOTES);
  // The change of b was discarded too, but the fetch had found the item again, so its row stays.
  expect(table.rows().map(({ id }) => id)).toEqual(['b', 'c']);

  await table.remove('c');
  // The edit of c was saved and c was deleted by others later. The undo finds no item, and the row
  // goes.
  await undo(entries()[0]!);
  expect(table.rows().map(({ id }) => id)).toEqual(['b']);
});

test('an update of single attributes neither brings back a deleted item nor overwrites a newer value', async () => {
  table = await openEditedTable([note, { ...note, id: 'b' }]);
  await table.fetch({ sql: 'SELECT id, status FROM notes' });
  table.edit('a', { status: 'done' });
  table.edit('b', { status: 'done' });
  // An UpdateItem creates an item that does not exist unless a condition forbids it. The save of a
  // has to be refused, or a fragment with id and status would appear.
  await table.remove('a');
  await table.put({ ...note, id: 'b', status: 'newer' });
  await table.save();
  expect(await table.stored()).toEqual({ b: { ...note, id: 'b', status: 'newer' } });
});

test.each<{ sequence: string; run: () => void | Promise<void>; stored: Record<string, Item> }>([
  {
    sequence: 'add, delete',
    // The two steps cancel each other: the new item has not reached the table, so there is nothing
    // to send.
    run: () => {
      table.add({ id: 'new' });
      table.manager.deleteRows(NOTES, [table.row('new')]);
    },
    stored: { a: note },
  },
  {
    sequence: 'edit, delete',
    // The deletion is given by key alone and takes the place of the waiting edit.
    run: () => {
      table.edit('a', { title: 'New' });
      table.manager.enqueue(NOTES, 'DELETE', { id: 'a' });
    },
    stored: {},
  },
  {
    sequence: 'change the key, edit, delete',
    // The item waits under its new key, but the table still has it at a. The deletion has to go
    // there.
    run: () => {
      table.edit('a', { id: 'b' });
      table.edit('b', { title: 'New' });
      table.manager.deleteRows(NOTES, [table.row('b')]);
    },
    stored: {},
  },
  {
    sequence: 'change the key, delete both rows of the item, discard',
    // A waiting key change shows two rows, the new and the old one. Both stand for one item, so
    // one deletion is queued, and discarding it brings the key change back.
    run: () => {
      table.edit('a', { id: 'b' });
      expect(table.manager.deleteRows(NOTES, table.rows())).toHaveLength(1);
      table.manager.discardRow(NOTES, table.row('a'));
    },
    stored: { b: { ...note, id: 'b' } },
  },
  {
    sequence: 'edit, delete, refetch what somebody else has changed, discard',
    // The discard takes back the deletion but not the edit below it, and that edit now rests on
    // what the fetch has brought.
    run: async () => {
      table.edit('a', { title: 'New' });
      table.manager.deleteRows(NOTES, [table.row('a')]);
      await table.put({ ...note, body: 'Theirs' });
      await table.fetch();
      table.manager.discardRow(NOTES, table.row('a'));
      expect(table.looks()).toEqual([['a', 'changed']]);
    },
    stored: { a: { ...note, title: 'New', body: 'Theirs' } },
  },
  {
    sequence: 'edit, delete, edit the same and more',
    // Editing a row that waits to be deleted withdraws the deletion. Status 'done' comes from the
    // first edit, 'Newer' and the owner from the last.
    run: () => {
      table.edit('a', { title: 'New', status: 'done' });
      table.manager.deleteRows(NOTES, [table.row('a')]);
      expect(table.row('a')).toMatchObject({ title: 'New', status: 'done' });
      table.edit('a', { title: 'Newer', owner: 'me' });
    },
    stored: { a: { ...note, title: 'Newer', status: 'done', owner: 'me' } },
  },
  {
    sequence: 'edit, open an editor, delete, save what was opened',
    // The editor was opened before the deletion, and saving it withdraws that, like an edit in the
    // grid.
    run: () => {
      table.edit('a', { title: 'New' });
      const [unedited, opened] = [table.row('a'), table.opened('a')];
      table.manager.deleteRows(NOTES, [unedited]);
      const change = { item: { ...unedited, title: 'Newer' }, unedited, opened, source: 'editor' as const };
      table.manager.editElsewhere({ tablePath: NOTES }, change);
    },
    stored: { a: { ...note, title: 'Newer' } },
  },
  {
    sequence: 'change the key, delete, add an item with the new one, discard',
    // With the deletion the key b is free again and a new item takes it. Discarding the deletion
    // would bring back the change to b, so the deletion stays.
    run: () => {
      table.edit('a', { id: 'b' });
      table.manager.deleteRows(NOTES, [table.row('a')]);
      table.add({ id: 'b' });
      table.manager.discardRow(NOTES, table.row('a'));
      expect(table.looks()).toEqual([
        ['b', 'new'],
        ['a', 'deleted'],
      ]);
    },
    stored: { b: { id: 'b' } },
  },
  {
    sequence: 'edit, delete, save, undo',
    // The edit and the deletion are one change in the queue. The undo brings back what the table
    // had, without the title that was not saved.
    run: async () => {
      table.edit('a', { title: 'New' });
      table.manager.deleteRows(NOTES, [table.row('a')]);
      expect(table.queue.getState().enqueued).toHaveLength(1);
      await table.save();
      table.manager.undoAll(entries());
      await table.settle();
    },
    stored: { a: note },
  },
  {
    sequence: 'add, save, delete, undo the addition, undo that',
    // The newest entry is the addition in the first round and its undo in the second, which brings
    // the item back although a deletion had been waiting.
    run: async () => {
      table.add({ id: 'new' });
      await table.save();
      table.manager.deleteRows(NOTES, [table.row('new')]);
      for (let undone = 0; undone < 2; undone++) {
        table.manager.undo(entries()[0]!);
        await table.settle();
      }
    },
    stored: { a: note, new: { id: 'new' } },
  },
  {
    sequence: 'delete, refetch, edit',
    // The table still has the item, and the fetch must not make the row lose its mark.
    run: async () => {
      table.manager.deleteRows(NOTES, [table.row('a')]);
      await table.fetch();
      expect(table.looks()).toEqual([['a', 'deleted']]);
      table.edit('a', { title: 'New' });
      expect(table.looks()).toEqual([['a', 'changed']]);
    },
    stored: { a: { ...note, title: 'New' } },
  },
  {
    sequence: 'add, change the key of another, refetch, discard both',
    // The rows of waiting changes survive a fetch and keep their places while they are edited.
    // Both discards lead back to the one stored row.
    run: async () => {
      table.add({ id: 'new' });
      table.edit('a', { id: 'b' });
      await table.fetch();
      table.edit('new', { title: 'Its row stays in its place' });
      expect(table.rows().map(({ id }) => id)).toEqual(['b', 'new', 'a']);
      table.manager.discardRow(NOTES, table.row('new'));
      table.manager.discardRow(NOTES, table.row('b'));
      expect(table.rows()).toEqual([note]);
    },
    stored: { a: note },
  },
  {
    sequence: 'remove an attribute, edit, edit',
    // An attribute set to undefined is removed. The edit after it must not bring the body back.
    run: () => {
      table.edit('a', { title: 'New' });
      table.edit('a', { body: undefined });
      table.edit('a', { status: 'done' });
    },
    stored: { a: { id: 'a', status: 'done', title: 'New' } },
  },
  {
    sequence: 'change the key, add an item with the old one',
    // The key a looks free but is taken in the table until the move is saved, so the new item is
    // refused.
    run: () => {
      table.edit('a', { id: 'b' });
      expect(table.add({ id: 'a', title: 'Other' })).toBe('');
    },
    stored: { b: { ...note, id: 'b' } },
  },
  {
    sequence: 'change the key, change it back',
    // With its first key again the row has no key change left, and only the title is sent.
    run: () => {
      table.edit('a', { id: 'b', title: 'New' });
      table.edit('b', { id: 'a' });
    },
    stored: { a: { ...note, title: 'New' } },
  },
])('after "$sequence" a save leaves what the user saw', async ({ run, stored }) => {
  table = await openEditedTable([note]);
  await run();
  await table.save();
  expect(await table.stored()).toEqual(stored);
  // The grid agrees with the table.
  expect(Object.fromEntries(table.rows().map(row => [row.id, row]))).toEqual(stored);
  // One save has to be enough in each sequence: nothing stays behind in the queue.
  expect(table.queue.getState().enqueued).toEqual([]);
});

test('what somebody else wrote since the rows were loaded survives an edit', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine' });
  await table.put({ ...note, owner: 'them' });
  // The row is loaded anew: the next edit knows of the new attribute.
  await table.fetch();
  // The first edit was made before the fetch, the second after it. Together they must leave the
  // owner alone, which came in between.
  table.edit('a', { status: 'done' });
  await table.save();
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Mine', status: 'done', owner: 'them' } });

  // Others add an attribute that the rows have not loaded, and the save of the title brings it
  // into the row.
  await table.put({ ...note, title: 'Mine', status: 'done', owner: 'them', added: [1] });
  table.edit('a', { title: 'Mine again' });
  await table.save();
  expect(await table.stored()).toMatchObject({ a: { title: 'Mine again', added: [1] } });
  expect(table.row('a')).toHaveProperty('added', [1]);

  // The same attribute was changed on both sides.
  table.edit('a', { title: 'Mine at last' });
  await table.put({ ...note, title: 'Theirs' });
  await table.fetch();
  // The row has a title that contradicts the table. Another edit is refused, though it touches the
  // status, until that is settled.
  expect(table.edit('a', { status: 'open' })).toBe('');
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('The table holds something else for "title"'));
  await table.save();
  // All of the item is as others left it, so the refused edit has not been queued either.
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Theirs' } });
});

test.each<{ attribute: string; request?: Parameters<typeof table.fetch>[0]; change: Item; theirs: Item }>([
  { attribute: 'both have changed', change: { title: 'Mine' }, theirs: { ...note, title: 'Theirs' } },
  { attribute: 'both have added', change: { owner: 'me' }, theirs: { ...note, owner: 'them' } },
  {
    attribute: 'the user has never seen',
    request: { sql: 'SELECT id, status FROM notes' },
    change: { title: 'Mine' },
    theirs: note,
  },
  {
    attribute: 'is too long to be compared beside others',
    change: { body: 'Mine' },
    theirs: { ...note, body: 'Theirs'.repeat(40_000) },
  },
])('an attribute that $attribute needs the word of the user', async ({ request, change, theirs }) => {
  // In the last case both bodies are 240,000 characters long: 6 times 40,000 and 4 times 60,000.
  // Their length does not give the difference away.
  const other = { ...note, body: theirs.body!.toString().length > 1000 ? 'Body'.repeat(60_000) : 'Body' };
  table = await openEditedTable([other]);
  await table.fetch(request);
  for (const winner of ['theirs', 'mine'] as const) {
    // The status is changed along with the attribute in question, and it is in conflict with
    // nobody.
    table.edit('a', { ...change, status: winner });
    await table.put(theirs);
    await table.save();
    // One attribute in conflict holds back the whole change: the status must not be stored ahead
    // of the answer.
    expect(await table.stored()).toEqual({ a: theirs });
    const [conflicts, decide] = vi.mocked(notifyConflicts).mock.lastCall!;
    expect(conflicts).toMatchObject([{ names: Object.keys(change), stored: theirs }]);
    decide(winner);
    await table.save();
    // Taking theirs gives up the attribute in question only. The status of the user is saved after
    // either answer.
    expect(await table.stored()).toEqual({ a: { ...theirs, status: winner, ...(winner === 'mine' && change) } });
    await table.put(other);
    await table.fetch(request);
  }
  expect(notifyConflicts).toHaveBeenCalledTimes(2);
  expect(notifyLostAttributes).not.toHaveBeenCalled();
});

test.each([
  { winner: 'mine', change: { title: 'Mine' }, left: [{ ...note, title: 'Mine' }] },
  { winner: 'mine', change: { id: 'b' }, left: [{ ...note, id: 'b' }] },
  { winner: 'theirs', change: { title: 'Mine' }, left: [] },
  { winner: 'theirs', change: { id: 'b' }, left: [] },
] as const)(
  'a change of an item that is deleted meanwhile waits until the user says: $winner',
  async ({ winner, change, left }) => {
    table = await openEditedTable([note]);
    table.edit('a', change);
    await table.remove('a');
    await table.save();
    // The change waits instead of being dropped or bringing the item back on its own.
    expect(table.queue.getState().enqueued).toHaveLength(1);
    vi.mocked(notifyConflicts).mock.lastCall![1](winner);
    await table.settle();
    // 'mine' restores the item with the change, under the new key where that was changed. 'theirs'
    // accepts the deletion, and the row goes.
    expect(Object.values(await table.stored())).toEqual(left);
    expect(table.rows()).toEqual(left);
    expect(table.queue.getState().enqueued).toEqual([]);
  },
);

test('a changed key takes along what somebody else has written since, and only the key differs', async () => {
  const theirs = { ...note, title: 'Theirs', owner: 'them' };
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  await table.put(theirs);
  await table.save();
  // The first save moves nothing, because the item is no longer the one that the user saw.
  expect(await table.stored()).toEqual({ a: theirs });
  const [{ openOf, details }] = vi.mocked(notifyOpen).mock.lastCall!;
  // The notice compares the newer item with what would be stored now. Title and owner are taken
  // along, so the key is the one difference.
  expect(details!.of(openOf(table.queue.getState())).conflicts).toMatchObject([
    { details: { conflicts: [{ diff: [{ type: 'changed', path: '$.id', serverValue: 'a', attemptedValue: 'b' }] }] } },
  ]);
  await table.save();
  expect(await table.stored()).toEqual({ b: { ...theirs, id: 'b' } });
});

test('a changed key costs nothing that somebody adds at the very moment of the save', async () => {
  table = await openEditedTable([note, { id: 'other', owner: 'me' }]);
  table.edit('a', { id: 'b' });
  // Holds the transaction back, so that the put below falls between the last look at the item and
  // the write.
  table.script('TransactWriteItems', { times: 1, delayMs: 300 });
  table.manager.executeAll(NOTES);
  // Waits until the transaction has been sent; an earlier put would be noticed before it.
  await expect.poll(() => table.calls.at(-1)?.operation).toBe('TransactWriteItems');
  await table.put({ ...note, owner: 'them' });
  await table.settle();
  // The move was refused as a whole. If the old item had been deleted, the owner would be gone.
  expect(await table.stored()).toMatchObject({ a: { ...note, owner: 'them' } });
  await table.save();
  expect(await table.stored()).toEqual({ b: { ...note, id: 'b', owner: 'them' }, other: { id: 'other', owner: 'me' } });
});

test('an edit of more attributes than a condition compares tells whose values it has replaced', async () => {
  table = await openEditedTable([{ id: 'a', ...manyAttributes }]);
  const mine = Object.fromEntries(Object.keys(manyAttributes).map(name => [name, 'mine']));
  table.edit('a', mine);
  // Others change the attribute a180, which is beyond what the condition compares, so the save
  // succeeds over their value.
  await table.put({ id: 'a', ...manyAttributes, a180: 'theirs' });
  await table.save();
  expect(await table.stored()).toEqual({ a: { id: 'a', ...mine } });
  expect(notifyLostAttributes).toHaveBeenCalledExactlyOnceWith(
    { names: ['a180'], isUndo: false, items: expect.any(String) },
    expect.any(Function),
  );
  // Takes the whole edit back, not just a180: the other 199 attributes have their first values
  // again.
  vi.mocked(notifyLostAttributes).mock.lastCall![1]();
  await table.settle();
  expect(await table.stored()).toEqual({ a: { id: 'a', ...manyAttributes, a180: 'theirs' } });
});

test('an item with a binary key is added like any other', async () => {
  table = await openEditedTable();
  // The text of a new item for a table with a binary key, which the editor hands over as the item
  // that it started from.
  const empty = newItemText({
    KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
    AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'B' }],
  });
  table.manager.enqueue(NOTES, 'PUT', { id: { $binary: 'AAEC' } }, true, JSON.parse(empty), 'editor');
  // Although an earlier item was given, the change must count as an insertion: the key was typed
  // anew.
  expect(table.manager.getEnqueuedByTable(NOTES)).toMatchObject([{ operationType: 'PUT', isInsert: true }]);
});

test('values that many changed keys have cost are told and brought back together', async () => {
  // More attributes than a condition can compare.
  const notes = ['a', 'b', 'c'].map(id => ({ ...manyAttributes, id }));
  const [a, b, c] = notes;
  table = await openEditedTable(notes);
  for (const { id } of notes) table.edit(id, { id: `new ${id}` });
  // Two of the three items get an owner that no condition notices, so moving them loses it at
  // first.
  for (const other of [b, c]) await table.put({ ...other!, owner: 'them' });
  await table.save();
  // One notice for the whole save, although two items have lost the same attribute.
  expect(notifyLostAttributes).toHaveBeenCalledExactlyOnceWith(
    { names: ['owner'], isUndo: false, items: expect.any(String) },
    expect.any(Function),
  );
  vi.mocked(notifyLostAttributes).mock.lastCall![1]();
  await table.settle();
  // Only the two moves that cost something are taken back; a keeps its new key.
  expect(await table.stored()).toEqual({
    'new a': { ...a, id: 'new a' },
    b: { ...b, owner: 'them' },
    c: { ...c, owner: 'them' },
  });
});

test('a changed key is taken back as a whole, from either of its entries, or not at all', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  await table.save();
  // The item changes at its new key, so putting the old one back unasked would lose the attribute
  // 'later'.
  await table.put({ ...note, id: 'b', later: 1 });
  // A changed key has two entries, one for the deletion and one for the new item. Either of them
  // has to refuse for both.
  for (const entry of entries()) {
    table.manager.undo(entry);
    await table.settle();
    expect(await table.stored()).toEqual({ b: { ...note, id: 'b', later: 1 } });
    expect(vi.mocked(notifyError).mock.lastCall?.[0]).toContain('Item id="b" changed since');
  }
  // It stands at the place where the changed item is.
  expect(entries().filter(({ undoError }) => undoError)).toMatchObject([{ key: { id: 'b' } }]);
  // The first step forces the undo. It records two entries above the old ones, so the second step,
  // with index 1, undoes the undo and brings 'later' back.
  for (const [half, stored] of [
    [0, { a: note }],
    [1, { b: { ...note, id: 'b', later: 1 } }],
  ] as const) {
    table.manager.undo(entries()[half]!, true);
    await table.settle();
    expect(await table.stored()).toEqual(stored);
  }
  expect(vi.mocked(notifyLostAttributes).mock.calls[0]?.[0]).toMatchObject({ items: 'id="b" in notes' });
  // Of all the entries two are left to undo, the two halves of the latest move.
  expect(entries().filter(isUndoable)).toHaveLength(2);
});

test('a key that was taken back in the place of another item comes and goes together with that item', async () => {
  table = await openEditedTable([note]);
  const theirs = { id: 'a', title: 'Theirs', mark: 'Y' };
  table.edit('a', { id: 'b' });
  await table.save();
  // Another item takes the key that the first one has left, so an undo has to replace it.
  await table.put(theirs);
  const latest = (half: number) => entries()[half]!;
  await undo(latest(0));
  expect(vi.mocked(notifyError).mock.lastCall?.[0]).toContain('Another item had the former key');
  await undo(latest(0), true);
  // The forced undo names what it has overwritten.
  expect(lostNames()).toEqual([['title', 'mark']]);
  // From either half, undoing the undo restores both items and undoing again removes theirs, so
  // neither is lost on the way.
  for (const half of [0, 1]) {
    expect(await table.stored()).toEqual({ a: note });
    await undo(latest(half));
    expect(await table.stored()).toEqual({ a: theirs, b: { ...note, id: 'b' } });
    expect(Object.fromEntries(table.rows().map(row => [row.id, row]))).toEqual(await table.stored());
    await undo(latest(half));
  }
  table.edit('a', { id: 'c' });
  await table.save();
  // Index 2 is a half of the undo, now below the two entries of the move to c. Its item has moved
  // on, so nothing is done.
  await undo(latest(2));
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('were changed again since'));
  expect(await table.stored()).toEqual({ c: { ...note, id: 'c' } });
});

test.each<{ change: string; id: string; make: () => unknown; stored: Item[] }>([
  { change: 'an edit', id: 'a', make: () => table.edit('a', { title: 'New' }), stored: [{ ...note, id: 'c' }] },
  { change: 'an addition', id: 'new', make: () => table.add({ id: 'new' }), stored: [note] },
  { change: 'another key', id: 'b', make: () => table.edit('a', { id: 'b' }), stored: [note] },
])('the undo of $change finds the item at the key that it got since', async ({ id, make, stored }) => {
  // The undo has to find the item by itself, and asking for force must not lead to another result.
  for (const force of [false, true]) {
    table = await openEditedTable([note]);
    make();
    await table.save();
    const [entry] = entries();
    // The item leaves the key that the entry was recorded for. Looking there would find nothing.
    table.edit(id, { id: 'c' });
    await table.save();
    await undo(entry!, force);
    expect(Object.values(await table.stored())).toEqual(stored);
    expect(table.rows()).toEqual(stored);
    // After the test just the table in the variable is closed, so the first of the two has to be
    // closed here.
    if (!force) await table.close();
  }
});

test.each([
  { next: 'c', text: 'to undo that one, too' },
  { next: 'a', text: 'so its key stays' },
])('the undo of a changed key says what becomes of the key that came after it: $next', async ({ next, text }) => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  await table.save();
  const [move] = entries();
  // In one case the item goes on to c; in the other it returns to a, where the undo would put it.
  table.edit('b', { id: next });
  await table.save();
  await undo(move!);
  expect(notifyInfo).toHaveBeenLastCalledWith(expect.stringContaining(text));
  expect(await table.stored()).toEqual({ a: note });
  // Where the key stays, nothing was done.
  const undone = entries().filter(({ undoneBy }) => undoneBy);
  // Two changed keys with two entries each make four that are undone together. When the item is at
  // a again, nothing is written and no entry is marked.
  expect(undone).toHaveLength(next === 'a' ? 0 : 4);
  const isToldAsDone = vi.mocked(notifySuccess).mock.calls.some(([text]) => text === 'Change reverted.');
  expect(isToldAsDone).toBe(next !== 'a');
});

test.each([
  { next: 'a', isDeleted: false },
  { next: 'c', isDeleted: false },
  { next: 'c', isDeleted: true },
])('a changed key waits for the undo of a later one that has changed more: $next, $isDeleted', async change => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  await table.save();
  // The later change has a new title besides the key. Undoing the older one along with it would
  // take the title back unasked.
  table.edit('b', { id: change.next, title: 'New' });
  await table.save();
  if (change.isDeleted) table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  const stored = await table.stored();
  for (const force of [false, true]) {
    // The oldest entry is refused also with force, since the advice is to undo the later change
    // first.
    await undo(entries().at(-1)!, force);
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('Undo that first'));
  }
  expect(await table.stored()).toEqual(stored);
  expect(entries().every(isUndoable)).toBe(true);
  // Going from the newest change to the oldest has to lead back to the start, the deletion
  // included.
  while (latestChange(entries()).length > 0) await undo(latestChange(entries())[0]!);
  expect(await table.stored()).toEqual({ a: note });
});

test('what stood in the way of an undo is forgotten once the item is back', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine' });
  await table.save();
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  // Only the ids are kept, because the tests below ask what has become of the entries.
  const [deletion, edit] = entries().map(({ id }) => id) as [string, string];
  await undo(entryOf(edit));
  expect(entryOf(edit).undoError).toContain('was deleted since');
  await undo(entryOf(deletion));
  // The refusal said that the item was deleted. With the item back that is no longer true, and the
  // edit can be undone.
  expect(entryOf(edit).undoError).toBeUndefined();
  await undo(entryOf(edit));
  expect(await table.stored()).toEqual({ a: note });
});

test.each([
  { undone: 'was refused, which has shown the item', isGone: false },
  { undone: 'has brought the item back', isGone: true },
])('a waiting change is saved at once after an undo that $undone', async ({ isGone }) => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine' });
  await table.save();
  // In one case the item is missing, in the other the status is that of somebody else. The change
  // of the body waits in both.
  if (isGone) await table.remove('a');
  else await table.put({ ...note, title: 'Mine', status: 'theirs' });
  table.edit('a', { body: 'Waits' });
  const latest = () => entries()[0]!;
  await undo(latest());
  // A refused undo of a missing item brings it back when it is forced.
  if (isGone) await undo(latest(), true);
  const shown = table.row('a');
  await table.save();
  // The undo has already shown the present item in the row, so the first save succeeds and needs
  // no second one.
  expect(await table.stored()).toEqual({ a: shown });
  expect(notifyWarning).not.toHaveBeenCalled();
});

test('a refusal to undo is forgotten once its item has changed again', async () => {
  table = await openEditedTable([note]);
  const refusals = () => entries().filter(({ undoError }) => undoError).length;
  for (const title of ['Mine', 'Newer']) {
    table.edit('a', { title });
    await table.save();
  }
  const [newer, older] = entries();
  // The title is 'Newer' by now, so taking back the change to 'Mine' is refused.
  await undo(older!);
  expect(refusals()).toBe(1);
  // With the newer change undone the title is 'Mine' again. The obstacle has gone, and the old
  // refusal with it.
  await undo(newer!);
  expect(refusals()).toBe(0);

  table.edit('a', { id: 'b' });
  await table.save();
  const [move] = entries();
  // A new item takes the old key and blocks the undo of the move. Deleting it clears the refusal.
  table.add({ id: 'a' });
  await table.save();
  await undo(move!);
  expect(refusals()).toBe(1);
  table.manager.deleteRows(NOTES, [table.row('a')]);
  await table.save();
  expect(refusals()).toBe(0);
});

test('a deleted item comes back without the undone change, and with all others', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine' });
  await table.save();
  table.edit('a', { status: 'done' });
  // Others add an owner while the status waits. The first save finds that out, the second one
  // writes.
  await table.put({ ...note, title: 'Mine', owner: 'them' });
  await table.save();
  await table.save();
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  // The oldest entry is the change of the title, which is the one to be undone after the deletion.
  const edit = () => entries().at(-1)!;
  await undo(edit());
  await undo(edit(), true);
  // The title is as before the edit. The status of the user and the owner of the others were in
  // the deleted item and come back.
  expect(await table.stored()).toEqual({ a: { ...note, status: 'done', owner: 'them' } });
});

test('an item that others have deleted comes back under its last key, whose change still counts', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine' });
  await table.save();
  const [edit] = entries();
  table.edit('a', { id: 'b' });
  await table.save();
  // Others delete the item at b, so the history of the page has no entry for that.
  await table.remove('b');
  const latest = () => entries().find(({ id }) => id === edit!.id)!;
  await undo(latest());
  await undo(latest(), true);
  // The item returns where it was last, without the title. Going back to a would undo the change
  // of the key as well.
  expect(await table.stored()).toEqual({ b: { ...note, id: 'b' } });
  const undone = entries().filter(({ undoneBy }) => undoneBy);
  expect(undone).toEqual([latest()]);
});

test('an item window that changed nothing leaves nothing to wait for', async () => {
  table = await openEditedTable([note]);
  const opened = table.opened('a');
  // The tab shows another table, so the edits of the window cannot be seen in any row.
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: 'local#eu-west-1#others' });
  const place = { tablePath: NOTES, keySchema: [{ AttributeName: 'id', KeyType: 'HASH' as const }] };
  let unedited = note;
  // The window first saves a new title and then the old one. The second save empties the queue, so
  // it must not say that something waits.
  for (const title of ['Mine', note.title]) {
    vi.clearAllMocks();
    const item = { ...note, title };
    table.manager.editElsewhere(place, { item, unedited, opened, source: 'editor' });
    unedited = item;
    const texts = vi.mocked(notifyInfo).mock.calls.map(([text]) => text);
    expect(texts.some(text => text.includes('waits to be saved'))).toBe(title === 'Mine');
  }
});

test('a conflict is over when the user has typed what the table holds', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine', body: 'Mine too' });
  await table.put({ ...note, title: 'Theirs' });
  await table.save();
  const [conflicts] = vi.mocked(notifyConflicts).mock.lastCall!;
  expect(waitingConflicts(conflicts, table.queue.getState())).toHaveLength(1);
  // Typing the value of the others ends the conflict without an answer to the question.
  table.edit('a', { title: 'Theirs' });
  expect(waitingConflicts(conflicts, table.queue.getState())).toEqual([]);
  await table.save();
  // The body was held back by the title and is saved now.
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Theirs', body: 'Mine too' } });
});

test('a deleted item that came back under its former key does not come back a second time', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'New' });
  await table.save();
  table.edit('a', { id: 'b' });
  await table.save();
  table.edit('b', { id: 'c' });
  await table.save();
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  // Newest first: the deletion, two entries of the move from b to c, then the first entry of the
  // move from a to b.
  const [deletion, , , move] = entries();
  await undo(move!);
  // The force brings the deleted item back at a, before the first move. The title is from an
  // earlier change and stays.
  await undo(entries().find(({ id }) => id === move!.id)!, true);
  expect(await table.stored()).toEqual({ a: { ...note, title: 'New' } });
  // The deletion counts as undone as well. Otherwise its undo would put a second item at c.
  expect(entries().find(({ id }) => id === deletion!.id)).toMatchObject({ undoneBy: expect.any(String) });
  await undo(entries().at(-1)!);
  expect(await table.stored()).toEqual({ a: note });
});

test('neither does one that came back in the place of another item', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  await table.save();
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  await table.put({ id: 'a', title: 'Theirs' });
  const [deletion, { id: moveId }] = entries() as [ItemHistoryEntry, ItemHistoryEntry];
  const move = () => entries().find(({ id }) => id === moveId)!;
  await undo(move());
  // The first refusal speaks of the deletion, because the item at b is what the undo was looking
  // for.
  expect(move().undoError).toContain('was deleted since');
  // The force covers what was announced, and that was the deletion. The foreign item at a is news,
  // so there is a second refusal.
  await undo(move(), true);
  expect(move().undoError).toContain('An item with this key was there again');
  expect(await table.stored()).toEqual({ a: { id: 'a', title: 'Theirs' } });
  // Only now has the user been told of the other item, and its title is reported as lost.
  await undo(move(), true);
  expect(lostNames()).toEqual([['title']]);
  // The item is back already, so undoing its deletion adds none at b.
  await undo(entries().find(({ id }) => id === deletion.id)!);
  expect(await table.stored()).toEqual({ a: note });
});

test.each([
  { what: 'is there', remove: async () => {} },
  {
    what: 'was deleted by the user',
    remove: async () => {
      table.manager.deleteRows(NOTES, [table.row('b')]);
      await table.save();
    },
  },
  { what: 'was deleted by somebody else', remove: () => table.remove('b') },
])('an undo by force of a changed key keeps all later changes of an item that $what', async ({ remove }) => {
  table = await openEditedTable([note]);
  // Saves one change and returns the id of its newest entry, by which the test finds it later.
  const save = async (id: string, changes: Item) => {
    table.edit(id, changes);
    await table.save();
    return entries()[0]!.id;
  };
  const edit = await save('a', { title: 'Undone since' });
  const move = await save('a', { id: 'b' });
  // The title is taken back before the key is, so the later undo must not revive it from the
  // values that the move had stored.
  await undo(entryOf(edit));
  await save('b', { status: 'done' });
  await remove();
  await undo(entryOf(move));
  await undo(entryOf(move), true);
  // The old key is back with the status that was set at the new one, whether the item was still
  // there or had to be restored.
  expect(await table.stored()).toEqual({ a: { ...note, status: 'done' } });
  expect(lostNames()).toEqual([]);
});

test('a changed key is not called undone when its item has come back to the new one', async () => {
  table = await openEditedTable([note, { id: 'other' }]);
  // Tries without force first, since a refusal has to announce what the force will do. The id
  // returned is that of the undo itself.
  const undoByForce = async (id: string) => {
    await undo(entryOf(id));
    if (!entryOf(id).undoneBy) await undo(entryOf(id), true);
    return entries()[0]!.id;
  };
  const move = async (from: string, to: string) => {
    table.edit(from, { id: to });
    await table.save();
    return entries()[0]!.id;
  };
  // The second item takes the key that the first one has left, so taking back the first move meets
  // it there.
  const moves = [await move('a', 'b'), await move('other', 'a')] as const;
  const undone = await undoByForce(moves[0]);
  await undoByForce(await undoByForce(moves[1]));
  await undoByForce(undone);
  // Both undos were undone themselves, so the items stand where the two moves had put them.
  expect(await table.stored()).toEqual({ a: { id: 'a' }, b: { ...note, id: 'b' } });
  expect(moves.every(id => broughtBackIds(entries()).has(id))).toBe(true);
  // Its item would stand there twice.
  const deletion = entries().find(
    ({ undoOf, operationType, key }) => undoOf && operationType === 'DELETE' && key.id === 'other',
  );
  expect(deletion).not.toHaveProperty('undoneBy');
  // The second item is stored at a. Undoing its deletion at 'other' would make a second one of it.
  await undo(deletion!);
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('is back already'));
});

test('a deleted item comes back alone when another one has its last key', async () => {
  const other = { id: 'other', title: 'Other' };
  table = await openEditedTable([note, other]);
  table.edit('a', { id: 'b' });
  await table.save();
  table.manager.deleteRows(NOTES, [table.row('b')]);
  await table.save();
  // Another item gets the key under which the first one was deleted.
  table.edit('other', { id: 'b' });
  await table.save();
  // The three oldest entries: the deletion and the two halves of the move before it.
  const [deletion, , move] = entries().slice(-3) as [ItemHistoryEntry, ItemHistoryEntry, ItemHistoryEntry];
  await undo(entryOf(move.id));
  await undo(entryOf(move.id), true);
  expect(lostNames()).toEqual([]);
  // The first item returns to a, and the one at b is left alone, as it has nothing to do with the
  // move.
  expect(await table.stored()).toEqual({ a: note, b: { ...other, id: 'b' } });
  expect(entryOf(deletion.id)).toMatchObject({ undoneBy: expect.any(String) });
});

test('an undo by force neither doubles an item that has come back nor changes one that has its key by now', async () => {
  const other = { id: 'other', title: 'Other' };
  const remove = async (id: string) => {
    table.manager.deleteRows(NOTES, [table.row(id)]);
    await table.save();
    return entries().slice(0, 2) as [ItemHistoryEntry, ItemHistoryEntry];
  };
  table = await openEditedTable([note, other]);
  table.edit('a', { id: 'b' });
  await table.save();
  const [deletion, move] = await remove('b');
  // Refused, because the item is deleted. The next undo brings it back at b, so the force now
  // meets an item that is there.
  await undo(move);
  await undo(deletion);
  await undo(entryOf(move.id), true);
  // The item has moved from b to a, and no second one remains at b.
  expect(await table.stored()).toEqual({ a: note, other });

  table.edit('a', { title: 'New' });
  await table.save();
  const [, edit] = await remove('a');
  // Now the other item takes the key a, where the deleted one had its last edit.
  table.edit('other', { id: 'a' });
  await table.save();
  await undo(edit);
  await undo(entryOf(edit.id), true);
  // The edit belonged to the deleted item, so even the force leaves the present owner of the key
  // as it is.
  expect(await table.stored()).toEqual({ a: { ...other, id: 'a' } });
});

test('the undo of a changed key takes those back that the item got since', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  await table.save();
  table.edit('b', { id: 'c' });
  await table.save();
  // The oldest entry is a half of the move from a to b. Its undo skips b and takes the move to c
  // back, too.
  await undo(entries().at(-1)!);
  expect(await table.stored()).toEqual({ a: note });
  // Both moves were undone in one step, which is recorded as one change with two halves.
  expect(entries().filter(isUndoable)).toMatchObject([{ source: 'undo' }, { source: 'undo' }]);
  await undo(entries()[0]!);
  // Undoing that step leads straight to c, where the item was.
  expect(await table.stored()).toEqual({ c: { ...note, id: 'c' } });
});

test.each([
  { other: 'another item', title: 'Theirs', isMovedGone: true },
  { other: 'a copy', title: note.title, isMovedGone: false },
])('an undone key is not taken for done when somebody else has put $other there', async ({ title, isMovedGone }) => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  await table.save();
  // In each case one half of the undo seems to be done: b has gone, or a has its old values.
  // Neither makes the whole undo done.
  if (isMovedGone) await table.remove('b');
  await table.put({ ...note, title });
  await table.fetch();
  const rows = table.rows();
  table.manager.undoAll(entries());
  await table.settle();
  expect(vi.mocked(notifyError).mock.lastCall?.[0]).toContain('Another item had the former key');
  expect(table.rows()).toEqual(rows);
});

test.each<{ change: string; make: () => unknown; rows: Item[]; isAsked?: boolean }>([
  { change: 'an edit', make: () => table.edit('b', { body: 'New' }), rows: [{ ...note, body: 'New' }] },
  {
    change: 'an edit of what is taken back too',
    make: () => table.edit('b', { title: 'New', body: 'New' }),
    rows: [{ ...note, title: 'New', body: 'New' }],
    isAsked: true,
  },
  {
    change: 'another key',
    make: () => table.edit('b', { id: 'c', body: 'New' }),
    rows: [{ ...note, id: 'c', body: 'New' }],
  },
  { change: 'the former key', make: () => table.edit('b', { id: 'a', body: 'New' }), rows: [{ ...note, body: 'New' }] },
  { change: 'a deletion', make: () => table.manager.deleteRows(NOTES, [table.row('b')]), rows: [] },
])('$change that waits goes along when the key of its item is taken back', async ({ make, rows, isAsked }) => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b', title: 'Saved' });
  await table.save();
  // The change waits at b while the undo moves the item back to a, so it has to follow its item
  // there.
  make();
  table.manager.undoAll(entries());
  await table.settle();
  expect(notifyWarning).not.toHaveBeenCalled();
  // A waiting key change or deletion shows a row that is marked as deleted, which is not part of
  // what the user expects to keep.
  expect(table.rows().filter((_, index) => table.looks()[index]![1] !== 'deleted')).toEqual(rows);
  await table.save();
  // Only the title needs an answer: the undo sets it from 'Saved' back to 'Title' while 'New'
  // waits for it.
  if (isAsked) vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
  await table.settle();
  expect(notifyConflicts).toHaveBeenCalledTimes(isAsked ? 1 : 0);
  expect(Object.values(await table.stored())).toEqual(rows);
  expect(table.queue.getState().enqueued).toEqual([]);
});

test('a change that is saved while the key of its item is taken back finds the item, and does not double it', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  await table.save();
  table.edit('b', { title: 'New' });
  // Not awaited, so the undo and the save of the title run at the same time on the same item.
  table.manager.undoAll(entries());
  table.script('UpdateItem', { times: 1, delayMs: 300 });
  await table.save();
  expect(notifyConflicts).not.toHaveBeenCalled();
  await table.save();
  // The title has followed the item to a, and nothing is left at b that an update could have
  // created there.
  expect(await table.stored()).toEqual({ a: { ...note, title: 'New' } });
});

test.each([
  { edited: 'an item that got other keys since', isMoved: true },
  { edited: 'a copy that has its former key', isMoved: false },
])('an edit that began elsewhere finds $edited', async ({ isMoved }) => {
  table = await openEditedTable([note]);
  for (const [from, id] of [
    ['a', 'b'],
    ['b', 'c'],
  ] as const) {
    table.edit(from, { id });
    await table.save();
  }
  // Clearing the list of changes must not make the page forget where the item went.
  table.history.dispatch({ type: 'CLEAR', tablePath: NOTES });
  // Somebody puts a copy at the key that the item had at first. Its values are no help in telling
  // the two apart.
  await table.put(note);
  await table.fetch();
  // The time of opening decides: before the two moves the key a meant the item that is now at c,
  // and after them it means the copy.
  const opened = { at: isMoved ? 0 : Date.now() + 1, isWhole: true };
  const change = { item: { ...note, title: 'New' }, unedited: note, opened, source: 'editor' } as const;
  table.manager.editElsewhere({ tablePath: NOTES }, change);
  await table.save();
  expect(await table.stored()).toMatchObject(
    isMoved ? { a: note, c: { title: 'New' } } : { a: { title: 'New' }, c: { title: 'Title' } },
  );
});

test.each(['a', 'b'])(
  'an edit of an item that was deleted at the key %s goes into no other that has it since',
  async id => {
    const other = { ...note, id: 'other' };
    table = await openEditedTable([note, other]);
    // Opened before the item was moved or deleted, so the editor knows it by the key a in both
    // cases.
    const opened = table.opened('a');
    if (id !== 'a') table.edit('a', { id });
    await table.save();
    table.manager.deleteRows(NOTES, [table.row(id)]);
    await table.save();
    // Another item with the same title takes the key of the deleted one.
    table.edit('other', { id });
    await table.save();
    const change = { item: { ...note, title: 'New' }, unedited: note, opened, source: 'editor' } as const;
    // Finding the right key is not enough here, because the item that the editor was opened for
    // exists no longer.
    expect(table.manager.editElsewhere({ tablePath: NOTES }, change)).toBe('');
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('another one has its key now'));
    await table.save();
    expect(await table.stored()).toEqual({ [id]: { ...other, id } });
  },
);

test('an edit of an item that was new then finds it also after the page was loaded anew', async () => {
  table = await openEditedTable([note]);
  const entry = { tablePath: NOTES, source: 'editor', operationType: 'PUT', key: { id: 'a' }, after: note } as const;
  table.history.dispatch({ type: 'RECORD', entries: [{ ...entry, id: 'addition' }] });
  // The editor was opened when the item was not saved yet. The id of its addition links it to the
  // entry in the history.
  const opened = { at: 0, isWhole: false, addition: { id: 'addition' } };
  const change = { item: { ...note, title: 'New' }, unedited: note, opened, source: 'editor' } as const;
  table.manager.editElsewhere({ tablePath: NOTES }, change);
  await table.save();
  expect(await table.stored()).toEqual({ a: { ...note, title: 'New' } });
});

test.each<{ event: string; happen: () => unknown; stored: Record<string, Item> }>([
  {
    event: 'its key and the new item were discarded',
    // With both rows gone, the text typed at b goes to a, and that of the new item makes it wait
    // to be added once more.
    happen: () => table.manager.discardAll(NOTES),
    stored: { a: { ...note, title: 'New' }, added: { id: 'added', title: 'New' } },
  },
  {
    event: 'both were saved',
    happen: () => table.save(),
    stored: { b: { ...note, id: 'b', title: 'New' }, added: { id: 'added', title: 'New' } },
  },
  {
    event: 'both got other keys',
    // The keys that were seen while typing no longer exist in the rows, so the edits have to
    // follow each row to its new key.
    happen: () => {
      table.edit('b', { id: 'c' });
      table.edit('added', { id: 'other' });
    },
    stored: { c: { ...note, id: 'c', title: 'New' }, other: { id: 'other', title: 'New' } },
  },
])('what was typed into rows that wait finds them when $event', async ({ happen, stored }) => {
  table = await openEditedTable([note]);
  table.edit('a', { id: 'b' });
  table.add({ id: 'added' });
  // The text is taken up now and handed in later, so it refers to rows as they looked before the
  // event.
  const edits = ['b', 'added'].map(id => {
    const unedited = table.row(id);
    const item = { ...unedited, title: 'New' };
    return { item, unedited, opened: table.opened(id), isLate: true, source: 'grid' as const };
  });
  await happen();
  for (const edit of edits) table.manager.editElsewhere({ tablePath: NOTES }, edit);
  await table.save();
  expect(await table.stored()).toEqual(stored);
});

test.each(['grid', 'editor'] as const)(
  'a copy that waits with the key of its item is told from it in the %s',
  async source => {
    table = await openEditedTable([note]);
    // Adds an item whose key and values equal those of the stored one: two rows that look alike,
    // of which just the copy waits.
    table.add(note);
    const [copy, stored] = table.rows();
    const edit = (row: Item, change: Item) => table.manager.enqueue(NOTES, 'PUT', { ...row, ...change }, true, row);
    // An edit of the stored row would have to be queued under a key that the copy has already.
    expect(edit(stored!, { title: 'Wrong' })).toBe('');
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('waits to be saved. Discard it first'));
    // The item editor has its own object of the row.
    const later = { item: { ...note, id: 'b' }, unedited: { ...copy! }, opened: table.opened('a'), source };
    const id = source === 'grid' ? edit(copy!, { id: 'b' }) : table.manager.editElsewhere({ tablePath: NOTES }, later);
    expect(id).not.toBe('');
    await table.save();
    expect(await table.stored()).toEqual({ a: note, b: { ...note, id: 'b' } });
  },
);

test('a change that waits is saved at once when its item was read again since somebody changed it', async () => {
  table = await openEditedTable([note]);
  await table.fetch();
  table.edit('a', { title: 'Mine' });
  await table.put({ ...note, body: 'Theirs' });
  await table.fetch();
  // Without the fetch before it, this save would run into the foreign body first. The row has it
  // already, so one save is enough.
  await table.save();
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Mine', body: 'Theirs' } });
  expect(notifyOpen).not.toHaveBeenCalled();
});

test('a conflict is compared with what the rows have shown and the user has typed since', async () => {
  table = await openEditedTable([{ id: 'a', total: 1, state: 'new', size: 1 }]);
  table.edit('a', { total: 2 });
  // Each round sets what others store, lets the page notice it by a save, an edit or a fetch, and
  // names the value of the user that is compared then.
  for (const [theirs, go, mine] of [
    [{ id: 'a', total: 3, state: 'new', size: 1 }, table.save, 2],
    [{ id: 'a', total: 3, state: 'new', size: 1 }, () => table.edit('a', { total: 5 }), 5],
    [{ id: 'a', total: 4, state: 'open', size: 1 }, table.fetch, 5],
  ] as const) {
    await table.put(theirs);
    await go();
    // The conflict is about the total alone. In the last round the state has changed too, but the
    // user has no value for it.
    const diff = [{ path: '$.total', serverValue: theirs.total, attemptedValue: mine }];
    expect(comparisonOf(openConflicts()).conflicts).toMatchObject([{ details: { conflicts: [{ diff }] } }]);
  }
  // The advice names everything that has changed since the item was loaded, so the state is in it
  // and the unchanged size is not.
  const advice = expect.stringContaining('loaded this item: "total", "state"');
  expect(comparisonOf(openConflicts()).conflicts).toMatchObject([{ advice }]);
});

test('a value that was not loaded is not called changed', async () => {
  table = await openEditedTable([{ id: 'a', total: 1 }]);
  await table.fetch({ sql: 'SELECT id FROM notes' });
  table.edit('a', { total: 2 });
  await table.save();
  // The total was in the table all the time and merely not loaded, so the text speaks of an unseen
  // value, not of a change.
  const advice = expect.stringMatching(/^The table has values that you did not see: "total"\. Discard/);
  expect(comparisonOf(openConflicts()).conflicts).toMatchObject([{ advice }]);
});

test('who decides about one attribute does not overwrite another one that somebody has changed since', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine', body: 'Mine' });
  await table.put({ ...note, title: 'Theirs' });
  await table.save();
  // The body changes after the question about the title, and the user's change has a body as well.
  await table.put({ ...note, title: 'Theirs', body: 'Theirs' });
  await table.fetch();
  // The answer covers the title. Writing the whole change now would replace a body that nobody has
  // asked about.
  vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
  await table.settle();
  expect(await table.stored()).toMatchObject({ a: { body: 'Theirs' } });
  // A new question follows, about the body alone.
  expect(vi.mocked(notifyConflicts).mock.lastCall![0]).toMatchObject([{ names: ['body'] }]);
});

test('a value that the user has replaced unread is told after a decision about another one', async () => {
  table = await openEditedTable([note]);
  await table.fetch({ sql: 'SELECT id, title FROM notes' });
  // The title changes after it was read, and the body was never read, so the save asks about both.
  await table.put({ ...note, title: 'Theirs' });
  table.edit('a', { title: 'Mine', body: 'Mine' });
  await table.save();
  // Typing the title again is taken as a decision about it, so the answer below is needed for the
  // body.
  table.edit('a', { title: 'Mine again' });
  await table.save();
  vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
  await table.settle();
  expect(notifyLostAttributes).toHaveBeenCalledWith(expect.objectContaining({ names: ['title'] }), expect.anything());
});

test('a value that others change all the time is saved once the user has decided, and what it replaced is told', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine', body: 'Mine' });
  await table.put({ ...note, title: 'Theirs' });
  await table.save();
  // A third value replaces the one in question. Asking again each time could go on without end.
  await table.put({ ...note, title: 'Newer' });
  vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
  await table.settle();
  // The decision about the title holds for the newer value, too, and the save goes through without
  // a second question.
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Mine', body: 'Mine' } });
  expect(lostNames()).toEqual([['title']]);
  expect(notifyConflicts).toHaveBeenCalledOnce();
});

test('who types anew against values that the notice had no room for is told what they were', async () => {
  table = await openEditedTable([note, { id: 'b', title: 'B' }]);
  // Two items are in conflict at once, so the notice does not show the single values.
  for (const id of ['a', 'b']) {
    table.edit(id, { title: 'Mine' });
    await table.put({ ...note, id, title: 'Theirs' });
  }
  await table.save();
  // The new text counts as a decision for a. The owner that is typed next must not undo that.
  table.edit('a', { title: 'Mine, corrected' });
  table.edit('a', { owner: 'me' });
  await table.save();
  expect(await table.stored()).toMatchObject({ a: { title: 'Mine, corrected', owner: 'me' }, b: { title: 'Theirs' } });
  // The user had not seen 'Theirs' when typing, so its loss is reported after the save.
  expect(lostNames()).toEqual([['title']]);
  vi.mocked(notifyConflicts).mock.lastCall![1]('theirs');
  // For b nothing was typed again, so its question is still open and takes this answer.
  expect(table.row('b')).toMatchObject({ title: 'Theirs' });
});

test('who goes back to the first value against one that was not shown has decided too, whatever is changed next', async () => {
  table = await openEditedTable([note, { id: 'b', title: 'B' }]);
  for (const id of ['a', 'b']) {
    table.edit(id, { title: 'Mine' });
    await table.put({ ...note, id, title: 'Theirs' });
  }
  await table.save();
  // The first title is typed again. That looks like no change, but the table holds 'Theirs', so it
  // is one.
  table.edit('a', { title: note.title });
  // Others change the body, so that a further save has to get by without losing the decision about
  // the title.
  await table.put({ ...note, title: 'Theirs', body: 'New' });
  await table.save();
  table.edit('a', { owner: 'me' });
  await table.save();
  // The title of the user, the new body of the others and the owner typed last are all there.
  expect(await table.stored()).toMatchObject({ a: { ...note, body: 'New', owner: 'me' } });
  expect(lostNames()).toEqual([['title']]);
});

test('an undo by force does what the last refusal of the changed key has announced, not one before it', async () => {
  table = await openEditedTable([note]);
  // Works on the newest entry, which here is a half of the changed key.
  const undo = async (force = false) => {
    table.manager.undo(entries()[0]!, force);
    await table.settle();
  };
  table.edit('a', { id: 'b' });
  await table.save();
  // The first refusal is about a missing item at b. Before the force it comes back, so that
  // announcement is out of date.
  await table.remove('b');
  await undo();
  await table.put({ ...note, id: 'b' });
  await table.put({ id: 'a', title: 'Theirs' });
  // This refusal speaks of the other item at a, and this is the one that the force carries out.
  await undo();
  await undo(true);
  expect(await table.stored()).toEqual({ a: note });
});

test('who takes theirs gives up what was typed anew as well', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine' });
  await table.put({ ...note, title: 'Theirs' });
  await table.save();
  // The correction was typed while the question was open. Taking theirs drops it together with the
  // first text.
  table.edit('a', { title: 'Mine, corrected' });
  vi.mocked(notifyConflicts).mock.lastCall![1]('theirs');
  expect(table.row('a')).toMatchObject({ title: 'Theirs' });
  expect(table.queue.getState().enqueued).toEqual([]);
});

test('text that was left behind waits, and the save asks when somebody else has changed the same', async () => {
  table = await openEditedTable([note]);
  await table.fetch();
  // The row as it was when the user began to type, before others changed its title.
  const unedited = table.row('a');
  await table.put({ ...note, title: 'Theirs', by: 'them' });
  await table.fetch();
  const keep = (isLate: boolean) =>
    table.manager.editElsewhere(
      { tablePath: NOTES },
      { item: { ...note, title: 'Mine' }, unedited, opened: { at: 0, isWhole: true }, isLate, source: 'grid' },
    );
  // An ordinary save of the editor is refused, because the title has changed since it was opened.
  // The late text is kept as a waiting change instead, as its editor has gone.
  expect(keep(false)).toBe('');
  expect(keep(true)).not.toBe('');
  expect(table.row('a')).toMatchObject({ title: 'Mine', by: 'them' });
  await table.save();
  // The late text has not overwritten the title: the save asks first.
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Theirs', by: 'them' } });
  expect(notifyConflicts).toHaveBeenCalledOnce();
});

test('a deletion tells what somebody else has added since, and brings it back', async () => {
  table = await openEditedTable([note, { id: 'b' }]);
  // An unsaved edit lies under the deletion. Its title must not be mistaken for a value of
  // somebody else.
  table.edit('a', { title: 'New' });
  table.manager.deleteRows(NOTES, table.rows());
  await table.put({ ...note, owner: 'them' });
  await table.save();
  expect(await table.stored()).toEqual({});
  expect(notifyLostAttributes).toHaveBeenCalledExactlyOnceWith(
    { names: ['owner'], isUndo: false, items: expect.any(String) },
    expect.any(Function),
  );
  const undoLosses = vi.mocked(notifyLostAttributes).mock.lastCall![1];
  undoLosses();
  await table.settle();
  // The item comes back as others left it, without the unsaved title. The item b has lost nothing
  // of others and stays deleted.
  expect(await table.stored()).toEqual({ a: { ...note, owner: 'them' } });
  await table.remove('a');
  // Calling the same function once more does nothing, even though the item has gone again.
  undoLosses();
  await table.settle();
  expect(await table.stored()).toEqual({});
});

test('the deletion of a row that has only some attributes tells what somebody else has changed in these', async () => {
  table = await openEditedTable([note]);
  // In the first round others change nothing, so the missing y and the attributes that were not
  // loaded must not be reported. In the second round the title counts.
  for (const theirs of [{}, { title: 'Theirs' }]) {
    await table.put({ ...note, more: { x: 1, y: 2 } });
    await table.fetch({ params: { TableName: 'notes', ProjectionExpression: 'id, title, more.x' } });
    await table.put({ ...note, more: { x: 1, y: 2 }, ...theirs });
    table.manager.deleteRows(NOTES, table.rows());
    await table.save();
  }
  expect(await table.stored()).toEqual({});
  expect(lostNames()).toEqual([['title']]);
});

test('a deletion tells also what others have changed in the rows that wait for it', async () => {
  table = await openEditedTable([note]);
  table.manager.deleteRows(NOTES, table.rows());
  // Others add the owner after the user has marked the row, and the fetch even loads it. The mark
  // was set without knowing it, so the deletion has to report it.
  await table.put({ ...note, owner: 'them' });
  await table.fetch();
  await table.save();
  expect(lostNames()).toEqual([['owner']]);
});

test('an undo keeps what somebody else has added since', async () => {
  table = await openEditedTable([note]);
  // One edit with a changed, a removed and an added attribute. The undo has to handle each in its
  // own way.
  table.edit('a', { title: 'New', body: undefined, mine: 1 });
  await table.save();
  await table.put({ id: 'a', status: 'open', title: 'New', mine: 1, owner: 'them' });
  table.manager.undoAll(entries());
  await table.settle();
  // The title and the body are back, 'mine' is gone, and the owner of the others has stayed.
  expect(await table.stored()).toEqual({ a: { ...note, owner: 'them' } });
  expect(table.rows()).toEqual([{ ...note, owner: 'them' }]);
});

test.each<{ change: string; theirs: Item; result: Item; lost?: string[] }>([
  {
    change: 'another attribute',
    theirs: { ...note, title: 'New', status: 'theirs', owner: 'them' },
    result: { ...note, status: 'theirs', owner: 'them' },
  },
  {
    change: 'the same attribute',
    theirs: { ...note, title: 'Theirs', status: 'theirs' },
    result: { ...note, status: 'theirs' },
    lost: ['title'],
  },
])('an undo by force of an edit takes back just that when somebody has changed $change', async test => {
  // The attribute that the edit had added is still there in both cases, so the forced undo has to
  // remove it.
  const theirs = { ...test.theirs, mine: 1 };
  table = await openEditedTable([note]);
  table.edit('a', { title: 'New', mine: 1 });
  await table.save();
  await table.put(theirs);
  const [edit] = entries();
  await undo(edit!);
  // Without force nothing is written, also where others have changed a different attribute only.
  expect(await table.stored()).toEqual({ a: theirs });
  expect(vi.mocked(notifyError).mock.lastCall?.[0]).toContain('put back only the attributes of this entry');

  await undo(edit!, true);
  // The force puts back the attributes of this entry and keeps the status of the others.
  expect(await table.stored()).toEqual({ a: test.result });
  expect(table.rows()).toEqual([test.result]);
  expect(lostNames()).toEqual(test.lost ? [test.lost] : []);
  // There is a function to call only in the case in which the undo has replaced a foreign title.
  vi.mocked(notifyLostAttributes).mock.lastCall?.[1]();
  await table.settle();
  expect(await table.stored()).toEqual({ a: test.lost ? theirs : test.result });
});

test.each([
  { change: 'an edit', values: { title: 'New' } },
  { change: 'a changed key', values: { id: 'b' } },
])(
  'the undo of $change by force brings a deleted item back as a whole, and never in the place of another',
  async test => {
    table = await openEditedTable([note]);
    table.edit('a', test.values);
    await table.save();
    // The undos are recorded with another source, so this finds an entry of the first change at
    // any time.
    const edit = () => entries().find(({ source }) => source === 'grid')!;
    // Takes the key from the row, as it is a after the edit and b after the change of the key.
    await table.remove(String(table.rows()[0]!.id));
    await undo(edit());
    expect(await table.stored()).toEqual({});
    expect(vi.mocked(notifyError).mock.lastCall?.[0]).toContain('bring it back without what this history entry did');

    const another = { id: 'a', title: 'Another', owner: 'them' };
    await table.put(another);
    // The refusal spoke of a deleted item. Another one has the key by now, and bringing the first
    // back would replace it, so nothing happens.
    await undo(edit(), true);
    expect(await table.stored()).toEqual({ a: another });

    await table.remove('a');
    await undo(edit());
    await undo(edit(), true);
    // With the key free, a new refusal and the force after it restore the whole item as it was
    // before the change.
    expect(await table.stored()).toEqual({ a: note });
    expect(edit()).toHaveProperty('undoneBy');
  },
);

test.each<{ change: string; make: () => unknown }>([
  { change: 'a deletion', make: () => table.manager.deleteRows(NOTES, table.rows()) },
  { change: 'a changed key', make: () => table.edit('a', { id: 'b' }) },
])('an undo by force of $change shows the row that it has brought back in the place of another', async ({ make }) => {
  table = await openEditedTable([note]);
  make();
  await table.save();
  // The other item takes the freed key in the table and is not loaded, so the rows do not show it.
  await table.put({ id: 'a', title: 'Theirs' });
  await undo(entries()[0]!, true);
  // The row has to show what the undo has stored, not the item that stood there in between.
  expect(table.rows()).toEqual([note]);
  vi.mocked(notifyLostAttributes).mock.lastCall![1]();
  await table.settle();
  expect(Object.fromEntries(table.rows().map(row => [row.id, row]))).toEqual(await table.stored());
});

test('of deleted items that come back, filtered rows get only those that belong there', async () => {
  table = await openEditedTable([note, { id: 'b', status: 'done' }]);
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  // Of the two deleted items only a has the status 'open', so only its row may come back into
  // these rows.
  await table.fetch({ sql: "SELECT * FROM notes WHERE status = 'open'" });
  table.manager.undoAll(entries());
  await table.settle();
  expect(table.rows()).toEqual([note]);
});

test('an undone edit brings no item into rows whose filter leaves it out', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'New' });
  await table.save();
  // The item has the status 'open' before and after the undo, so it has no place in these rows.
  await table.fetch({ sql: "SELECT * FROM notes WHERE status = 'done'" });
  await undo(entries()[0]!);
  expect(table.rows()).toEqual([]);
});

const isOpen = {
  FilterExpression: '#s = :s',
  ExpressionAttributeNames: { '#s': 'status' },
  ExpressionAttributeValues: { ':s': 'open' },
};

test.each<{ rows: string; params: FetchParams['params'] }>([
  {
    rows: 'a filter',
    params: { TableName: 'notes', ...isOpen },
  },
  { rows: 'an index that takes not every item', params: { TableName: 'notes', IndexName: 'byStatus' } },
])('an undone edit that had taken its item out of $rows brings it back there', async ({ params }) => {
  const others = ['b', 'c'].map(id => ({ ...note, id }));
  table = await openEditedTable([note, ...others]);
  // Counts the scans, to show when an undo reads the rows again and when it does not.
  const reads = () => table.calls.filter(({ operation }) => operation === 'Scan').length;
  const ids = () => table.rows().map(({ id }) => id);
  await table.fetch({ params });
  const rows = ids();
  await table.fetch();
  // Without a status the item matches the filter no longer, and an index on the status does not
  // hold it either.
  table.edit('a', { status: undefined });
  table.edit('b', { title: 'New' });
  await table.save();
  table.edit('a', { title: 'New' });
  await table.save();
  await table.fetch({ params });
  expect(ids()).toEqual(rows.filter(id => id !== 'a'));

  const recorded = entries();
  const before = reads();
  // The newest entry is the new title of a. It cannot decide whether a belongs to the rows, so no
  // read is spent on it.
  await undo(recorded[0]!);
  expect(reads(), 'its title decides nothing').toBe(before);
  await undo(recorded.find(({ key }) => key.id === 'b')!);
  expect(reads(), 'the row is there').toBe(before);
  // This also brings the status of a back, which does decide. One more scan finds the row and its
  // place.
  table.manager.undoAll(recorded);
  await table.settle();
  expect(ids()).toEqual(rows);
  expect(reads()).toBe(before + 1);
});

test('an undone edit takes no rows away that were read one portion after another', async () => {
  table = await openEditedTable(['a', 'b', 'c'].map(id => ({ ...note, id })));
  // Turns the option off so that the rows come one portion at a time, and the loop below asks for
  // the next ones.
  storeFetchingOptions({ ...getFetchingOptions(), checked: false });
  table.edit('a', { status: 'done' });
  await table.save();
  await table.fetch({ params: { TableName: 'notes', Limit: 1, ...isOpen } });
  for (let portion = 2; portion <= 3; portion++) {
    table.tabs.dispatch({ type: 'RESUME_STREAM' });
    await table.settle();
  }
  const rows = table.rows();
  // A fresh read would give the first portion alone and drop the rows of the later ones. The list
  // has to stay as it is.
  await undo(entries()[0]!);
  expect(table.rows()).toEqual(rows);
});

/**
 * 600 attributes more than the note, for an undo that cannot be sent as an update of single
 * attributes.
 */
const wide: Item = { ...note, ...Object.fromEntries(Array.from({ length: 600 }, (_, index) => [`b${index}`, index])) };

test.each<{ entry: string; images: Partial<ItemHistoryEntry>; force?: boolean; result?: Item; lost?: string[] }>([
  { entry: 'that changed nothing', images: { before: note, after: note }, result: { ...note, owner: 'them' } },
  {
    entry: 'with more changes than DynamoDB takes at once',
    images: { before: wide, after: note },
    result: wide,
    lost: ['owner'],
  },
  { entry: 'with an unknown result', images: { before: note, afterUnknown: true }, force: false, lost: ['owner'] },
  { entry: 'of a deleted item that has a successor', images: { before: note }, lost: ['owner'] },
])('the undo of an entry $entry takes nothing from others without a word', async test => {
  const { images, force = true, result = note, lost } = test;
  table = await openEditedTable([{ ...note, owner: 'them' }]);
  const change = { tablePath: NOTES, source: 'mcp', operationType: 'PUT', key: { id: 'a' } } as const;
  // Puts an entry into the history directly, with images that an ordinary edit of this page would
  // not leave.
  table.history.dispatch({ type: 'RECORD', entries: [{ ...change, ...images }] });
  // The stored item has an owner that none of the images knows. Where it has to be replaced, the
  // loss must be reported.
  await undo(entries()[0]!, force);
  expect(await table.stored()).toEqual({ a: result });
  expect(lostNames()).toEqual(lost ? [lost] : []);
  expect(entries()).toMatchObject([{ source: 'undo' }, { undoneBy: expect.any(String) }]);
});

test('an undo that somebody else has done already is no change of the user', async () => {
  table = await openEditedTable([note]);
  table.add({ id: 'new' });
  table.edit('a', { title: 'New' });
  await table.save();
  // Others have brought the table into the very state that the two undos aim at.
  await table.remove('new');
  await table.put(note);
  table.manager.undoAll(entries());
  await table.settle();
  expect(notifyError).not.toHaveBeenCalled();
  const undone = { undoneBy: expect.any(String) };
  // Two entries, both marked as undone, and none for an undo: the page has written nothing that
  // could be undone.
  expect(entries()).toMatchObject([undone, undone]);
  expect(table.rows()).toEqual([note]);
});

test('an undo that others are in the way of shows what they have changed', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'New' });
  await table.save();
  await table.put({ ...note, title: 'Theirs' });
  table.manager.undoAll(entries());
  await table.settle();
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Theirs' } });
  // The refused undo has read the item, and the row shows the title found there.
  expect(table.rows()).toEqual([{ ...note, title: 'Theirs' }]);
});

test('an item of 200 attributes can be saved and its change undone, and both notice a conflict', async () => {
  const wide: Item = { id: 'a', ...manyAttributes };
  table = await openEditedTable([wide]);
  table.edit('a', { a199: 'new' });
  await table.save();
  expect(await table.stored()).toEqual({ a: { ...wide, a199: 'new' } });

  // Sends an item with the key alone, so this change removes 200 attributes at once.
  table.manager.enqueue(NOTES, 'PUT', { id: 'a' }, true, table.row('a'));
  await table.save();
  // Both undos have to work, the one that puts back all attributes and the one of a199.
  for (const entry of entries()) {
    table.manager.undo(entry);
    await table.settle();
  }
  expect(await table.stored()).toEqual({ a: wide });
  // 600 new attributes do not fit into one update, so the edit is refused before it is queued.
  const tooMany = Object.fromEntries(Array.from({ length: 600 }, (_, index) => [`b${index}`, index]));
  expect(table.edit('a', tooMany)).toBe('');
  expect(notifyWarning).toHaveBeenLastCalledWith(
    expect.stringContaining('more attributes than DynamoDB takes at once'),
  );
  // The limits of AWS, which a local database does not have.
  for (const { input } of table.calls) {
    expect(String(input.UpdateExpression ?? '').length).toBeLessThanOrEqual(4096);
    const condition = String(input.ConditionExpression ?? '');
    expect(condition.match(/ = | AND |attribute_/g)?.length ?? 0).toBeLessThanOrEqual(300);
    expect(condition.length).toBeLessThanOrEqual(4096);
  }

  // The condition cannot compare all 200 attributes, but it has to contain the one that is
  // changed, so the foreign value survives.
  table.edit('a', { a199: 'mine' });
  await table.put({ ...wide, a199: 'theirs' });
  await table.save();
  expect(await table.stored()).toHaveProperty('a.a199', 'theirs');
});

test('a row whose write is on its way is left alone', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'New' });
  // Not awaited: until this promise is fulfilled, the write is under way.
  const saved = table.save();
  const row = table.row('a');
  expect(table.edit('a', { title: 'Newer' })).toBe('');
  expect(table.manager.deleteRows(NOTES, [row])).toEqual([]);
  table.manager.discardRow(NOTES, row);
  table.manager.discardAll(NOTES);
  // The edit, the deletion and both ways of discarding are refused with the same text.
  expect(vi.mocked(notifyWarning).mock.calls).toEqual(Array.from({ length: 4 }, () => [BEING_SAVED]));
  await saved;
  expect(table.row('a')).toEqual({ ...note, title: 'New' });
  expect(await table.stored()).toEqual({ a: { ...note, title: 'New' } });
});

test.each([{}, { owner: 'me' }])(
  'a window of a whole item changes also what its table shows no more',
  async waiting => {
    table = await openEditedTable([note]);
    await table.fetch({ sql: 'SELECT id, status FROM notes' });
    // In one case this queues nothing, in the other an owner waits that the window does not know.
    table.edit('a', waiting);
    // The body is left out of what the window sends, which means that the user has removed it
    // there. The table's rows do not even show it.
    const { body: _body, ...params } = { ...note, status: 'done', title: 'Mine' };
    const place = { tablePath: NOTES, tabKey: table.tab().key, keySchema: [], editorWindowId: 3 };
    table.fake.emit('SAVE_ITEM', { ...place, orgItem: note, opened: { at: 0, isWhole: true }, params });
    await table.save();
    // The body is gone, the title and the status come from the window, and the waiting owner is
    // kept.
    expect(await table.stored()).toEqual({ a: { ...params, ...waiting } });
  },
);

test('a window that was opened earlier changes only what was changed in it', async () => {
  table = await openEditedTable([note]);
  const saveFromWindow = (params: Item) => {
    const place = { tablePath: NOTES, tabKey: table.tab().key, keySchema: [], editorWindowId: 3 };
    table.fake.emit('SAVE_ITEM', { ...place, orgItem: note, opened: { at: 0, isWhole: true }, params, requestId: 'r' });
    return table.fake.sentOn('SAVE_ITEM_RESULT').at(-1);
  };
  // The title waits unsaved in the main window, while the window with the item still has the first
  // one.
  table.edit('a', { title: 'From the grid' });
  await table.put({ ...note, owner: 'them' });
  await table.fetch();
  // The status was changed in the window alone, so it is accepted next to the waiting title.
  expect(saveFromWindow({ ...note, status: 'done' })).toEqual({ requestId: 'r', editorWindowId: 3, success: true });
  // The title differs on both sides. The window is told why it was refused, and the main window
  // shows the same reason.
  expect(saveFromWindow({ ...note, title: 'From the window' })).toMatchObject({
    success: false,
    error: expect.stringContaining('"title" changed since you opened'),
  });
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('"title" changed since you opened'));
  await table.save();
  // The owner of the others is there although the window has sent an item without it.
  expect(await table.stored()).toEqual({ a: { ...note, title: 'From the grid', status: 'done', owner: 'them' } });
});

test('an item that was opened before its table was deleted changes no later one', async () => {
  table = await openEditedTable([note]);
  // From this message on, the page knows when the table was deleted. An item opened earlier may
  // belong to the former table.
  table.fake.emit('DELETE_TABLE_RESULT', { tablePath: NOTES, path: NOTES, requestId: 'r', data: {} });
  const saveFromWindow = (at: number) => {
    const place = { tablePath: NOTES, tabKey: table.tab().key, keySchema: [], editorWindowId: 3 };
    const params = { ...note, title: 'Late' };
    table.fake.emit('SAVE_ITEM', { ...place, orgItem: note, opened: { at, isWhole: true }, params });
    return table.fake.sentOn('SAVE_ITEM_RESULT').at(-1)?.success;
  };
  // One second before the deletion is too early, one second after it is accepted.
  expect(saveFromWindow(Date.now() - 1000)).toBe(false);
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('was deleted since you opened this item'));
  expect(saveFromWindow(Date.now() + 1000)).toBe(true);
});

test('a window saves its item also while the table is shown nowhere', async () => {
  table = await openEditedTable([note]);
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: 'local#eu-west-1#copies' });
  await table.settle();
  const { key } = table.tab();
  // No tab shows the table, so the request has to bring the key schema itself.
  const keySchema = [{ AttributeName: 'id', KeyType: 'HASH' as const }];
  const request = {
    orgItem: note,
    opened: { at: 0, isWhole: true },
    tablePath: NOTES,
    tabKey: key,
    keySchema,
    editorWindowId: 3,
  };
  table.fake.emit('SAVE_ITEM', { ...request, params: { ...note, status: 'done' } });
  expect(table.fake.sentOn('SAVE_ITEM_RESULT')).toEqual([{ editorWindowId: 3, success: true }]);
  await table.put({ ...note, owner: 'them' });
  await table.save();
  // The owner that was added meanwhile survives, so the edit was compared with the item in the
  // window and only the status was sent.
  expect(await table.stored()).toEqual({ a: { ...note, status: 'done', owner: 'them' } });
});

test('a save is answered as ever while the user looks at another table', async () => {
  table = await openEditedTable([note]);
  table.add({ id: 'b' });
  table.edit('a', { title: 'Mine' });
  await table.put({ ...note, body: 'Theirs' });
  // Not awaited, so the answers arrive after the tab has gone on to the other table.
  table.manager.executeAll(NOTES);
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: 'local#eu-west-1#copies' });
  await table.settle();
  // The addition is recorded. The edit of a has met a foreign body and still waits, as it would
  // with the table in view.
  expect(entries()).toMatchObject([{ key: { id: 'b' }, after: { id: 'b' } }]);
  await table.save();
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Mine', body: 'Theirs' }, b: { id: 'b' } });
});

test('a page that was read before a save does not bring the old values back', async () => {
  table = await openEditedTable([note, { id: 'b' }, { id: 'c' }]);
  // The rows as they are before the saves, in the form in which a scan returns them.
  const old = table.rows().map(row => itemToAttributeValues(row));
  table.edit('a', { title: 'New' });
  table.edit('a', { title: 'Newer' });
  table.manager.deleteRows(NOTES, [table.row('b')]);
  await table.save();
  table.edit('a', { status: 'done' });
  table.add({ id: 'new' });
  await table.save();
  await table.put({ id: 'c', owner: 'them' });
  // The scan answers with the old rows, as if it had been read before the saves.
  table.script('Scan', { times: 1, reply: { Items: old, Count: 3, ScannedCount: 3 } });
  await table.fetch();
  const saved = { ...note, title: 'Newer', status: 'done' };
  // The saved values win over the old page, the deleted b stays away and the new item is kept. For
  // c there is no saved change, so the page is believed.
  expect(new Set(table.rows())).toEqual(new Set([{ id: 'new' }, saved, { id: 'c' }]));
  await table.put({ ...note, title: 'Theirs' });
  // Undoing the deletion brings b back. The next scan is a real one, and what others have written
  // since is shown.
  table.manager.undoAll(entries().filter(({ operationType }) => operationType === 'DELETE'));
  await table.settle();
  await table.fetch();
  expect(table.row('a')).toEqual({ ...note, title: 'Theirs' });
  expect(table.row('b')).toEqual({ id: 'b' });
});

test('when somebody else takes a saved change back, the rows show that at once', async () => {
  table = await openEditedTable([note, { id: 'b' }]);
  table.edit('a', { title: 'New' });
  table.manager.deleteRows(NOTES, [table.row('b')]);
  await table.save();
  // Others restore exactly the former values. This looks like a page from before the save, but
  // here it is the present state.
  for (const item of [note, { id: 'b' }]) await table.put(item);
  await table.fetch();
  expect(new Set(table.rows())).toEqual(new Set([note, { id: 'b' }]));
  await table.put({ ...note, title: 'New' });
  await table.fetch();
  expect(table.row('a').title).toBe('New');
});

test.each<{ request: string; sql?: string }>([
  { request: 'the whole table' },
  { request: 'some columns', sql: 'SELECT id, title FROM notes' },
])('a page of $request that comes after the answer to a save lacks nothing that was saved', async ({ sql }) => {
  table = await openEditedTable([note]);
  const request = sql ? { sql } : undefined;
  await table.fetch(request);
  // The delayed read returns these rows, which have neither the new title nor the new items.
  const old = table.rows().map(row => itemToAttributeValues(row));
  table.edit('a', { title: 'New' });
  table.add({ id: 'new' });
  table.add({ id: 'gone' });
  const operation = sql ? 'ExecuteStatement' : 'Scan';
  table.script(operation, { times: 1, delayMs: 300, reply: { Items: old, Count: 1, ScannedCount: 1 } });
  const fetched = table.fetch(request);
  table.manager.executeAll(NOTES);
  // The save is over while the read is still on its way, so the old page arrives last.
  await expect.poll(() => table.queue.getState().enqueued).toEqual([]);
  // This item was saved, too, but is removed before the page comes. The rows must not add it
  // merely because it was saved.
  await table.remove('gone');
  await fetched;
  expect(table.rows().map(({ id, title }) => [id, title])).toEqual([
    ['new', undefined],
    ['a', 'New'],
  ]);
  // Another question of the user gets its own answer.
  await table.fetch({ sql: "SELECT * FROM notes WHERE id = 'a'" });
  // The new item is saved but does not answer this question, so it must not be added to the rows.
  expect(table.rows()).toEqual([{ ...note, title: 'New' }]);
});

test('a tab that asked for some items gets no others from the work in another tab', async () => {
  table = await openEditedTable([note, { id: 'b', status: 'done' }]);
  const [first] = table.tabs.getState().tabs;
  table.tabs.dispatch({ type: 'NEW_TAB', profileName: 'local', tablePath: NOTES });
  await table.settle();
  const selection = () => table.tabs.getState().tabs[1]!;
  const ids = (tab = selection()) => table.rows(tab).map(({ id }) => id);
  // The second tab shows open items only, so of the two stored ones it has a.
  const params = { TableName: 'notes', ...isOpen };
  const request = { key: selection().key, tablePath: NOTES, operationType: 'SCAN' as const, params };
  table.tabs.dispatch({ type: 'FETCH_DATA_REQUEST', params: request });
  await table.settle();
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: first!.key });
  table.add({ id: 'new', status: 'done' });
  table.edit('b', { id: 'c' });
  table.edit('a', { id: 'd' });
  // The new item and the one with key c are 'done' and do not show here. The open one shows with
  // its new key and, until the save, with its old one.
  expect(ids()).toEqual(['d', 'a']);
  await table.save();
  expect(ids()).toEqual(['d']);
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  // The three newest entries are the deletions. All three items come back, but only d belongs to
  // the second tab.
  table.manager.undoAll(entries().slice(0, 3));
  await table.settle();
  expect(ids()).toEqual(['d']);
  expect(new Set(ids(table.tab()))).toEqual(new Set(['new', 'c', 'd']));

  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: selection().key });
  await table.settle();
  table.add({ id: 'own', status: 'done' });
  await table.save();
  // An item that was added in this very tab stays visible after its save, although the filter
  // would leave it out.
  expect(ids()).toEqual(['own', 'd']);

  // What belongs there comes once somebody looks.
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: first!.key });
  table.add({ id: 'open', status: 'open' });
  table.edit('c', { status: 'open' });
  await table.save();
  // The page does not add the two open items while the tab is out of view.
  expect(ids()).toEqual(['own', 'd']);
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: selection().key });
  await table.settle();
  // Coming back to the tab reads it anew: the open items are there, and the one that the filter
  // leaves out has gone.
  expect(new Set(ids())).toEqual(new Set(['open', 'c', 'd']));

  // What no longer belongs there goes, too, also when the save ends only then.
  for (const status of ['done', 'open']) {
    table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: first!.key });
    table.edit('c', { status });
    // The save is not awaited before the tab is changed, so its end falls into the time in which
    // the filtered rows are already in view.
    table.manager.executeAll(NOTES);
    table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: selection().key });
    await table.settle();
    expect(ids().includes('c')).toBe(status === 'open');
  }

  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: first!.key });
  table.manager.deleteRows(NOTES, [table.row('open')]);
  await table.save();
  // A new item takes the key of one that was in the rows. With the status 'done' it must not
  // inherit that place.
  table.add({ id: 'open', status: 'done' });
  await table.save();
  expect(new Set(ids())).toEqual(new Set(['c', 'd']));
});

/** Opens a second tab with these rows, and gives a function that leads to it once work in the first one is done. */
async function openBeside(request: Pick<FetchParams, 'params' | 'sql'>) {
  const [first] = table.tabs.getState().tabs;
  table.tabs.dispatch({ type: 'NEW_TAB', profileName: 'local', tablePath: NOTES });
  await table.settle();
  const tab = () => table.tabs.getState().tabs[1]!;
  const { key } = tab();
  const params = { key, tablePath: NOTES, operationType: 'SCAN' as const, ...request };
  table.tabs.dispatch({ type: 'FETCH_DATA_REQUEST', params });
  await table.settle();
  table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: first!.key });
  return async () => {
    table.tabs.dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey: key });
    await table.settle();
    return table.rows(tab());
  };
}

test('an item that got another key elsewhere leaves the rows that were asked for by the former one', async () => {
  table = await openEditedTable([note]);
  const look = await openBeside({ sql: "SELECT * FROM notes WHERE id = 'a'" });
  // The item still exists, but the statement asked for the key a, so the second tab has to come up
  // empty.
  table.edit('a', { id: 'b' });
  await table.save();
  expect(await look()).toEqual([]);
});

test('what was dear to read is not read again unasked', async () => {
  table = await openEditedTable([note]);
  // The reply reports 700 units of capacity, which makes this read an expensive one.
  const reply = { Items: [itemToAttributeValues(note)], Count: 1, ConsumedCapacity: { CapacityUnits: 700 } };
  table.script('Scan', { times: 2, reply });
  const look = await openBeside({ params: { TableName: 'notes', ...isOpen } });
  table.edit('a', { status: 'done' });
  await table.save();
  const countScans = () => table.calls.filter(({ operation }) => operation === 'Scan').length;
  const count = countScans();
  await look();
  // No further scan was sent on the way back to the tab. It is marked as outdated instead, and the
  // user can fetch.
  expect(countScans()).toBe(count);
  const shown = () => table.tabs.getState().tabs[1]!;
  expect(shown().isOutdated).toBe(true);
  refetchLastQuery(shown(), table.tabs.dispatch);
  await table.settle();
  expect(shown().isOutdated).toBe(false);
});

test.each(['open', 'done'])(
  'a new item that is %s comes into filtered rows that were read during its save only if it belongs there',
  async status => {
    table = await openEditedTable([note]);
    table.add({ id: 'new', status });
    // The reply lacks the new item, as if it had been read before the save. The page has to decide
    // for itself whether the item belongs there.
    table.script('Scan', { times: 1, delayMs: 300, reply: { Items: [itemToAttributeValues(note)], Count: 1 } });
    const fetched = table.fetch({ params: { TableName: 'notes', ...isOpen } });
    table.manager.executeAll(NOTES);
    await fetched;
    expect(new Set(table.rows().map(({ id }) => id))).toEqual(new Set(status === 'open' ? ['a', 'new'] : ['a']));
  },
);

test('another question of the user leaves out new items and new keys that wait, until they belong to it', async () => {
  table = await openEditedTable([note, { id: 'b', status: 'done' }]);
  table.add({ id: 'new', status: 'open' });
  table.edit('b', { id: 'c' });
  // What the tab shows before the filter: the new item, the changed key and its old row. All of it
  // has to return later.
  const all = table.looks();
  const filtered = { params: { TableName: 'notes', ...isOpen } };
  await table.fetch(filtered);
  // Typed while the filtered rows are in view, so it stays there in spite of its status.
  table.add({ id: 'own', status: 'done' });
  // Another order and another limit do not make another question, so the row typed here is kept
  // through this fetch.
  await table.fetch({ params: { ...filtered.params, ScanIndexForward: false, Limit: 50 } });
  expect(table.looks()).toEqual([
    ['own', 'new'],
    ['a', undefined],
  ]);
  await table.fetch();
  expect(table.looks()).toEqual([['own', 'new'], ...all]);
  await table.fetch(filtered);
  await table.save();
  // Once they are saved, the filter alone decides: 'new' is open and comes in, 'own' and c are
  // 'done' and stay out.
  expect(new Set(table.rows().map(({ id }) => id))).toEqual(new Set(['a', 'new']));
});

test('rows of some attributes get no others with an item that comes back', async () => {
  table = await openEditedTable([note]);
  await table.fetch({ sql: 'SELECT id, title FROM notes' });
  const rows = table.rows();
  table.manager.deleteRows(NOTES, rows);
  await table.save();
  // The undo restores the item with its status and body, which this tab has not asked for.
  table.manager.undoAll(entries());
  await table.settle();
  expect(table.rows()).toEqual(rows);
});

test('a new item keeps what an index holds of it among its rows, also when there were none', async () => {
  table = await openEditedTable([note]);
  // No item has this status, so there is no row from which the page could see which attributes the
  // index holds.
  await table.fetch({ sql: `SELECT * FROM "notes"."byStatus" WHERE status = 'odd'` });
  table.add({ id: 'new', status: 'odd', title: 'Not in the index' });
  await table.save();
  // The title is stored in the table but is not part of the index, so the row leaves it out.
  expect(table.rows()).toEqual([{ id: 'new', status: 'odd' }]);
});

test('an item that the tab no longer shows is changed only where it was edited', async () => {
  table = await openEditedTable([note, { id: 'b' }]);
  await table.fetch({ sql: 'SELECT id, status FROM notes' });
  // The row is kept from the first rows; the second statement then shows b alone.
  const opened = table.row('a');
  await table.fetch({ sql: "SELECT * FROM notes WHERE id = 'b'" });
  table.manager.enqueue(NOTES, 'PUT', { ...opened, status: 'done' }, true, opened, 'editor');
  await table.save();
  // The save of a must not add a row for it. In the table its title and body are still there,
  // though they were not loaded.
  expect(table.rows()).toEqual([{ id: 'b' }]);
  expect(await table.stored()).toEqual({ a: { ...note, status: 'done' }, b: { id: 'b' } });
});

test('who decides about a value is asked again when somebody has removed it since', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { title: 'Mine' });
  await table.put({ ...note, title: 'Theirs' });
  await table.save();
  const { title: _title, ...rest } = note;
  await table.put(rest);
  // The first answer finds the title removed, which is new, so the item is left alone. The second
  // one, given with that in view, writes the title.
  for (const stored of [rest, { ...note, title: 'Mine' }]) {
    vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
    await table.settle();
    expect(await table.stored()).toEqual({ a: stored });
  }
  expect(vi.mocked(notifyConflicts).mock.lastCall![0]).toMatchObject([{ names: ['title'], stored: rest }]);
  // The title of the others was removed by themselves, so the user's write has replaced nothing.
  expect(lostNames()).toEqual([]);
});

test('a full history still knows which item had a key', async () => {
  table = await openEditedTable([{ id: 'a', phone: 1 }, { id: 'b' }]);
  const change = { tablePath: NOTES, source: 'bulk', operationType: 'UPDATE' } as const;
  // Fills the history with entries of other items in bulk, from the first number up to but not
  // including the second.
  const record = (start: number, end: number) => {
    const ids = Array.from({ length: end - start }, (_, index) => `other${start + index}`);
    table.history.dispatch({ type: 'RECORD', entries: ids.map(id => ({ ...change, key: { id } })) });
  };
  record(0, 10);
  table.edit('a', { phone: 2 });
  await table.save();
  const [call] = entries();
  table.edit('a', { id: 'c' });
  await table.save();
  const [move] = entries();
  table.edit('b', { id: 'a' });
  await table.save();
  // Refused at first, as another item has the key a; the force then puts the first item back in
  // its place.
  for (const isForced of [false, true]) await undo(move!, isForced);
  // 485 further entries push against the size of the history. What is dropped must not take the
  // knowledge of the keys along.
  record(10, 495);
  await undo(entries().find(({ id }) => id === call!.id)!);
  // The undo of the first change has to recognize that the item at a is again the one whose phone
  // was changed.
  expect((await table.stored()).a).toEqual({ id: 'a', phone: 1 });
});

test('a value of somebody else under a change that waits is told when its row is deleted', async () => {
  table = await openEditedTable([{ id: 'a' }]);
  table.edit('a', { total: 1 });
  await table.put({ id: 'a', total: 2 });
  // The row goes on showing the user's 1 above the foreign 2, so the user has not seen what the
  // deletion will cost.
  await table.fetch();
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  expect(lostNames()).toEqual([['total']]);
});

test('a row that waits to be deleted keeps its key and its change when an undo gives its item another one', async () => {
  table = await openEditedTable([{ id: 'a' }]);
  table.edit('a', { id: 'b' });
  await table.save();
  const [moved] = entries();
  // The item is back at a. The waiting edit and deletion are made there, before the next undo
  // gives it the key b again.
  await undo(moved!);
  table.edit('a', { total: 1 });
  table.manager.deleteRows(NOTES, table.rows());
  await undo(entries()[0]!);
  expect(table.rows()).toEqual([{ id: 'b', total: 1 }]);
  // The row is still marked as deleted. Discarding that has to reveal the edit below it, now at
  // the new key.
  expect(table.looks()).toEqual([['b', 'deleted']]);
  table.manager.discardRow(NOTES, table.row('b'));
  await table.save();
  expect(await table.stored()).toEqual({ b: { id: 'b', total: 1 } });
});

test('a change is not called undone while the item has it that somebody else has added again', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { total: 1 });
  await table.save();
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  // The user has deleted the item, and others add it again with the very total that the user had
  // once saved.
  await table.put({ ...note, total: 1 });
  const change = () => entries().at(-1)!;
  for (const isForced of [false, true]) await undo(change(), isForced);
  expect(await table.stored()).toEqual({ a: { ...note, total: 1 } });
  // The item with the total is in the table, so marking the change as undone would be wrong, with
  // force as well.
  expect(change().undoneBy).toBeUndefined();
});

test('earlier changes of an item that the user has brought back can be undone', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { total: 1 });
  await table.save();
  await table.remove('a');
  // The edit is typed into the row of an item that is gone, and the decision 'mine' brings that
  // item back as a whole.
  table.edit('a', { owner: 'me' });
  await table.save();
  vi.mocked(notifyConflicts).mock.lastCall![1]('mine');
  await table.settle();
  await undo(entries().at(-1)!);
  // The total is taken back although the item was missing for a while. The owner was typed later
  // and stays.
  expect(await table.stored()).toEqual({ a: { ...note, owner: 'me' } });
});

test('a changed key of a deleted item is no longer called refused once the item is back', async () => {
  table = await openEditedTable([{ id: 'a' }]);
  table.edit('a', { id: 'b' });
  await table.save();
  table.manager.deleteRows(NOTES, table.rows());
  await table.save();
  // The two oldest entries are the halves of the changed key; the deletion is above them.
  const halves = () => entries().slice(-2);
  for (const half of halves()) await undo(half);
  expect(halves().every(({ undoError }) => undoError)).toBe(true);
  // Undoing the deletion puts the item back at b, so the reason for both refusals has gone.
  await undo(entries()[0]!);
  expect(halves().some(({ undoError }) => undoError)).toBe(false);
});

test.each([
  { row: 'a new item', isMoved: false, isSaved: false },
  { row: 'a new item', isMoved: false, isSaved: true },
  { row: 'an item with another key', isMoved: true, isSaved: false },
  { row: 'an item with another key', isMoved: true, isSaved: true },
])(
  'what was typed into $row does not go with the one that had its key before: $isSaved',
  async ({ isMoved, isSaved }) => {
    table = await openEditedTable([{ id: 'theirs' }, { id: 'mine' }]);
    // The key 'key' belongs to the first item for a while. Its history must not claim what is
    // typed there later.
    table.edit('theirs', { id: 'key' });
    await table.save();
    if (isMoved) table.edit('mine', { id: 'key', title: 'Mine' });
    else table.add({ id: 'key', title: 'Mine' });
    const unedited = table.row('key');
    const edit = { item: { ...unedited, body: 'Typed' }, unedited, opened: table.opened('key') };
    // The undo takes the first item away from that key, after the text was typed into the row of
    // the second.
    await undo(entries()[0]!);
    if (isSaved) await table.save();
    // The text comes in late, with the second item still waiting or already saved. In both cases
    // it belongs to that one.
    table.manager.editElsewhere({ tablePath: NOTES }, { ...edit, isLate: true, source: 'grid' });
    await table.save();
    expect(await table.stored()).toMatchObject({ theirs: { id: 'theirs' }, key: { title: 'Mine', body: 'Typed' } });
  },
);

test('a change is saved at last although others change the rest of its item again and again', async () => {
  table = await openEditedTable([note]);
  table.edit('a', { owner: 'me' });
  for (let count = 0; count < 4; count++) {
    // Others write the body at 0 and 2 and the title at 1 and 3, each time right before a save,
    // and leave the owner alone.
    await table.put({ ...(await table.stored()).a, [count % 2 ? 'title' : 'body']: count });
    await table.save();
  }
  expect(await table.stored()).toEqual({ a: { ...note, body: 2, title: 3, owner: 'me' } });
  // Each refusal is caused by something else than the owner, so after some rounds the change has
  // to get through.
  expect(table.queue.getState().enqueued).toEqual([]);
});
