import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { notifyWarning } from '../../state/Notifications';
import { itemOperationsReducer } from '../../state/operations/itemOperationsReducer';
import { createStore } from '../../utils/createStore';
import { CHANGES_GIVEN_UP } from '../../utils/reloadPage';
import { followLostChanges } from './results/lostChanges';

vi.mock('../../state/Notifications');

beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  setPlatform(createFakePlatform());
});

/** A page with so many changes of notes and one of orders, which then ends. */
function endPage(count: number, ...events: string[]): void {
  const queue = createStore(itemOperationsReducer, { enqueued: [], completed: [] });
  followLostChanges({ queue });
  const add = (tablePath: string, id: string) =>
    queue.dispatch({ type: 'ADD', id, tablePath, operationType: 'PUT', params: { id } });
  for (let index = 0; index < count; index++) add('local#eu-west-1#notes', `${index}`);
  add('local#eu-west-1#orders', 'saved');
  add('local#eu-west-1#orders', 'waiting');
  queue.dispatch({ type: 'EXECUTE', id: 'saved' });
  queue.dispatch({ type: 'ADD_COMPLETED', id: 'saved' });
  for (const name of events) dispatchEvent(new Event(name));
}

const startAgain = () =>
  followLostChanges({ queue: createStore(itemOperationsReducer, { enqueued: [], completed: [] }) });

test('the next start tells once which changes were lost when the program was ended', () => {
  endPage(2, 'beforeunload', 'pagehide');
  startAgain();
  const text = 'When Sorvanta was ended, 2 unsaved changes of notes and 1 unsaved change of orders were lost.';
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(text);
  startAgain();
  expect(notifyWarning).toHaveBeenCalledOnce();
});

test('who has given them up hears nothing of it', () => {
  endPage(2, CHANGES_GIVEN_UP, 'pagehide');
  startAgain();
  expect(notifyWarning).not.toHaveBeenCalled();
});

test('a change whose answer got lost is not called lost', () => {
  const queue = createStore(itemOperationsReducer, { enqueued: [], completed: [] });
  followLostChanges({ queue });
  queue.dispatch({
    type: 'ADD',
    id: 'a',
    tablePath: 'local#eu-west-1#notes',
    operationType: 'PUT',
    params: { id: 'a' },
  });
  const error = { kind: 'other', name: 'Error', message: 'No answer', outcome: 'unknown' } as const;
  queue.dispatch({ type: 'MARK_FAILED', id: 'a', error });
  startAgain();
  const text = 'The table may hold 1 unsaved change of notes after answers got lost: look at the items.';
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(text);
});
