/*
 * Plays random edits, saves and undos on a table from openEditedTable and checks what is stored
 * and shown afterwards. The first test keeps a model of the table and of the changes that wait,
 * takes each step on both and compares the two. The tests of undo need no such model: they compare
 * with a snapshot taken before the undo or with the items at the start. They read the history
 * newest first, and let the manager settle before they look at the table. The variable for the
 * open table is shared, so a test has to fill it before the hook closes it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { SampleRandom } from '../../../../test/support/samples/SampleRandom';
import type { Item } from '../../../shared/values';
import { broughtBackIds } from '../history/broughtBackIds';
import { latestChange } from '../history/latestChange';
import { inOrder, otherHalfOf } from '../history/otherHalfOf';
import { isUndoable } from '../history/useItemHistory';
import type { ItemHistoryEntry } from '../types';
import { diffAttributes } from '../updates/diffAttributes';
import { notifyConflicts } from './notices/notifyConflicts';
import { notifyLostAttributes } from './notices/notifyLostAttributes';
import { keysOfWrite } from './queuedWrites';

vi.mock('../../state/Notifications');
// With this mocked, nobody is asked about conflicts; save() reads the arguments of the call and
// gives the user's answer itself.
vi.mock('./notices/notifyConflicts');
vi.mock('./notices/notifyLostAttributes');

const STEPS = 50;
/**
 * Tests that store the first three of these leave one key free, so that both free and taken keys
 * come up often.
 */
const IDS = ['a', 'b', 'c', 'd'];
const NAMES = ['title', 'total', '__sorvanta__deleted'];

/** By attribute: the value that the user wants, and the one that was in its place when the user said so. */
type Change = Map<string, { wanted: number | undefined; seen: Item[string] | undefined }>;

let table: Awaited<ReturnType<typeof openEditedTable>>;
afterEach(() => table.close());

/**
 * A wanted value of undefined drops the attribute: { id: 'a', title: 0 } with title undefined and
 * total 2 becomes { id: 'a', total: 2 }. Without an item the result has only the wanted values,
 * hence no id, which save() relies on.
 */
function withChange(item: Item | undefined, change: Change = new Map()): Item {
  const names = Object.entries(item ?? {}).filter(([name]) => !change.has(name));
  const wanted = Array.from(change, ([name, { wanted }]) => [name, wanted] as const);
  return Object.fromEntries([...names, ...wanted].filter(([, value]) => value !== undefined)) as Item;
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])('whatever happens, the grid shows the table with what waits (%i)', async seed => {
  const random = new SampleRandom(seed);
  // The model of what the table holds. Whatever writes to the table behind the user's back must
  // change this map too, or the comparisons fail.
  const stored = new Map(IDS.slice(0, 3).map((id): [string, Item] => [id, { id, title: 0 }]));
  /** What waits to be saved. */
  const added = new Map<string, Item>();
  // Changes are kept by attribute and not as whole items, so that what somebody else writes to
  // other attributes still shows through.
  const changed = new Map<string, Change>();
  /** With the changes that waited before. */
  const deleted = new Map<string, Change | undefined>();
  /** The items as they were when the user changed them. */
  const origins = new Map<string, Item | undefined>();
  table = await openEditedTable([...stored.values()]);

  const anyId = () => String(random.pick(table.rows()).id);
  // Searches the parameters of the queued writes as text. The closing quote in the pattern makes
  // it match whole ids only.
  const isWaiting = (id: string) =>
    table.manager.getEnqueuedByTable(NOTES).some(({ params }) => JSON.stringify(params).includes(`"id":"${id}"`));
  // Stops at the first map that had the id, which is enough as long as an id waits in one of the
  // three at most. That is why the steps call this before they file an id elsewhere.
  const forget = (id: string) => [added, changed, deleted].some(waiting => waiting.delete(id));

  // What the tab has loaded, which can differ from the model after somebody else's write. The
  // user's edits are judged by this one.
  const loadedItem = (id: string) => [...(table.tab().data?.Items ?? [])].find(item => item.id === id);

  function edit(): void {
    const id = anyId();
    const name = random.pick(NAMES);
    const wanted = random.pick([1, 2, undefined]);
    const isSame = table.row(id)[name] === wanted;
    // A refused edit leaves the one before it.
    if (!table.edit(id, { [name]: wanted }) && isWaiting(id)) return;
    const loaded = loadedItem(id);
    const item = added.get(id);
    // An edit of a row that waits for its deletion goes on from the change that waited before the
    // deletion. The copy keeps the old map untouched.
    const change: Change = new Map(changed.get(id) ?? deleted.get(id));
    // The loop below fills in what was seen. An edit to the value that the row already shows adds
    // nothing.
    if (!isSame) change.set(name, { wanted, seen: undefined });
    forget(id);
    // An item that is not stored yet has nothing to be compared with, so the edit goes straight
    // into it.
    if (item) {
      added.set(id, withChange(item, change));
      return;
    }
    // Measures the whole change anew against the loaded item. With title 0 loaded and 1 wanted, 0
    // is noted as seen; with 1 loaded already, the attribute leaves the change. The change may end
    // up empty, which save() handles like any other.
    for (const [each, { wanted }] of change) {
      if (loaded?.[each] === wanted) change.delete(each);
      else change.set(each, { wanted, seen: loaded?.[each] });
    }
    changed.set(id, change);
    origins.set(id, loaded);
  }

  function add(): void {
    const item = { id: random.pick(IDS), title: 7 };
    if (table.add(item)) added.set(item.id, item);
  }

  function remove(): void {
    const id = anyId();
    table.manager.deleteRows(NOTES, [table.row(id)]);
    const isNew = added.has(id);
    const change = changed.get(id) ?? deleted.get(id);
    forget(id);
    // Deleting an added item leaves nothing to save. For a stored one the earlier change is kept,
    // because discarding the deletion brings it back.
    if (!isNew) deleted.set(id, change);
  }

  function discard(): void {
    const id = anyId();
    table.manager.discardRow(NOTES, table.row(id));
    const change = deleted.get(id);
    forget(id);
    if (change) changed.set(id, change);
  }

  async function writeAsSomebodyElse(): Promise<void> {
    const id = random.pick(IDS);
    if (random.chance(25)) {
      stored.delete(id);
      await table.remove(id);
    } else {
      // The values 3 and 4 are never wanted by the user in this test, so a write by somebody else
      // cannot pass for the user's own. If the item is gone, this creates it anew.
      const item = { ...stored.get(id), id, [random.pick(NAMES)]: random.pick([3, 4]) };
      stored.set(id, item);
      await table.put(item);
    }
  }

  async function save(): Promise<void> {
    vi.mocked(notifyConflicts).mockClear();
    // Taken before the save, because an item that turns out to be gone has to be rebuilt from what
    // the user last saw of it.
    const last = new Map(IDS.map(id => [id, loadedItem(id) ?? origins.get(id)]));
    await table.save();
    // The mock was cleared above, so without a conflict in this save there is no last call and the
    // defaults apply.
    const [conflicts = [], decide] = vi.mocked(notifyConflicts).mock.lastCall ?? [];
    const winner = random.pick(['mine', 'theirs'] as const);
    decide?.(winner);
    await table.settle();
    // Inside this loop, stored is the item that the conflict reports and hides the model's map of
    // the same name.
    for (const { write, stored, names } of conflicts) {
      const id = String(keysOfWrite(write)[0]!.id);
      const change = changed.get(id)!;
      // The item is gone from the table. If the user's side wins, it comes back as an added item
      // with the change in it; otherwise the change is dropped.
      if (!stored) {
        changed.delete(id);
        if (winner === 'mine') added.set(id, withChange(last.get(id), change));
      }
      // The user's side keeps the wanted value but now counts the stored one as seen, so the next
      // save may replace it. The other side gives up only the attributes in conflict.
      for (const name of stored ? names : []) {
        if (winner === 'theirs') change.delete(name);
        else change.set(name, { wanted: change.get(name)!.wanted, seen: stored?.[name] });
      }
    }
    for (const id of changed.keys()) origins.set(id, stored.get(id));
    // An id with no write left in the queue counts as saved, and only then does the model take
    // over its change. The others keep waiting for a later save.
    for (const id of IDS.filter(id => !isWaiting(id))) {
      for (const [name, { wanted, seen }] of changed.get(id) ?? []) {
        // With 0 seen and 1 wanted, the table may hold either just before the write. A 3 from
        // somebody else fails here, since it should have come up as a conflict.
        expect([wanted, seen], 'nothing is replaced unseen').toContain(stored.get(id)?.[name]);
      }
      // An empty change on an item that somebody else deleted gives an object without id, which
      // must not be stored.
      const item = added.get(id) ?? withChange(stored.get(id), changed.get(id));
      if (deleted.has(id)) stored.delete(id);
      else if (item.id) stored.set(id, item);
      forget(id);
    }
    expect(await table.stored()).toEqual(Object.fromEntries(stored));
  }

  async function compareWithTable(): Promise<void> {
    await table.fetch();
    for (const id of changed.keys()) origins.set(id, loadedItem(id) ?? origins.get(id));
    const rows = table.rows();
    // Added items come first in the grid. Comparing sets leaves their order open.
    expect(new Set(rows.slice(0, added.size))).toEqual(new Set(added.values()));
    // Rows that wait for their deletion are still shown, with the change that they had before it.
    expect(Object.fromEntries(rows.slice(added.size).map(row => [row.id, row]))).toEqual(
      Object.fromEntries(
        Array.from(stored, ([id, item]) => [id, withChange(item, changed.get(id) ?? deleted.get(id))]),
      ),
    );
  }

  for (let step = 0; step < STEPS; step++) {
    // The other steps may pick a row, so an empty grid allows nothing but adding.
    const steps = table.rows().length > 0 ? [edit, edit, add, remove, discard, writeAsSomebodyElse, save] : [add];
    await random.pick(steps)();
    if (random.chance(50)) await compareWithTable();
  }
});

test.each([1, 2, 3, 4, 5, 6, 7, 8])('an undo of everything finds every item, whatever keys it had (%i)', async seed => {
  const random = new SampleRandom(seed);
  const items = IDS.slice(0, 3).map((id): Item => ({ id, title: 0 }));
  table = await openEditedTable(items);
  for (let step = 0; step < 15; step++) {
    const other = random.pick(IDS);
    const row = random.pick([...table.rows(), undefined]);
    const steps = [
      () => table.edit(String(row?.id), { title: step }),
      () => table.edit(String(row?.id), { id: other }),
      () => table.manager.deleteRows(NOTES, [row!]),
    ];
    if (row) random.pick(steps)();
    else table.add({ id: other });
    if (random.chance(30)) await table.save();
  }
  // Only saved changes are in the history, so what still waits has to go before the undo.
  table.manager.discardAll(NOTES);
  table.manager.undoAll(table.history.getState().entries[NOTES] ?? []);
  await table.settle();
  expect(await table.stored()).toEqual(Object.fromEntries(items.map(item => [item.id, item])));
});

test.each([1, 2, 3, 4, 5, 6, 7, 8])('an undo that is undone leaves the table as it was (%i)', async seed => {
  const random = new SampleRandom(seed);
  table = await openEditedTable(IDS.slice(0, 3).map((id): Item => ({ id, title: 0 })));
  const steps = [
    (id: string) => table.edit(id, { [random.pick(NAMES)]: random.pick([1, 2, undefined]) }),
    (id: string) => table.edit(id, { id: random.pick(IDS) }),
    (id: string) => table.manager.deleteRows(NOTES, [table.row(id)]),
    () => table.add({ id: random.pick(IDS), title: 7 }),
    () => table.put({ id: random.pick(IDS), [random.pick(NAMES)]: random.pick([3, 4]) }),
    () => table.remove(random.pick(IDS)),
  ];
  for (let step = 0; step < 40; step++) {
    const rows = table.rows();
    if (rows.length > 0) await random.pick(steps)(String(random.pick(rows).id));
    if (random.chance(50)) continue;
    await table.save();
    table.manager.discardAll(NOTES);
    await table.fetch();
    const entries = () => table.history.getState().entries[NOTES] ?? [];
    const before = await table.stored();
    const known = entries();
    const undoable = known.filter(isUndoable);
    if (undoable.length === 0) continue;
    table.manager.undo(random.pick(undoable), random.chance(50));
    await table.settle();
    // New entries stand at the front, so the growth in length tells how many the undo has added.
    // None means that it did not go through.
    const news = entries().slice(0, entries().length - known.length);
    if (news.length === 0) continue;
    // Where the undo added two halves of a change of key, either one must be enough to take back
    // both.
    table.manager.undo(random.pick(news));
    await table.settle();
    expect(await table.stored()).toEqual(before);
    expect(Object.fromEntries(table.rows().map(row => [row.id, row]))).toEqual(before);
  }
});

test.each([1, 2, 3, 4, 5, 6])('an undo takes back its change and no other, in whatever order (%i)', async seed => {
  const random = new SampleRandom(seed);
  // An item keeps its name, whatever key it has.
  table = await openEditedTable(IDS.slice(0, 3).map((id): Item => ({ id, name: id, title: 0 })));
  const entries = () => table.history.getState().entries[NOTES] ?? [];
  const storedByName = async () => {
    const stored: Item[] = Object.values(await table.stored());
    return new Map(stored.map(item => [item.name, item]));
  };

  async function change(step: number): Promise<void> {
    const id = String(random.pick([...table.rows(), { id: '' }]).id);
    const other = random.pick(IDS);
    const steps = [
      () => table.edit(id, { title: step }),
      () => table.edit(id, { id: other }),
      () => table.edit(id, { id: other }),
      () => table.manager.deleteRows(NOTES, [table.row(id)]),
      () => table.add({ id: other, name: `new ${step}`, title: step }),
      () => table.remove(other),
    ];
    // Without a row only the last two steps work, as they need no existing id.
    await random.pick(id ? steps : steps.slice(-2))();
    await table.save();
    table.manager.discardAll(NOTES);
  }

  async function undo({ id, undoError }: ItemHistoryEntry): Promise<void> {
    // Looked up again at each call, because undoneBy is to be read as it stands after the undo.
    const entry = () => entries().find(each => each.id === id)!;
    const other = otherHalfOf(entry(), table.history.getState());
    const before = await storedByName();
    vi.mocked(notifyLostAttributes).mockClear();
    table.manager.undo(entry(), undoError !== undefined && random.chance(70));
    await table.settle();
    const after = await storedByName();
    // The map holds one item per name, so it would be smaller than the table if a move had left a
    // copy behind.
    expect(after.size, 'no item stands twice').toBe(Object.keys(await table.stored()).length);
    if (!entry().undoneBy) {
      expect(after).toEqual(before);
      return;
    }
    // For a change of key, the first half is the new place and the second the old one. Any other
    // change has a single entry that serves as both.
    const [came, went = came] = other ? inOrder(entry(), other) : [entry()];
    const former = went.before;
    const changes = diffAttributes(came.after, former).map(({ attribute, after }) => [attribute, after]);
    // Compares only the attributes that the change had touched, since later changes to the others
    // must survive the undo.
    if (former) expect(after.get(former.name)).toMatchObject(Object.fromEntries(changes));
    else expect(after.has(came.after!.name)).toBe(false);
    if (vi.mocked(notifyLostAttributes).mock.calls.length > 0) return;
    const changed = new Set([came, went].flatMap(half => [half.before?.name, half.after?.name]));
    for (const [name, item] of before) if (!changed.has(name)) expect(after.get(name)).toEqual(item);
  }

  for (let step = 1; step < 30; step++) {
    await change(step);
    while (random.chance(50) && entries().some(isUndoable)) await undo(random.pick(entries().filter(isUndoable)));
    await table.fetch();
  }
});

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'changed keys that are taken back in any order leave none in between (%i)',
  async seed => {
    const random = new SampleRandom(seed);
    const items = IDS.slice(0, 3).map((id): Item => ({ id, name: id }));
    table = await openEditedTable(items);
    for (let step = 0; step < 12; step++) {
      const id = String(random.pick([...table.rows(), { id: '' }]).id);
      const other = random.pick(IDS);
      if (!id) table.add({ id: other, name: `new ${step}` });
      else if (random.chance(30)) table.manager.deleteRows(NOTES, [table.row(id)]);
      else table.edit(id, { id: other });
      await table.save();
      table.manager.discardAll(NOTES);
    }
    const open = () =>
      (table.history.getState().entries[NOTES] ?? []).filter(entry => isUndoable(entry) && !entry.undoOf);
    // An undo that is refused leaves its entry open, so the count keeps the loop from running
    // forever.
    for (let left = 60; left > 0 && open().length > 0; left--) {
      table.manager.undo(random.pick(open()));
      await table.settle();
    }
    // Some may wait for others that nobody can take back without force.
    expect(items).toEqual(expect.arrayContaining(Object.values(await table.stored())));
  },
);

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'the changes of one user are undone when the history says so, and all of them one after the other (%i)',
  async seed => {
    const random = new SampleRandom(seed);
    const items: Item[] = [{ id: 'a', name: 'a', title: 0, total: 0 }];
    table = await openEditedTable(items);
    const entries = () => table.history.getState().entries[NOTES] ?? [];
    /** The number that a change has written, by the id of its entry. No other change writes the same. */
    const written = new Map<string, number>();

    async function change(step: number): Promise<void> {
      // Listing the rows twice makes a new item rarer: with one row, the chance is one in three.
      const row = random.pick([...table.rows(), ...table.rows(), undefined]);
      const id = String(row?.id);
      // Where another item stood, an undo may find the place taken.
      const key = `${row?.name}${random.pick(['', 1, 2])}`;
      const name = random.pick(['title', 'total']);
      const steps = [
        () => table.edit(id, { [name]: step }),
        () => table.edit(id, { [name]: step }),
        () => table.edit(id, { id: key }),
        () => table.edit(id, { id: key, [name]: step }),
        () => table.manager.deleteRows(NOTES, [row!]),
      ];
      const known = entries().length;
      if (row) random.pick(steps)();
      else table.add({ id: `new ${step}`, name: `new ${step}`, title: step });
      await table.save();
      // Remembers the step number only for entries whose new image contains it; a deletion has no
      // such image and a mere change of key writes no number.
      for (const { id, after = {} } of entries().slice(0, entries().length - known)) {
        if (Object.values(after).includes(step)) written.set(id, step);
      }
    }

    async function undo(changes: readonly ItemHistoryEntry[]): Promise<boolean> {
      const known = entries().length;
      table.manager.undoAll(changes);
      await table.settle();
      const stored: Item[] = Object.values(await table.stored());
      const values = stored.flatMap(item => Object.values(item));
      const broughtBack = broughtBackIds(entries());
      const undone = entries().filter(({ id, undoneBy }) => undoneBy && !broughtBack.has(id));
      // Once a change is undone, its number must be gone from the table, unless the change was
      // brought back. Entries that wrote no number look for a word that no item holds.
      for (const { id } of undone) expect(values).not.toContain(written.get(id) ?? 'nothing');
      return entries().length > known;
    }

    for (let step = 1; step < 20; step++) {
      const open = entries().filter(isUndoable);
      if (open.length === 0 || random.chance(60)) await change(step);
      else if (random.chance(70)) await undo([random.pick(open)]);
      else expect(await undo(open.slice(0, 1))).toBe(true);
    }
    // Every round must add to the history; a refused undo fails the test here instead of repeating
    // endlessly.
    while (latestChange(entries()).length > 0) expect(await undo(latestChange(entries()))).toBe(true);
    expect(await table.stored()).toEqual(Object.fromEntries(items.map(item => [item.id, item])));
  },
);
