/*
 * Tests what notices say of undos and when they vanish. A typical test saves edits through the
 * table's manager, then changes the stored items directly, so that a plain undo no longer fits and
 * is refused. The helpers read the history anew at each call, so the order of steps decides which
 * entry an index means.
 */
import { act, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { checkToasts, dismissToast, ToastContainer } from '../../ui';
import { notifyOutcome } from '../bulk/bulkOutcome';
import { UnseenValues } from '../bulk/UnseenValues';
import { windowHistory } from '../history/ItemHistoryContext';
import { isUndoable } from '../history/useItemHistory';

let table: Awaited<ReturnType<typeof openEditedTable>>;

// Notices live outside the rendered tree, so those of one test would otherwise still be there in
// the next.
beforeEach(() => act(() => dismissToast()));
afterEach(() => table.close());

const note = { id: 'a', title: 'Title' };
/**
 * The newest entry comes first: after a save of `a` and then `b`, index 0 is the edit of `b`, and
 * an undo that wrote something puts its own entry before both.
 */
const entries = () => table.history.getState().entries[NOTES] ?? [];
/**
 * The text of all notices runs together without spaces, hence expectations such as "Undo
 * failedItem".
 */
const notices = () => screen.getByLabelText('Notifications').textContent;
const undo = (index: number, force = false) =>
  act(async () => {
    table.manager.undo(entries()[index]!, force);
    await table.settle();
  });
const undoAll = () =>
  act(async () => {
    table.manager.undoAll(entries());
    await table.settle();
  });

/** Opens a table whose items `a` and `b` have got new titles, which somebody has changed since. */
async function openOvertaken(): Promise<void> {
  table = await openEditedTable([note, { id: 'b', title: 'Title' }]);
  render(<ToastContainer />);
  for (const id of ['a', 'b']) table.edit(id, { title: 'Mine' });
  await act(table.save);
  // From here on the history expects "Mine" where the table holds "Theirs", so a plain undo of
  // either edit is refused and a forced one is needed to write "Title".
  for (const id of ['a', 'b']) await table.put({ id, title: 'Theirs' });
}

const clear = () => act(async () => table.history.dispatch({ type: 'CLEAR', tablePath: NOTES }));

test('what is said of a refused undo names the item, and goes with the entry or its refusal', async () => {
  await openOvertaken();
  await undo(0);
  expect(notices()).toContain(`Undo failedItem id="${entries()[0]!.key.id}" changed since`);
  await undo(0, true);
  expect(notices()).not.toContain('failed');
  // The forced undo now stands first and could itself be undone, so the edit that is left is
  // searched for instead of taken by a fixed index.
  await undo(entries().findIndex(entry => isUndoable(entry) && !entry.undoOf));
  expect(notices()).toContain('Use "Force undo"');
  await clear();
  expect(notices()).not.toContain('Force undo');
});

test('what is said of several refused undos goes as soon as the history has not all reasons any more', async () => {
  await openOvertaken();
  await undoAll();
  expect(notices()).toContain('2 of 2 changes were not reverted. The history says why for each');
  // Forces the edit of `a` alone. The reason at `b` stays, but a notice that speaks of both no
  // longer holds.
  await undo(1, true);
  expect(notices()).not.toContain('The history says why');
});

test('a notice that has no way to force the undo says where there is one', async () => {
  await openOvertaken();
  table.manager.deleteRows(NOTES, table.rows());
  await act(table.save);
  // The deletions were recorded later, so the last index is the oldest entry, the edit of `a`,
  // whose item is gone.
  await undo(entries().length - 1);
  expect(notices()).toContain('Use "Force undo" in the history to bring it back');
  expect(screen.queryByRole('button', { name: 'Show Error Details' })).toBeNull();
});

test('who takes an undo back hears that it deletes an item', async () => {
  table = await openEditedTable([note]);
  render(<ToastContainer />);
  table.edit('a', { title: 'Mine' });
  await act(table.save);
  await table.remove('a');
  await undo(0);
  // The item was removed without an entry in the history, so the plain undo is refused, and the
  // forced one has to create it again with its old title.
  await undo(0, true);
  expect(await table.stored()).toEqual({ a: note });
  // Index 0 is now the forced undo. As that created the item, taking it back deletes it.
  await undo(0);
  expect(await table.stored()).toEqual({});
  expect(notices()).toContain('Undo taken back. 1 item was deleted.');
});

test('an undo that cannot be taken back, since the item is gone, can be by force', async () => {
  table = await openEditedTable([note]);
  render(<ToastContainer />);
  table.edit('a', { title: 'Mine' });
  await act(table.save);
  await undo(0);
  await table.remove('a');
  await undo(0);
  expect(notices()).toContain('so nothing was written. Use "Force undo"');
  await undo(0, true);
  expect(await table.stored()).toEqual({ a: { ...note, title: 'Mine' } });
});

test('changes of deleted items are refused in one sentence', async () => {
  await openOvertaken();
  table.manager.deleteRows(NOTES, table.rows());
  await act(table.save);
  // The last two entries are the edits; the newer deletions stand before them and are left out.
  await act(async () => table.manager.undoAll(entries().slice(-2)));
  expect(notices()).toContain('2 changes were not reverted. The history says why for each');
  await clear();
  expect(notices()).not.toContain('The history says why');
});

test.each([
  { way: 'the history was cleared', settle: clear },
  { way: 'the undo was taken back in the history', settle: () => undo(0) },
])('an undo that took newer values is offered to be taken back until $way', async ({ settle }) => {
  await openOvertaken();
  await undo(0, true);
  const isOffered = () => screen.queryByRole('button', { name: 'Take the undo back there' }) !== null;
  expect(isOffered()).toBe(true);
  await settle();
  expect(isOffered()).toBe(false);
});

test('values that were brought back from an undo are not taken again without a word', async () => {
  await openOvertaken();
  await undo(0, true);
  const takeBack = async () => {
    await act(async () => {
      screen.getByRole('button', { name: 'Take the undo back there' }).click();
      await table.settle();
    });
    expect(notices()).toContain('Undo taken back.');
    expect(await table.stored()).toMatchObject({ b: { title: 'Theirs' } });
  };
  await takeBack();
  // Undoes the taking back, so "Title" replaces "Theirs" a second time. No force is needed, since
  // the table holds what the last entry wrote, yet the notice has to name the lost value.
  await undo(0);
  expect(notices()).toContain('The undo replaced or removed newer values: "title" of id="b"');
  await takeBack();
});

test('an undo of one item of a batch leaves the reasons at the others', async () => {
  await openOvertaken();
  table.history.dispatch({ type: 'CLEAR', tablePath: NOTES });
  // The entries are recorded by hand as one batch. Their `after` has "Mine" while the table holds
  // "Theirs", so both undos are refused.
  const entry = { tablePath: NOTES, source: 'bulk', operationType: 'UPDATE', batchId: 'bulk-x' } as const;
  const changed = ['a', 'b'].map((id, index) => {
    const [before, after] = ['Title', 'Mine'].map(title => ({ id, title }));
    return { ...entry, id: `bulk-x-${index}`, key: { id }, before: before!, after: after! };
  });
  table.history.dispatch({ type: 'RECORD', entries: changed });
  await undoAll();
  await undo(0, true);
  // The forced undo adds an entry and marks the one that it undid, so the entry with neither mark
  // belongs to the other item.
  expect(entries().find(({ undoneBy, undoOf }) => !undoneBy && !undoOf)?.undoError).toContain('Force undo');
});

test('what was refused beside a save is told until something else is done', async () => {
  table = await openEditedTable([note]);
  render(<ToastContainer />);
  table.edit('a', { title: 'Mine' });
  await act(table.save);
  table.manager.deleteRows(NOTES, table.rows());
  // Starts the save without waiting for it, so that the undo comes while the deletion of the same
  // row is still under way.
  await act(async () => {
    table.manager.executeAll(NOTES);
    table.manager.undo(entries()[0]!);
  });
  await act(table.settle);
  // It stays, as nobody could read it so fast.
  expect(notices()).toContain('A row was being saved just then');
  await undo(0);
  expect(notices()).not.toContain('being saved');
});

test('an item that got another key counts as one change', async () => {
  table = await openEditedTable([note, { id: 'b' }]);
  render(<ToastContainer />);
  // A new key moves the item from `a` to `c`, which touches two keys but counts once. With the
  // refused change of `b`, the notice says 1 of 2, not of 3.
  table.edit('a', { id: 'c' });
  table.edit('b', { title: 'Mine' });
  await act(table.save);
  await table.put({ id: 'b', title: 'Theirs' });
  await undoAll();
  expect(notices()).toContain('Change reverted.');
  expect(notices()).toContain('1 of 2 changes was not reverted. Item id="b" changed since');
});

test.each([
  { end: 'undone', action: { type: 'MARK_UNDONE', tablePath: NOTES, id: 'bulk-x-0', undoneBy: 'undo' } as const },
  { end: 'cleared', action: { type: 'CLEAR', tablePath: NOTES } as const },
])('a bulk edit does not send the user to changes that are $end', async ({ action }) => {
  table = await openEditedTable();
  render(<ToastContainer />);
  const before = { id: 'a', title: 'Theirs' };
  const after = { id: 'a', title: 'Mine' };
  const change = { id: 'bulk-x-0', tablePath: NOTES, key: { id: 'a' }, before, after } as const;
  // This history is shared by the window and does not belong to the opened table, so entries of
  // the case before have to go.
  windowHistory.dispatch({ type: 'CLEAR', tablePath: NOTES });
  windowHistory.dispatch({ type: 'RECORD', entries: [{ ...change, source: 'bulk', operationType: 'UPDATE' }] });
  // The row was loaded with "Title", but the change replaced "Theirs", a value that the user has
  // not seen. That gives `tell` something to say.
  const unseen = new UnseenValues([note], ['id']);
  const request = { UpdateExpression: 'SET title = :t', ExpressionAttributeValues: { ':t': 'Mine' } };
  unseen.note([{ ...change, source: 'bulk', operationType: 'UPDATE' }], request);
  act(() => unseen.tell());
  const counts = { total: 1, updated: 1, unchanged: 0, created: 0, failed: 0, skipped: 0, unanswered: 0 };
  const outcome = { ...counts, requestId: 'bulk-x', failures: [], cancelled: false, durationMs: 1, left: [] };
  act(() => notifyOutcome(outcome, 'notes', true));
  // This first check shows that both notices stay while the change can still be undone; the same
  // check after the action has to remove them.
  await act(async () => checkToasts());
  expect(notices()).toMatch(/Undo it in the history of notes.*Undo is available in the History panel/);
  windowHistory.dispatch(action);
  await act(async () => checkToasts());
  expect(notices()).not.toContain('History panel');
});

test('notices of an undo name their items, also when there are several', async () => {
  table = await openEditedTable();
  render(<ToastContainer />);
  for (const id of ['a', 'b', 'c']) table.add({ id });
  await act(table.save);
  // Stays unsaved on purpose: the undo of the addition deletes `c` and takes this waiting edit
  // with it.
  table.edit('c', { title: 'Waits' });
  await undo(entries().findIndex(({ key }) => key.id === 'c'));
  expect(notices()).toContain('The undo removed item id="c". What you had not saved there is gone, too.');
  // Deletes `a` and `b`, as `c` is gone already. Undoing their additions then finds no items, and
  // the notice names `b`, the newer one, and counts `a`.
  table.manager.deleteRows(NOTES, table.rows());
  await act(table.save);
  await act(async () => table.manager.undoAll(entries().filter(({ source }) => source === 'editor' && isUndoable)));
  expect(notices()).toContain('The item that this change added (id="b" and 1 other) was deleted since');
});
