/*
 * Tests the history modal together with a real history store, while undo and undoAll are mocks. A
 * press is therefore judged by the entries handed to the mocks, and nothing is undone unless a
 * test dispatches the outcome itself. Entries are recorded oldest first and shown newest first,
 * which is why the expected ids come in reverse. Tests about moving rows or ageing groups replace
 * the clock, and each fakes just what it needs.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ordersTab } from '../../../../test/support/ordersTab';
import type { UpdatesManager } from '../types';
import { createItemHistoryStore, ItemHistoryContext } from './ItemHistoryContext';
import { ItemHistoryModal } from './ItemHistoryModal';
import type { NewHistoryEntry } from './itemHistoryReducer';

const tab = ordersTab();
/**
 * By default an undoable change of one attribute, total from 1 to 2. The given fields come last
 * and win, even when they are undefined, which is how a test takes "before" or "after" away.
 */
const change = (id: string, fields: Partial<NewHistoryEntry> = {}): NewHistoryEntry => ({
  id,
  tablePath: tab.tablePath,
  source: 'grid',
  operationType: 'PUT',
  key: { id },
  before: { id, total: 1 },
  after: { id, total: 2 },
  ...fields,
});

// A new store starts from what is in the storage and writes each change back, so entries of one
// test would turn up in the next.
beforeEach(() => localStorage.clear());
// Also runs after a failed test, which would otherwise leave its stopped clock to the others.
afterEach(() => vi.useRealTimers());

/**
 * The store is filled before the first draw, so the initial entries do not count as having just
 * moved the rows.
 */
function openHistory(entries: NewHistoryEntry[]) {
  const store = createItemHistoryStore();
  store.dispatch({ type: 'RECORD', entries });
  const manager = { undo: vi.fn(), undoAll: vi.fn() };
  const updatesManager = manager as unknown as UpdatesManager;
  const historyOf = (tablePath: string) => (
    <ItemHistoryContext value={store}>
      <ItemHistoryModal isVisible onClose={() => {}} tab={{ ...tab, tablePath }} updatesManager={updatesManager} />
    </ItemHistoryContext>
  );
  const view = render(historyOf(tab.tablePath));
  // Finds a row by the title of its key text. Rows with a statement have no such title and cannot
  // be found this way.
  const entry = (id: string) => {
    const key = screen.getByTitle(`id="${id}"`);
    return within(key.closest('li')!);
  };
  // Draws the same mounted modal for another table, so its state lives on.
  const goTo = (tablePath: string) => view.rerender(historyOf(tablePath));
  return { store, manager, entry, goTo, user: userEvent.setup() };
}

test('the last change is taken back with everything that was written together with it', async () => {
  const { manager, store, goTo, user } = openHistory([
    change('older'),
    change('a', { batchId: 'x' }),
    change('b', { batchId: 'x', undoneBy: 'y' }),
    change('c', { batchId: 'x' }),
    change('d', { operationType: 'PARTIQL', note: 'PartiQL ran.', key: {} }),
  ]);
  // Undoable are "older", "a" and "c": "b" is undone already and "d" has only a note.
  expect(screen.getByText('5 entries, 3 undoable')).toBeTruthy();
  expect(screen.getByText(/^One of the newest changes cannot be undone here/)).toBeTruthy();
  await user.click(screen.getByRole('button', { name: 'Undo last (2 items)' }));
  // Only "c" and "a" are left of batch x, the newest first. "d" is newer but is passed over, which
  // the warning above counts as one.
  expect(manager.undoAll.mock.lastCall![0].map(({ id }: { id: string }) => id)).toEqual(['c', 'a']);

  await user.click(screen.getByRole('button', { name: 'Clear' }));
  expect(store.getState().entries).toEqual({});
  expect(screen.getByText('The history was cleared')).toBeTruthy();
  // The modal remembers which table was cleared, so another empty table must not claim that it
  // was.
  goTo('work#eu-west-1#Users');
  expect(screen.getByText('No changes recorded yet')).toBeTruthy();
});

test('what was undone together is brought back together', async () => {
  const undos = ['a', 'b'].map(id => change(`undo ${id}`, { batchId: 'run', source: 'undo', undoOf: id }));
  const { manager, store, user } = openHistory([
    change('a', { undoneBy: 'x' }),
    change('b', { undoneBy: 'x' }),
    ...undos,
  ]);
  // A later undo of a single change does not hide the two that ran together.
  act(() => store.dispatch({ type: 'RECORD', entries: [change('single', { source: 'undo', undoOf: 'older' })] }));
  await user.click(screen.getByRole('button', { name: 'Take the undos back' }));
  expect(manager.undoAll.mock.lastCall![0].map(({ id }: { id: string }) => id)).toEqual(['undo b', 'undo a']);
  // A new change of the user ends the offer.
  act(() => store.dispatch({ type: 'RECORD', entries: [change('c')] }));
  expect(screen.queryByRole('button', { name: 'Take the undos back' })).toBeNull();
});

// Undoing a changed key writes two entries, one that puts the item back and one that deletes the
// other. Both undo "move" in the same run, so they count as one change, and the offer for several
// undos stays away.
test('a changed key is one change', () => {
  const undo = { batchId: 'run', source: 'undo', undoOf: 'move' } as const;
  openHistory([
    change('move', { undoneBy: 'undo' }),
    change('undo', { ...undo, before: undefined }),
    change('undo-1', { ...undo, operationType: 'DELETE', after: undefined }),
  ]);
  expect(screen.queryByText(/were undone together/)).toBeNull();
  expect(screen.getByText('3 entries, 1 undoable change')).toBeTruthy();
});

// A chain of three: "undo" reverts "first", and "redo" reverts "undo". Only "first" is in force
// again, so only its row says so.
test('a change whose undo was taken back is not called undone', () => {
  const { entry } = openHistory([
    change('first', { undoneBy: 'undo' }),
    change('undo', { source: 'undo', undoOf: 'first', undoneBy: 'redo' }),
    change('redo', { source: 'undo', undoOf: 'undo' }),
  ]);
  expect(entry('undo').getByText('undone')).toBeTruthy();
  expect(entry('first').getByText('undone, undo taken back')).toBeTruthy();
});

test('"Undo last" goes on to earlier changes, and takes what was brought back as a change', async () => {
  // Each undo gets a run of its own, as if the changes had been undone one by one.
  const undoOf = (id: string, fields: Partial<NewHistoryEntry> = {}) =>
    change(`of ${id}`, { batchId: `run ${id}`, source: 'undo', undoOf: id, ...fields });
  const { manager, store, user } = openHistory([
    change('a', { batchId: 'x' }),
    change('b', { batchId: 'x' }),
    change('c', { batchId: 'x', undoneBy: 'y' }),
    undoOf('c'),
    change('d', { undoneBy: 'y' }),
    undoOf('d'),
  ]);
  const undoLast = async (name: string) => {
    await user.click(screen.getByRole('button', { name }));
    return manager.undoAll.mock.lastCall![0].map(({ id }: { id: string }) => id);
  };
  // From the newest on, the undos and the undone "d" and "c" are passed over, which leaves "b" and
  // "a" of batch x.
  expect(await undoLast('Undo last (2 items)')).toEqual(['b', 'a']);
  // The undo of an undo brings "d" back, so it counts as a change again and is the next to go.
  act(() => store.dispatch({ type: 'RECORD', entries: [undoOf('of d')] }));
  expect(await undoLast('Undo last')).toEqual(['of of d']);
});

test('the history says what it no longer holds', async () => {
  // Has to be there before openHistory, because the store loads its state when it is made.
  localStorage.setItem(`sorvanta.droppedHistory:${tab.tablePath}`, '{"":1000,"x":1998}');
  const { user } = openHistory([change('a', { batchId: 'x' }), change('b', { batchId: 'x', undoneBy: 'y' })]);
  expect(screen.getByText(/^1,998 of the items changed together last can no longer be undone/)).toBeTruthy();
  // The sum over all batches, 1,000 + 1,998, whereas the warning counts only those of batch x.
  expect(screen.getByText('2,998 more entries were dropped to make room.')).toBeTruthy();
  await user.click(screen.getByRole('button', { name: 'Clear' }));
  // This text needs an empty list and no dropped entries, so clearing has to forget the dropped
  // ones too.
  expect(screen.getByText('The history was cleared')).toBeTruthy();
});

test('an entry offers what can be done with it', async () => {
  const { manager, store, entry, user } = openHistory([
    change('a'),
    change('b', { afterUnknown: true, after: undefined }),
  ]);
  expect(entry('b').queryByRole('button', { name: 'Visual diff' })).toBeNull();
  // The entry of the undo may have come to the place of the second click.
  await user.dblClick(entry('a').getByRole('button', { name: 'Undo' }));
  // One call in all: the second click of the double click did nothing.
  expect(manager.undo.mock.calls).toMatchObject([[{ id: 'a' }]]);

  act(() => store.dispatch({ type: 'UNDO_FAILED', tablePath: tab.tablePath, id: 'a', error: 'It changed.' }));
  expect(entry('a').getByRole('alert').textContent).toBe('It changed.');
  await user.click(entry('a').getByRole('button', { name: 'Force undo' }));
  // The second argument is what makes the undo a forced one.
  expect(manager.undo.mock.lastCall).toMatchObject([{ id: 'a' }, true]);

  act(() => store.dispatch({ type: 'MARK_UNDONE', tablePath: tab.tablePath, id: 'a', undoneBy: 'x' }));
  // The pattern matches "Undo" and "Force undo" alike, so both have to be gone. Comparing stays
  // possible.
  expect(entry('a').queryByRole('button', { name: /undo/i })).toBeNull();
  await user.click(entry('a').getByRole('button', { name: 'Visual diff' }));
  expect(within(screen.getByRole('dialog', { name: 'Visual item diff' })).getByText('total')).toBeTruthy();
});

test('a press is not taken for one on what has just come under the mouse', async () => {
  // Only performance is stopped. The timers that user-event waits for have to stay real, or the
  // clicks would never end.
  vi.useFakeTimers({ toFake: ['performance'] });
  const { manager, store, entry, user } = openHistory([change('a'), change('b')]);
  act(() => store.dispatch({ type: 'RECORD', entries: [change('c')] }));
  const undo = async () => {
    await user.click(entry('b').getByRole('button', { name: 'Undo' }));
    await user.click(screen.getByRole('button', { name: 'Undo last' }));
  };
  await undo();
  // The clock has not moved since "c" came, so both the row's button and the one in the footer
  // ignore the press.
  expect([manager.undo.mock.calls, manager.undoAll.mock.calls]).toEqual([[], []]);
  vi.advanceTimersByTime(500);
  await undo();
  expect(manager.undo.mock.calls).toMatchObject([[{ id: 'b' }]]);
  expect(manager.undoAll.mock.calls).toMatchObject([[[{ id: 'c' }]]]);
});

// The pointer moves every 10 seconds, which keeps the rows in their places. Meanwhile the label
// follows the clock: the one group becomes "Last 10 minutes" and then "Last hour", even with the
// new "c" in it. After 20 seconds without a move, the entries are grouped anew: "c" is 20 seconds
// old, "a" and "b" more than 12 minutes.
test('an entry goes on to the next group when nobody aims at it', () => {
  vi.useFakeTimers();
  const { store, entry } = openHistory([change('a')]);
  const pass = (seconds: number) => act(() => vi.advanceTimersByTime(seconds * 1_000));
  pass(30);
  act(() => store.dispatch({ type: 'RECORD', entries: [change('b')] }));
  const undo = entry('a').getByRole('button', { name: 'Undo' });
  const labels = () => screen.getAllByRole('heading', { level: 3 }).map(({ textContent }) => textContent);
  const aim = (minutes: number) => {
    for (let time = 0; time < minutes * 60; time += 10) {
      fireEvent.pointerMove(undo);
      pass(10);
    }
  };
  aim(2);
  expect(labels()).toEqual(['Last 10 minutes']);
  aim(10);
  act(() => store.dispatch({ type: 'RECORD', entries: [change('c')] }));
  expect(labels()).toEqual(['Last hour']);
  // The button is still the same element, so a press under way would hit what it was aimed at.
  expect(undo.isConnected).toBe(true);
  pass(20);
  expect(labels()).toEqual(['Just now', 'Last hour']);
});

test('a press counts when nothing has moved', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setInterval'] });
  const { manager, entry, user } = openHistory([change('a')]);
  // Lets intervals run without any new entry or group. Drawing again must not be taken for a move.
  act(() => vi.advanceTimersByTime(10_000));
  await user.click(entry('a').getByRole('button', { name: 'Undo' }));
  expect(manager.undo.mock.calls).toMatchObject([[{ id: 'a' }]]);
});

// Enter follows right after the new entry, when a mouse press would be ignored. The focus travels
// with its row, so the key cannot hit another change.
test('the keyboard undoes the change it is on while others come before it', async () => {
  const { manager, store, entry, user } = openHistory([change('a')]);
  act(() => entry('a').getByRole('button', { name: 'Undo' }).focus());
  act(() => store.dispatch({ type: 'RECORD', entries: [change('b')] }));
  await user.keyboard('{Enter}');
  expect(manager.undo.mock.calls).toMatchObject([[{ id: 'a' }]]);
});

// Entry 50 is the tenth from the top and drawn from the start. After 30 more it is the fortieth,
// and if only those in sight were drawn, its button would vanish and take the focus with it.
test('only entries in sight are drawn while a save brings more, and all of them once one has the focus', () => {
  const { store, entry } = openHistory(Array.from({ length: 60 }, (_, index) => change(`${index}`)));
  const drawn = () => screen.getAllByRole('listitem').length;
  // A window 768 pixels high gives 768 / 60, rounded up to 13 rows.
  expect(drawn()).toBeLessThan(20);
  const undo = entry('50').getByRole('button', { name: 'Undo' });
  act(() => undo.focus());
  expect(drawn()).toBe(60);
  const added = Array.from({ length: 30 }, (_, index) => change(`new ${index}`));
  act(() => store.dispatch({ type: 'RECORD', entries: added }));
  expect(document.activeElement).toBe(undo);
});
