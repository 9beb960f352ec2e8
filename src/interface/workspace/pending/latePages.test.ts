import { afterEach, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { SampleRandom } from '../../../../test/support/samples/SampleRandom';
import { type Item, itemToAttributeValues, losslessEquals } from '../../../shared/values';

vi.mock('../../state/Notifications');
vi.mock('./results/notifyConflicts');
vi.mock('./results/notifyLostAttributes');

const STEPS = 40;
const IDS = ['a', 'b', 'c', 'd'];

let table: Awaited<ReturnType<typeof openEditedTable>>;
afterEach(() => table.close());

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'however old a page is, the grid shows what the user has saved (%i)',
  async seed => {
    const random = new SampleRandom(seed);
    table = await openEditedTable(IDS.slice(0, 3).map(id => ({ id, title: 0 })));
    const states = [await table.stored()];
    /** The ids of items that nobody else has changed since the user did. */
    const mine = new Set<string>();

    const anyRow = () => random.pick([...table.rows(), { id: 'a' }]);
    const steps = {
      edit: () => table.edit(String(anyRow().id), { [random.pick(['title', 'total'])]: random.pick([1, 2, 3]) }),
      add: () => table.add({ id: random.pick(IDS), title: 9 }),
      remove: () => table.manager.deleteRows(NOTES, [anyRow()]),
      undo: () => table.manager.undoAll(table.history.getState().entries[NOTES]?.slice(0, 1) ?? []),
    };

    async function writeAsSomebodyElse(): Promise<void> {
      const id = random.pick(IDS);
      if (random.chance(30)) await table.remove(id);
      else await table.put({ id, title: random.pick([0, 1, 2, 3]) });
      mine.delete(id);
    }

    async function change(): Promise<void> {
      const before = await table.stored();
      random.pick(Object.values(steps))();
      await table.save();
      table.manager.discardAll(NOTES);
      const after = await table.stored();
      for (const id of IDS) if (!losslessEquals(before[id], after[id])) mine.add(id);
    }

    async function receiveOldPage(): Promise<void> {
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
        expect(rows.filter(row => row.id === id)).toEqual(stored[id] ? [stored[id]] : []);
      }
    }

    for (let step = 0; step < STEPS; step++) {
      await (random.chance(20) ? writeAsSomebodyElse() : change());
      states.push(await table.stored());
      if (random.chance(60)) await receiveOldPage();
    }
  },
);
