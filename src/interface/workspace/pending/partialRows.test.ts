/*
 * Runs random sequences of fetches, edits, deletions, additions, discards, saves and undos against
 * a table, beside a simple model of what the user wants. The fetches often load only some
 * attributes, so a save that wrote a row as it is shown would lose the rest. Each step changes the
 * table and the model alike, and each save compares the two. A separate test covers editors that
 * were opened on a change which is taken back before they save.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { SampleRandom } from '../../../../test/support/samples/SampleRandom';
import type { OpenedItem } from '../../../shared/protocol/windows';
import type { Item } from '../../../shared/values';
import { notifyWarning } from '../../state/Notifications';
import { isUndoable } from '../history/useItemHistory';
import { notifyConflicts } from './notices/notifyConflicts';
import { notifyLostAttributes } from './notices/notifyLostAttributes';
import { notifyOpen } from './notices/notifyOpen';
import { transferChanges } from './planning/transferChanges';

vi.mock('../../state/Notifications');
vi.mock('./notices/notifyConflicts');
vi.mock('./notices/notifyOpen');
vi.mock('./notices/notifyLostAttributes');

const SEEDS = [1, 2, 3, 4, 5, 6, 2288, 3047, 3156];
const STEPS = 60;
const ALL = { params: { TableName: 'notes' } };
/**
 * Whole items stand twice to be picked more often. The others leave out attributes, load just a
 * part of `more`, or read through an index.
 */
const REQUESTS = [
  ALL,
  ALL,
  { sql: 'SELECT id, title FROM notes' },
  { params: { TableName: 'notes', ProjectionExpression: 'id, title, more.y' } },
  { params: { TableName: 'notes', IndexName: 'byStatus' } },
];

/** An editor that is open beside the grid. */
interface Editor {
  item: symbol;
  row: Item;
  opened: OpenedItem;
}

let table: Awaited<ReturnType<typeof openEditedTable>>;
beforeEach(() => vi.clearAllMocks());
afterEach(() => table.close());

const newItem = (id: string): Item => ({ id, status: 'open', title: 0, more: { x: 1, y: 2 } });
const byId = (items: Iterable<Item>) => Object.fromEntries(Array.from(items, item => [item.id, item]));

test.each(SEEDS)('whatever is loaded, a save writes just what the user has changed (%i)', async seed => {
  const random = new SampleRandom(seed);
  let count = 0;
  // The symbols tell the items apart for the whole run, since an edit may change the id. The model
  // could not follow a renamed item by its id.
  let stored = new Map(['a', 'b', 'c'].map(id => [Symbol(id), newItem(id)]));
  /** The items as they will be once everything is saved. */
  let wanted = new Map(stored);
  /** Items that wait to be deleted, as they would be without that. */
  let deleted = new Map<symbol, Item>();
  let editors: Editor[] = [];
  table = await openEditedTable([...stored.values()]);

  function withRow(act: (row: Item, item: symbol) => void): void {
    const ids = table.looks().flatMap(([id, look]) => (look === 'deleted' ? [] : [id]));
    const row = ids.length > 0 && table.row(String(random.pick(ids)));
    // The row shows the id as it waits now, so it is looked up among the wanted items and not
    // among the stored ones.
    const item = row && [...wanted].find(([, { id }]) => id === row.id)?.[0];
    if (item) act(row, item);
  }

  function edit(row: Item, item: symbol): void {
    const name = random.pick(['title', 'owner', 'more', 'status', 'id']);
    const value = name === 'more' ? { y: ++count } : `${name}${++count}`;
    // What becomes of a value that the user cannot see is another question.
    if (!Object.hasOwn(row, name) && Object.hasOwn(wanted.get(item)!, name)) return;
    const image = { ...row, [name]: value };
    const isTaken = table.manager.enqueue(NOTES, 'PUT', image, true, row) !== '';
    // Only what differs between the row and its image goes into the model. When a row with just id
    // and title gets the title "title5", the wanted item keeps its status and `more`.
    if (isTaken) wanted.set(item, transferChanges({ from: row, to: image, onto: wanted.get(item)! }).item);
    else
      expect(vi.mocked(notifyWarning).mock.lastCall?.[0]).toMatch(
        /^Only (a part of .* was asked for|some attributes of .* loaded)/,
      );
  }

  function saveEditor(): void {
    const editor = editors.pop();
    if (!editor) return;
    const { item, row, opened } = editor;
    // The item may have been deleted since the editor opened. An added one that was never saved is
    // not in `deleted` or `stored`, so the editor's own row has to do.
    const latest = wanted.get(item) ?? deleted.get(item) ?? stored.get(item) ?? row;
    // A title that has changed meanwhile would make this a conflict, while the run expects none.
    if (latest.title !== row.title) return;
    const change = { unedited: row, opened, isLate: random.chance(50), source: 'editor' as const };
    const image = { ...row, title: ++count };
    expect(table.manager.editElsewhere({ tablePath: NOTES }, { ...change, item: image })).not.toBe('');
    // This also brings a deleted item back into the model, as the editor's save does in the table.
    wanted.set(item, { ...latest, title: count });
  }

  async function expectStored(items: Map<symbol, Item>): Promise<void> {
    stored = items;
    // A copy, so that later steps change `wanted` and leave `stored` as the state to return to.
    wanted = new Map(items);
    deleted = new Map();
    editors = editors.filter(({ item }) => items.has(item));
    expect(await table.stored()).toEqual(byId(items.values()));
    for (const notify of [notifyConflicts, notifyLostAttributes, notifyOpen]) expect(notify).not.toHaveBeenCalled();
    expect(table.queue.getState().enqueued).toEqual([]);
  }

  async function save(): Promise<void> {
    const [before, known] = [stored, new Set(table.history.getState().entries[NOTES])];
    await table.save();
    await expectStored(wanted);
    if (random.chance(70)) return;
    // Entries that were there before the save are left out, so undoing the rest must lead back to
    // `before`.
    const news = (table.history.getState().entries[NOTES] ?? []).filter(entry => !known.has(entry));
    table.manager.undoAll(news.filter(isUndoable));
    await table.settle();
    await expectStored(before);
  }

  const steps = [
    () => table.fetch(random.pick(REQUESTS)),
    () => withRow(edit),
    () => withRow(edit),
    () => withRow((row, item) => void editors.push({ item, row, opened: table.opened(String(row.id)) })),
    saveEditor,
    () =>
      withRow((row, item) => {
        table.manager.deleteRows(NOTES, [row]);
        // An item that was only added has nothing stored to delete, so it just leaves the model.
        if (stored.has(item)) deleted.set(item, wanted.get(item)!);
        wanted.delete(item);
      }),
    () => table.add(newItem(`new${++count}`)) && wanted.set(Symbol(count), newItem(`new${count}`)),
    () => {
      table.manager.discardAll(NOTES);
      // Open editors stay, so one may save later from a row that shows changes discarded by now.
      wanted = new Map(stored);
      deleted = new Map();
    },
    save,
  ];
  for (let step = 0; step < STEPS; step++) await random.pick(steps)();
  await save();
});

test.each([
  { event: 'discarded', takeBack: async () => table.manager.discardAll(NOTES) },
  {
    event: 'undone',
    takeBack: async () => {
      await table.save();
      table.manager.undoAll(table.history.getState().entries[NOTES]!);
      await table.settle();
    },
  },
])('an editor does not expect a change in the table that was $event since it opened', async ({ takeBack }) => {
  table = await openEditedTable([newItem('a')]);
  table.edit('a', { owner: 'me', status: 'done' });
  // The editor opens while owner and status still wait, so its row has values that the table will
  // not keep.
  const [unedited, opened] = [table.row('a'), table.opened('a')];
  await takeBack();
  await table.fetch({ sql: 'SELECT id, title FROM notes' });
  const edit = { item: { ...unedited, title: 'Mine' }, unedited, opened, source: 'editor' as const };
  table.manager.editElsewhere({ tablePath: NOTES }, edit);
  await table.save();
  // Only the title comes from the editor: status is "open" again and there is no owner, though the
  // unedited row had "done" and "me".
  expect(await table.stored()).toEqual({ a: { ...newItem('a'), title: 'Mine' } });
});
