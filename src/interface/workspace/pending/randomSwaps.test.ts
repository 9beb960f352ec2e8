/*
 * Checks that a user's change never ends up in a different item when somebody else exchanges items
 * between keys. Edited texts begin with the pet of the row they were made in, so a stored item
 * reveals a foreign change by itself. Random actions queue, discard, save and undo changes, read
 * pages or answer conflicts, and now and then two items trade places. The stored table is examined
 * after every step.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { SampleRandom } from '../../../../test/support/samples/SampleRandom';
import type { OpenedItem } from '../../../shared/protocol/windows';
import type { Item } from '../../../shared/values';
import { isUndoable } from '../history/useItemHistory';
import { notifyConflicts } from './notices/notifyConflicts';
import { waitingConflicts } from './notices/waitingConflicts';

vi.mock('../../state/Notifications');
// The mock records its calls, from which an action below takes the conflicts and the callback that
// decides them.
vi.mock('./notices/notifyConflicts');
vi.mock('./notices/notifyLostAttributes');
vi.mock('./notices/notifyOpen');

const STEPS = 60;
const IDS = ['a', 'b', 'c', 'd', 'e'];
/**
 * Pages of different extent: the filter narrows the rows to one pet, and the statement names
 * neither remark nor note.
 */
const REQUESTS = [
  undefined,
  { params: { TableName: 'notes', FilterExpression: 'pet = :pet', ExpressionAttributeValues: { ':pet': 'Rex' } } },
  { sql: 'SELECT id, pet, owner, "work", phone, status FROM notes' },
];

/**
 * Used as a map callback, so the index chooses the key: Luna at index 1 gets id "b" and owner "of
 * Luna". Three items leave "d" and "e" free to move to.
 */
const itemOf = (pet: string, index: number): Item => {
  const own = { pet, owner: `of ${pet}`, work: `for ${pet}`, phone: `at ${pet}` };
  return { id: IDS[index]!, ...own, remark: '', status: 'planned' };
};

let table: Awaited<ReturnType<typeof openEditedTable>>;
// Without this, lastCall could still hold a callback that belongs to the table of the previous
// run.
beforeEach(() => vi.clearAllMocks());
afterEach(() => table.close());

test.each([5, 9, 11, 21, 28, 61, 118, 1148, 1443, 3029, 6050])(
  'a change stays with its item, whatever others put in its place (%i)',
  async seed => {
    const random = new SampleRandom(seed);
    table = await openEditedTable(['Rex', 'Luna', 'Max'].map(itemOf));
    /** Editors that stand open. */
    const editors: { row: Item; opened: OpenedItem }[] = [];
    let count = 0;
    // Takes the pet from the row as the user saw it, not from what is stored under that key by
    // now. The counter makes texts differ, as in "Rex 12".
    const change = (row: Item): Item => ({ ...row, [random.pick(['status', 'note'])]: `${row.pet} ${++count}` });

    const actions = [
      (row: Item) => table.manager.enqueue(NOTES, 'PUT', change(row), true, row),
      (row: Item) => table.manager.enqueue(NOTES, 'PUT', { ...row, id: random.pick(IDS) }, true, row),
      (row: Item) => table.manager.discardRow(NOTES, row),
      (row: Item) => editors.push({ row, opened: table.opened(String(row.id)) }),
      () => {
        // Taking index 0 or 1 closes editors out of order. Past the end, splice gives an empty
        // list, and the default leaves row and opened undefined, so nothing is edited.
        const [{ row, opened } = {}] = editors.splice(random.pick([0, 1]), 1);
        const edit = { isLate: random.chance(50), source: 'grid' as const };
        if (row && opened)
          table.manager.editElsewhere({ tablePath: NOTES }, { item: change(row), unedited: row, opened, ...edit });
      },
      () => table.fetch(random.pick(REQUESTS)),
      () => table.fetch(),
      () => table.save(),
      () => table.save(),
      () => {
        // Before the first conflict there is no last call, so the list is empty and decide is
        // undefined.
        const [conflicts = [], decide] = vi.mocked(notifyConflicts).mock.lastCall ?? [];
        const open = waitingConflicts(conflicts, table.queue.getState(), table.tab());
        // Who is told that it may be another item does not want the change there.
        decide?.(open.some(({ isOther, stored }) => isOther || !stored) ? 'theirs' : 'mine');
      },
      () => {
        const entry = random.pick((table.history.getState().entries[NOTES] ?? []).filter(isUndoable));
        if (entry) table.manager.undo(entry);
      },
    ];

    // Both puts use the items read at the start, so overwriting the second key loses nothing. If
    // "a" goes to the free key "d", "a" is removed and the item has merely moved.
    async function swapAsSomebodyElse(): Promise<void> {
      const stored = await table.stored();
      const [one, other] = [random.pick(Object.keys(stored)), random.pick(IDS)];
      if (one === other) return;
      await table.put({ ...stored[one]!, id: other });
      if (stored[other]) await table.put({ ...stored[other], id: one });
      else await table.remove(one);
    }

    for (let step = 0; step < STEPS; step++) {
      const row = random.pick(table.rows());
      if (row) await random.pick(actions)(row);
      else await table.fetch();
      await table.settle();
      // Comes after everything has settled, so the page may still show the former places when the
      // next action picks a row.
      if (random.chance(25)) await swapAsSomebodyElse();
      for (const { pet, status, note = '' } of Object.values<Item>(await table.stored())) {
        // Cuts the counter off: "Rex 12" becomes "Rex", which is allowed where the pet is Rex and
        // fails in the item of Luna. Untouched items hold "planned" and no note.
        for (const text of [status, note]) expect(['planned', '', pet]).toContain(String(text).replace(/ \d+$/, ''));
      }
    }
  },
);
