/*
 * Drives both removal dialogs as a user would, against a fake platform that records what is sent
 * and emits results on demand. A tab store that only records its actions shows what the dialogs
 * dispatch, while the queue of item operations uses the real reducer, so that discarded changes
 * really leave it. Each test opens a dialog, types the word, takes the request id from what was
 * sent and answers with it, because the dialogs ignore other ids.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { DialogHost, openDialog } from '../../state/dialogs';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { ItemOperationsContext, type ItemOperationsState, makeItemOperation } from '../../state/operations';
import { itemOperationsReducer } from '../../state/operations/itemOperationsReducer';
import { TabsContext } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { hasUnsavedChanges } from '../../utils/reloadPage';
import { DeleteTableModal } from './DeleteTableModal';
import { TruncateTableModal } from './TruncateTableModal';

// Replaces the notifications with mocks, whose calls the tests can check.
vi.mock('../../state/Notifications');

const tablePath = 'dev#eu-west-1#orders';
const otherPath = 'dev#eu-west-1#users';
const dispatched: unknown[] = [];
const store = createStore(
  (state: object, action: unknown) => {
    // Records the action and leaves the state as it is, so the three tabs below stay the same for
    // every test.
    dispatched.push(action);
    return state;
  },
  {
    tabs: [
      { key: 'filtered', tablePath, data: {}, lastParamsUsed: { key: 'filtered', params: {} } },
      { key: 'unread', tablePath },
      { key: 'other', tablePath: otherPath, data: {} },
    ],
  },
);
/** The only tab that shows rows of the table reads them again. */
const refetch = { type: 'FETCH_DATA_REQUEST', params: { key: 'filtered', params: {}, isConsistent: true } };
const NO_CHANGES: ItemOperationsState = { enqueued: [], completed: [] };
/**
 * Can be reassigned because the tests of waiting changes put a filled queue here before open
 * renders it.
 */
let queue = createStore(itemOperationsReducer, NO_CHANGES);
let fake: FakePlatform;
let user: UserEvent;

beforeEach(() => {
  vi.clearAllMocks();
  // The store is shared by all tests, and clearing the mocks does not empty this plain array.
  dispatched.length = 0;
  fake = createFakePlatform();
  setPlatform(fake);
  user = userEvent.setup({ delay: null });
});

/**
 * Renders the host inside both contexts, since the dialogs read the tabs and the queue, and only
 * then opens the dialog through it.
 */
function open(Dialog: typeof TruncateTableModal): void {
  render(
    <TabsContext.storeContext value={store as never}>
      <ItemOperationsContext.storeContext value={queue}>
        <DialogHost />
      </ItemOperationsContext.storeContext>
    </TabsContext.storeContext>,
  );
  act(() => openDialog(control => <Dialog {...control} tableName="orders" tablePath={tablePath} />));
}

const button = (name: string) => screen.queryByRole<HTMLButtonElement>('button', { name });
const field = () => screen.getByRole<HTMLInputElement>('textbox');
/**
 * True only for a dialog that exists and has no inert ancestor. Without a dialog the left side is
 * undefined, which is not null, so the result is false.
 */
const isOpen = () => screen.queryByRole('dialog')?.closest('[inert]') === null;
const status = () => screen.queryByRole('status')?.textContent;

test('a table is emptied only after its word, and the dialog follows the work to its end', async () => {
  open(TruncateTableModal);
  expect(document.activeElement).toBe(field());
  // The word in small letters and the word with a space at its end: neither is an exact match, so
  // Enter must send nothing.
  for (const text of ['truncate', 'TRUNCATE ']) {
    await user.clear(field());
    await user.type(field(), `${text}{Enter}`);
    expect(button('Truncate Table')?.disabled).toBe(true);
  }
  expect(fake.sent).toEqual([]);
  // Removes the space left by the second attempt, which makes the word exact, and Enter then
  // begins the work.
  await user.type(field(), '{Backspace}{Enter}');
  const { requestId = '' } = fake.sentOn('TRUNCATE_REQUEST')[0]!;
  expect(fake.sentOn('TRUNCATE_REQUEST')).toEqual([{ tablePath, requestId }]);

  // Emits a result for the running request unless another id is given.
  const tell = (facts: { done: number; totalHint?: number; complete?: true }, id = requestId) =>
    act(() => fake.emit('TRUNCATE_RESULT', { requestId: id, scanned: 200, ...facts }));
  const percent = () => screen.getByRole('progressbar').getAttribute('aria-valuenow');
  // Says that the work is complete, but under a foreign id. The dialog must stay busy, which the
  // progress accepted next proves.
  tell({ done: 9, complete: true }, 'another');
  tell({ done: 25, totalHint: 200 });
  // 25 of 200 is 12.5 percent, which rounds to 13.
  expect([status(), percent()]).toEqual(['Removed 25 records (200 scanned)', '13']);
  tell({ done: 300, totalHint: 200 });
  // More records than estimated would give 150 percent, so the bar stops at 95.
  expect(percent()).toBe('95');
  tell({ done: 300, totalHint: 0 });
  expect(percent()).toBe('0');
  await user.keyboard('{Escape}');
  // Escape must not close the dialog during the work, and leaving the page must still count as
  // losing something.
  expect([isOpen(), hasUnsavedChanges()]).toEqual([true, true]);
  tell({ done: 300, complete: true });
  expect([isOpen(), hasUnsavedChanges()]).toEqual([false, false]);
  // The purge comes before the new read. Of the three tabs only the filtered one is read again:
  // the second has no data yet and the third belongs to another table.
  expect(dispatched).toEqual([{ type: 'PURGE_ALL_RECORDS', tablePath }, refetch]);
  expect(fake.sentOn('TRUNCATE_CANCEL')).toEqual([]);
});

test('a truncation that was cancelled or failed can begin again', async () => {
  open(TruncateTableModal);
  await user.type(field(), 'TRUNCATE{Enter}');
  const { requestId } = fake.sentOn('TRUNCATE_REQUEST')[0]!;
  act(() => fake.emit('TRUNCATE_RESULT', { requestId: requestId!, done: 25, scanned: 200, totalHint: 200 }));
  // Otherwise the button that cancels would stand in its place.
  expect(button('Truncate Table')).toBeTruthy();
  await user.click(button('Cancel truncation')!);
  expect(fake.sentOn('TRUNCATE_CANCEL')).toEqual([{ requestId }]);
  expect(status()).toBe('Cancelling...');
  const error = { kind: 'other', code: 'X', message: 'Too slow' } as const;
  // Progress that arrives after the cancellation is still accepted, and its text is what remains
  // when the run ends.
  act(() => fake.emit('TRUNCATE_RESULT', { requestId: requestId!, done: 25, unanswered: 25, scanned: 200 }));
  act(() => fake.emit('TRUNCATE_RESULT', { requestId, cancelled: true, error }));
  expect(notifyError).not.toHaveBeenCalled();
  expect(status()).toBe('Removed 25 records (200 scanned). 25 more got no answer and may or may not be removed.');
  // Rows were removed, so they are read again, but nothing is purged because the table may still
  // hold others.
  expect(dispatched).toEqual([refetch]);

  // The word is still in the field after a truncation that ended early, so one click is enough to
  // begin again.
  await user.click(button('Truncate Table')!);
  const second = fake.sentOn('TRUNCATE_REQUEST')[1]!;
  // This run fails without being cancelled, so unlike the first it must be notified.
  act(() => fake.emit('TRUNCATE_RESULT', { requestId: second.requestId!, cancelled: false, error }));
  expect(notifyError).toHaveBeenCalledWith('Too slow', 'Failed to truncate table');
  expect(button('Truncate Table')?.disabled).toBe(false);
});

// All three share the same kind of error and differ in the code. Only the code for a table that
// DynamoDB no longer has may remove it from the tabs.
test.each([
  { outcome: 'denied', code: 'AccessDeniedException', actions: [] },
  {
    outcome: 'already done by somebody else',
    code: 'ResourceNotFoundException',
    actions: [{ type: 'REMOVE_TABLE', tablePath }],
  },
  { outcome: 'not possible before a reload', code: 'TABLE_NOT_FOUND', actions: [] },
])('a deletion that is $outcome says so and wants the word again', async ({ code, actions }) => {
  open(DeleteTableModal);
  await user.type(field(), 'DELETE{Enter}');
  // A deletion has no button that cancels, so the one that begins disappears while the work runs.
  expect(button('Delete Table')).toBeNull();
  const { requestId = '' } = fake.sentOn('DELETE_TABLE_REQUEST')[0]!;
  const error = { kind: 'other', code, message: 'No' } as const;
  act(() => fake.emit('DELETE_TABLE_RESULT', { requestId, tablePath, path: tablePath, error }));
  // The field is empty again, which is why the button is back but disabled.
  expect([status(), field().value, button('Delete Table')?.disabled]).toEqual(['Failed to delete table: No', '', true]);
  expect(notifyError).toHaveBeenCalledWith(`${code}: No`, 'Delete table failed', expect.any(Function));
  expect(dispatched).toEqual(actions);
});

test('a deleted table leaves the window', async () => {
  open(DeleteTableModal);
  await user.type(field(), 'DELETE');
  await user.click(button('Delete Table')!);
  const { requestId = '' } = fake.sentOn('DELETE_TABLE_REQUEST')[0]!;
  act(() => fake.emit('DELETE_TABLE_RESULT', { requestId, tablePath, path: tablePath, data: {} }));
  expect(isOpen()).toBe(false);
  expect(dispatched).toEqual([{ type: 'REMOVE_TABLE', tablePath }]);
  expect(notifySuccess).toHaveBeenCalledWith('Table removed!');
});

// Truncation spares the waiting insert, because a new item does not depend on the old ones;
// deletion takes it as well. That makes two lost changes against three, and the change of the
// other table stays in both cases.
test.each([
  {
    name: 'truncated',
    Dialog: TruncateTableModal,
    word: 'TRUNCATE',
    lost: '2 unsaved changes',
    left: ['new', 'other'],
  },
  { name: 'deleted', Dialog: DeleteTableModal, word: 'DELETE', lost: '3 unsaved changes', left: ['other'] },
])('changes of a $name table that wait never reach later items', async ({ Dialog, word, lost, left }) => {
  const deletion = (path: string, id: string) => makeItemOperation(path, 'DELETE', { id }, id);
  const insert = makeItemOperation(tablePath, 'PUT', { id: 'new' }, 'new', { isInsert: true });
  const enqueued = [deletion(tablePath, 'a'), insert, deletion(tablePath, 'b'), deletion(otherPath, 'other')];
  queue = createStore(itemOperationsReducer, { enqueued, completed: [] });
  const waiting = () => queue.getState().enqueued.map(({ id }) => id);
  open(Dialog);
  expect(screen.getByRole('dialog').textContent).toContain(`orders. ${lost} will be lost as well. If you`);
  await user.type(field(), `${word}{Enter}`);
  // Only the opened dialog has sent something, so the first entry of the joined lists is its
  // request.
  const { requestId = '' } = [...fake.sentOn('TRUNCATE_REQUEST'), ...fake.sentOn('DELETE_TABLE_REQUEST')][0]!;
  // Nothing may be discarded before the result, since the work could still fail and leave the
  // items in place.
  expect(waiting()).toHaveLength(4);
  // Both results are emitted for either dialog, and each dialog listens only to its own channel.
  act(() => fake.emit('TRUNCATE_RESULT', { requestId, done: 2, scanned: 2, totalHint: 2, complete: true }));
  act(() => fake.emit('DELETE_TABLE_RESULT', { requestId, tablePath, path: tablePath, data: {} }));
  expect(waiting()).toEqual(left);
});
