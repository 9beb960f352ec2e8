/*
 * Plays several pages one after another on the same localStorage and checks what each new one
 * tells of the changes its predecessor had not saved. Starting a page makes fresh stores and
 * follows them, and a later start finds what the earlier one left behind. The events that are
 * dispatched in between decide how a page has ended. Typed text is followed by a hook of its own,
 * both for the main window and for an item's own window.
 */
import { renderHook } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { notifyWarning } from '../../state/Notifications';
import { itemOperationsReducer } from '../../state/operations/itemOperationsReducer';
import { createStore } from '../../utils/createStore';
import { CHANGES_GIVEN_UP } from '../../utils/reloadPage';
import { useTypedText } from '../editor/useTypedText';
import { rememberItemWindowText } from '../editor/window/itemWindowText';
import { itemHistoryReducer } from '../history/itemHistoryReducer';
import { followLostChanges } from './results/lostChanges';

vi.mock('../../state/Notifications');

let fake: FakePlatform;

beforeEach(() => {
  // The storage outlives a page on purpose, so it has to be emptied between tests.
  localStorage.clear();
  vi.clearAllMocks();
  fake = createFakePlatform();
  setPlatform(fake);
});

/** A page that knows of all writes up to the number. */
function startPage(knownUpTo = 0) {
  const queue = createStore(itemOperationsReducer, { enqueued: [], completed: [] });
  const history = createStore(itemHistoryReducer, { entries: {}, dropped: {}, knownUpTo });
  followLostChanges({ queue, history, channel: fake.channelClient });
  return queue;
}

/** A page with so many changes of notes and one of orders, which then ends. */
function endPage(count: number, ...events: string[]): void {
  // The change called 'saved' leaves the queue again, so of orders one change is lost, and of
  // notes as many as were asked for.
  const queue = startPage();
  const add = (tablePath: string, id: string) =>
    queue.dispatch({ type: 'ADD', id, tablePath, operationType: 'PUT', params: { id } });
  for (let index = 0; index < count; index++) add('local#eu-west-1#notes', `${index}`);
  add('local#eu-west-1#orders', 'saved');
  add('local#eu-west-1#orders', 'waiting');
  queue.dispatch({ type: 'EXECUTE', id: 'saved' });
  queue.dispatch({ type: 'ADD_COMPLETED', id: 'saved' });
  for (const name of events) dispatchEvent(new Event(name));
}

test('the next start tells once which changes were lost when the program was ended', () => {
  endPage(2, 'beforeunload', 'pagehide');
  startPage();
  const text = 'When Sorvanta was ended, it lost 2 unsaved changes of notes and 1 unsaved change of orders.';
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(text);
  // Telling must also clear what was kept, or this third page would repeat it.
  startPage();
  expect(notifyWarning).toHaveBeenCalledOnce();
});

test('who has given them up hears nothing of it', () => {
  // This event takes the place of beforeunload and says that the user agreed to lose the changes.
  endPage(2, CHANGES_GIVEN_UP, 'pagehide');
  startPage();
  expect(notifyWarning).not.toHaveBeenCalled();
});

test('a change whose answer got lost is not called lost', () => {
  const queue = startPage();
  queue.dispatch({
    type: 'ADD',
    id: 'a',
    tablePath: 'local#eu-west-1#notes',
    operationType: 'PUT',
    params: { id: 'a' },
  });
  const error = { kind: 'other', name: 'Error', message: 'No answer', outcome: 'unknown' } as const;
  queue.dispatch({ type: 'MARK_FAILED', id: 'a', error });
  // No event has ended the first page: what it had waiting must have been kept while it was
  // running.
  startPage();
  const text = 'The table may hold 1 unsaved change of notes after answers got lost: look at the items.';
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(text);
});

test.each([
  { journal: 'tells of the refused change', knownUpTo: 8000, changes: '1 unsaved change' },
  { journal: 'has nothing new', knownUpTo: 9001, changes: '2 unsaved changes' },
  { journal: 'tells of a save that was cut off', isCutOff: true, knownUpTo: 9001, changes: '1 unsaved change' },
])('a refused change is told once, where the journal $journal', ({ isCutOff, knownUpTo, changes }) => {
  const queue = startPage();
  const tablePath = 'my local#eu-west-1#notes';
  for (const id of ['refused', 'saved', 'waiting']) {
    queue.dispatch({ type: 'ADD', id, tablePath, operationType: 'PUT', params: { id } });
  }
  queue.dispatch({ type: 'EXECUTE_ALL', tablePath, ids: ['refused', 'saved'] });
  // The order of the ids gives the order of the requests, so the first is the refused one. The
  // third change is not sent at all.
  const [refused, saved] = fake.sentOn('ITEM_OPERATION_REQUESTS')[0]!;
  const error = { kind: 'other', name: 'Error', message: 'No' } as const;
  fake.emit('ITEM_OPERATION_RESULTS', [{ ...refused!, error, endDate: '7.00' }]);
  queue.dispatch({ type: 'MARK_FAILED', id: 'refused', error });
  if (!isCutOff) {
    // The journal tells of the whole save as long as a part of it is news.
    fake.emit('ITEM_OPERATION_RESULTS', [{ ...saved!, result: {}, endDate: '9.00' }]);
    queue.dispatch({ type: 'ADD_COMPLETED', id: 'saved' });
  }
  // At 8000 the journal still has news and tells of the refused change itself, which leaves the
  // waiting one. At 9001 it has none, so refused and waiting make two.
  startPage(knownUpTo);
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(`When Sorvanta was ended, it lost ${changes} of notes.`);
});

test('typed text that was still in its editor is told as well, and not what was done with', () => {
  startPage();
  const { rerender, unmount } = renderHook(useTypedText, { initialProps: true });
  startPage();
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(
    'When Sorvanta was ended, it lost text that was typed but not saved.',
  );
  // The hook hears that the text was dealt with, so the next start has nothing to tell.
  rerender(false);
  startPage();
  expect(notifyWarning).toHaveBeenCalledOnce();
  unmount();
});

test.each([
  { window: 'has gone with the program', isOpen: false, notices: 1 },
  { window: 'is still open beside the main one', isOpen: true, notices: 0 },
  { window: 'saves while the main one starts', isSaved: true, notices: 0 },
])(
  "text that was typed in an item's own window, which $window, is told $notices times",
  ({ isOpen, isSaved, notices }) => {
    // The notice about an item's own window is held back by a timer, which leaves time for a sign
    // that the window still lives.
    vi.useFakeTimers();
    const stop = rememberItemWindowText();
    const { unmount, rerender } = renderHook(useTypedText, { initialProps: true });
    startPage();
    // Takes the part of the open window, whose sign arrives as a storage event.
    if (isOpen) dispatchEvent(new StorageEvent('storage'));
    if (isSaved) rerender(false);
    vi.runAllTimers();
    unmount();
    // A second start must not repeat the notice, so the expected number covers both starts.
    startPage();
    vi.runAllTimers();
    const told = vi.mocked(notifyWarning).mock.calls.filter(([text]) => text.includes("item's own window"));
    expect(told).toHaveLength(notices);
    stop();
    vi.useRealTimers();
  },
);
