/*
 * Checks that a waiting change or an undo goes to the table it was made in, even when the same
 * name leads to another one by the time it is sent. A table rebuilt under its name takes both,
 * however. The tests edit through the manager, save or undo, and compare what the table reached at
 * that moment holds. They share `table`, opened anew before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { requestTableDetails } from '../../state/tabs';
import { notifyOpen } from './notices/notifyOpen';

vi.mock('../../state/Notifications');
vi.mock('./notices/notifyOpen');

let table: Awaited<ReturnType<typeof openEditedTable>>;

beforeEach(async () => {
  table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
});
afterEach(() => table.close());

const storedIds = async () => Object.keys(await table.stored()).join('');

test('a change does not go into a table of the same name that its profile reaches by now', async () => {
  table.manager.deleteRows(NOTES, [table.row('a')]);
  const pointBack = await table.reachOtherTable([{ id: 'a' }]);
  await table.save();
  // The other table has an item a as well, so a deletion sent there would leave an empty string.
  expect(await storedIds()).toBe('a');
  expect(table.textOf(vi.mocked(notifyOpen).mock.lastCall![0])).toMatch(
    /reached another table notes than.*so nothing was sent/,
  );

  // Opened anew, the tab shows the other table. The change moves onto its item, and still belongs to the first.
  requestTableDetails(table.tab());
  await table.settle();
  await table.fetch();
  await table.save();
  expect(await storedIds()).toBe('a');
  pointBack();
  await table.save();
  expect(await storedIds()).toBe('b');
});

test('neither does its undo', async () => {
  table.manager.deleteRows(NOTES, [table.row('a')]);
  await table.save();
  const entry = () => table.history.getState().entries[NOTES]!.at(-1)!;
  const pointBack = await table.reachOtherTable([]);
  table.manager.undo(entry());
  await table.settle();
  expect(await storedIds()).toBe('');
  expect(entry().undoError).toMatch(/so nothing was sent/);
  pointBack();
  table.manager.undo(entry());
  await table.settle();
  // The length does not depend on the order in which the two ids come.
  expect((await storedIds()).length).toBe(2);
});

test('a table that somebody has made anew takes changes and undos, whichever of the two the page knows', async () => {
  table.edit('a', { title: 'First' });
  await table.save();
  await table.rebuild([{ id: 'a', title: 'First' }, { id: 'b' }]);
  await table.fetch();
  table.edit('b', { title: 'Mine' });
  await table.save();
  requestTableDetails(table.tab());
  await table.settle();
  table.edit('b', { title: 'Newer' });
  await table.save();
  // The newest entry stands first, so this takes back the oldest change, the title of a saved
  // before the rebuild.
  table.manager.undo(table.history.getState().entries[NOTES]!.at(-1)!);
  await table.settle();
  expect(await table.stored()).toEqual({ a: { id: 'a' }, b: { id: 'b', title: 'Newer' } });
});
