/*
 * Drives the whole main window to test what the header shows: unsaved changes, visible columns,
 * table features, and the marks for stale data and connection state. `press` works the buttons,
 * `tell` plays messages from the backend and `sentOn` reads what the window sent. Toasts matter in
 * many of these tests, so some dismiss an earlier one before they begin.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { type OpenWindow, openMainWindow, press, profileWith } from '../../../../test/support/mainWindow';
import type { ProfileSummary } from '../../../shared/protocol/connections';
import type { TableDescription } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { checkToasts, dismissToast } from '../../ui';
import { tableFeatures } from './tableFeatures';

vi.mock('../screens', () => import('../../../../test/support/fakeScreens'));

beforeEach(() => localStorage.clear());

/** Gives the opened table its only page. */
function answerFetch(window: OpenWindow, Items: Item[]): void {
  // The answer repeats the fields of the first fetch, so that the window can match it to the tab
  // that asked. With no more pages announced, the read is over.
  const request = window.sentOn('FETCH_DATA_REQUEST')[0]!;
  window.tell('FETCH_DATA_RESULT', {
    ...request,
    path: request.tablePath,
    streamId: request.streamId ?? '-1',
    isPaginatedData: false,
    willStreamMore: false,
    data: { Items },
    stats: {
      miliseconds: 1,
      bytes: 1,
      consumedCapacity: 1,
      pages: 1,
      matchedItems: 1,
      scannedItems: 1,
      elapsedMilliseconds: 1,
    },
  });
}

/** In the program, the manager of writes has them checked. */
async function expectGone(notice: RegExp): Promise<void> {
  await act(async () => checkToasts());
  expect(screen.queryByText(notice)).toBeNull();
}

test('changes are counted, saved once, and not thrown away while they are being saved', async () => {
  const window = openMainWindow();
  press('orders');
  // Nothing has changed yet, so this discard must not bring up a count.
  window.tell('UI/DISCARD_CHANGES');
  // An undo is on its way at once.
  press('Undo a change');
  expect(screen.queryByText(/unsaved/)).toBeNull();
  press('Change an item');
  expect(screen.getByText('1 unsaved change')).toBeTruthy();
  press('Change an item');
  expect(screen.getByText('2 unsaved changes')).toBeTruthy();

  press('Save Changes');
  // The button sends a command that comes back to the window as a message. Telling it twice stands
  // for two saves in quick succession.
  const [command] = window.sentOn('UI');
  for (let time = 0; time < 2; time++) await act(async () => window.tell(command as 'UI/SAVE_CHANGES'));
  window.tell('UI/DISCARD_CHANGES');
  // One batch with both operations is expected; a second save would make this `[2, 2]`. The
  // discard told during the save has to be refused, so the count stays.
  expect(window.sentOn('ITEM_OPERATION_REQUESTS').map(({ length }) => length)).toEqual([2]);
  expect(screen.getByText('2 unsaved changes')).toBeTruthy();
  await screen.findByText(/Changes are being saved/);
  press('End the save');
  await expectGone(/Changes are being saved/);
});

test('keys that save tell of changes that wait in other tables only, until one of these is opened', async () => {
  const window = openMainWindow([profileWith('dev'), profileWith('prod')]);
  press('orders');
  press('Change an item');
  press('users');
  // The open table has no changes of its own, so the notice has to name the one that does.
  await act(async () => window.tell('UI/SAVE_CHANGES'));
  await screen.findByText('Nothing to save here. Changes of orders still wait: open that table to save them.');
  press('orders');
  await expectGone(/^Nothing to save here/);

  fireEvent.change(screen.getByLabelText('Active profile'), { target: { value: 'prod' } });
  // This is the table of the same name under `prod`. The name alone would be ambiguous now, so the
  // notice adds profile and region.
  press('orders');
  await act(async () => window.tell('UI/SAVE_CHANGES'));
  await screen.findByText(/^Nothing to save here. Changes of orders \(dev, eu-west-1\) still wait/);

  // The new profile lists `users` only. The changes of `orders` have lost their table, and the
  // notice must say so instead of asking to open it.
  const regions = [{ name: 'eu-west-1', tables: [{ tableName: 'users' }] }];
  window.tell('PROFILE_RESULT', profileWith('dev', { regions }));
  await act(async () => window.tell('UI/SAVE_CHANGES'));
  await screen.findByText(/Changes of orders \(dev, eu-west-1\) cannot be saved: the table no longer exists/);
});

test('changes of a table whose last tab closes are told to wait on', async () => {
  // A notice left by an earlier test could otherwise match the search for `still wait`.
  dismissToast();
  const window = openMainWindow();
  window.tell('UI/NEW_TAB');
  press('orders');
  press('Change an item');
  window.tell('UI/NEW_TAB');
  press('orders');
  // Two tabs show `orders`. After the first closes, the changes can still be reached in the other,
  // so there is no notice until that one closes too.
  window.tell('UI/CLOSE_TAB');
  expect(screen.getByText('1 unsaved change')).toBeTruthy();
  expect(screen.queryByText(/still wait/)).toBeNull();
  press('Close orders');
  await screen.findByText('Changes of orders still wait: open that table to save them.');
});

test('discarded changes are gone, and the keyboard stays in the tab', async () => {
  const window = openMainWindow();
  press('orders');
  press('Change an item');
  // The button disappears together with the changes. Without a new place the focus would fall back
  // to the document body, and the keyboard would leave the tab.
  screen.getByRole('button', { name: 'Discard All' }).focus();
  press('Discard All');
  expect(screen.queryByText('1 unsaved change')).toBeNull();
  expect(document.activeElement?.tagName).toBe('MAIN');
  await screen.findByText('1 change discarded');
  // Shows that the change is really gone and not just hidden: a save finds nothing to send.
  window.tell('UI/SAVE_CHANGES');
  expect(window.sentOn('ITEM_OPERATION_REQUESTS')).toEqual([]);
});

test('several changes are discarded once the user has said so', async () => {
  const window = openMainWindow();
  press('orders');
  press('Change an item');
  press('Change an item');
  // One change is discarded at once, as in the test before; from two on, the user is asked.
  press('Discard All');
  expect(screen.getByText('2 changes of orders would be lost.')).toBeTruthy();
  press('Keep Editing');
  expect(screen.getByText('2 unsaved changes')).toBeTruthy();
  window.tell('UI/DISCARD_CHANGES');
  press('Discard');
  await screen.findByText('2 changes discarded');
  // A question whose changes are gone does not come back with the next one.
  for (let time = 0; time < 2; time++) press('Change an item');
  press('Discard All');
  // The save ends while the question is open and takes the changes with it. The change made next
  // must not bring the old question back.
  await act(async () => screen.getByText('End the save').click());
  await act(async () => screen.getByText('Change an item').click());
  expect(screen.queryByText(/would be lost/)).toBeNull();
  // Only one change is left, so it goes without a question.
  press('Discard All');
  expect(screen.queryByText(/unsaved/)).toBeNull();
  await expect.poll(() => document.activeElement?.tagName).toBe('MAIN');
});

test('the number of changes names their items, which a filter may hide', () => {
  const window = openMainWindow();
  press('orders');
  // Path and key of the request are repeated in the answer below. The key schema in it names `id`
  // as the attribute by which the items are listed.
  const { tablePath: path, key } = window.sentOn('TABLE_DETAILS_REQUEST')[0]!;
  const KeySchema = [{ AttributeName: 'id', KeyType: 'HASH' as const }];
  window.tell('TABLE_DETAILS_RESULT', {
    path,
    key,
    Table: { TableName: 'orders', KeySchema, AttributeDefinitions: [] },
  });
  for (let change = 0; change < 12; change++) press('Change an item');
  const title = screen.getByText('12 unsaved changes').parentElement?.title;
  // Ten items are listed and the remaining two are counted: 12 changes give a title of 12 lines,
  // with the heading and the last line included.
  expect(title).toBe(['12 unsaved changes', ...Array(10).fill('id=1'), 'and 2 others'].join('\n'));
});

test('columns are chosen one by one or all at once', () => {
  const window = openMainWindow();
  press('orders');
  answerFetch(window, [{ id: 1, total: 2, Zone: 3 }]);
  press('Choose visible columns');
  const shownColumns = () =>
    screen
      .getAllByRole<HTMLInputElement>('checkbox')
      .flatMap(box => (box.checked ? [box.labels?.[0]?.textContent] : []));
  // The item came as id, total, Zone. The expected order is that of a plain string sort, where
  // capitals come before small letters.
  expect(shownColumns()).toEqual(['Zone', 'id', 'total']);
  fireEvent.click(screen.getByRole('checkbox', { name: 'id' }));
  expect(shownColumns()).toEqual(['Zone', 'total']);
  press('Select all');
  expect(shownColumns()).toEqual(['Zone', 'id', 'total']);
  press('Deselect all');
  expect(shownColumns()).toEqual([]);
});

test.each<[Partial<TableDescription>, Partial<ReturnType<typeof tableFeatures>>]>([
  [{ SSEDescription: { Status: 'ENABLED' } }, { isEncryptionEnabled: true, isPayPerRequestMode: false }],
  [{ BillingModeSummary: { BillingMode: 'PAY_PER_REQUEST' } }, { isPayPerRequestMode: true, isStreamEnabled: false }],
  [{ Replicas: [{ RegionName: 'eu-west-1' }, {}] }, { replicationRegions: ['eu-west-1'] }],
])('a table described as %j has the features %j', (description, features) => {
  // The base has none of the optional parts, so each row shows the effect of one. Billing mode and
  // stream must count as off when they are missing, and a replica without a region name is left
  // out of the list.
  const table = { TableName: 'orders', KeySchema: [], AttributeDefinitions: [], ...description };
  expect(tableFeatures(table)).toMatchObject(features);
});

test('the path of the table copies its name', async () => {
  const window = openMainWindow();
  press('orders');
  // Writing to the clipboard is asynchronous, so the click is wrapped in an awaited `act`. Only
  // the table name is copied, not the whole path on the button.
  await act(async () => press('dev / eu-west-1 / orders'));
  expect(await window.clipboard.readText()).toBe('orders');
});

/**
 * Gives null instead of throwing, so tests can check for the absence of the mark as well.
 */
const staleMark = () => screen.queryByRole('button', { name: 'Profile data may be stale' });

test('last known data is marked with its reason', () => {
  openMainWindow([profileWith('dev', { stale: true, staleReason: 'AWS did not answer.' })]);
  expect(staleMark()).toBeTruthy();
});

test('the mark of a profile does not follow an empty tab to another one', () => {
  const window = openMainWindow([profileWith('dev'), profileWith('prod')]);
  const outcome = { profileName: 'dev', code: 'RELOAD_FAILED', message: 'AWS did not answer.' } as const;
  // No table was opened, so the mark belongs to the profile of an empty tab. Once that tab moves
  // to `prod`, the failure of `dev` no longer concerns it.
  window.tell('RELOAD_PROFILE_RESULT', { status: 'error', ...outcome });
  expect(staleMark()).toBeTruthy();
  fireEvent.change(screen.getByLabelText('Active profile'), { target: { value: 'prod' } });
  expect(staleMark()).toBeNull();
});

test('a table that is gone leaves no mark on the one that is opened in its tab', () => {
  const window = openMainWindow();
  press('orders');
  // The reload succeeds, but its profile no longer lists `orders`, so the open tab is marked
  // although nothing failed. Opening `users` in the same tab has to clear that.
  const profile = profileWith('dev', { regions: [{ name: 'eu-west-1', tables: [{ tableName: 'users' }] }] });
  const outcome = { profileName: 'dev', partial: false, failedRegions: [] };
  window.tell('RELOAD_PROFILE_RESULT', { status: 'success', ...outcome, profile });
  expect(staleMark()).toBeTruthy();
  press('users');
  expect(staleMark()).toBeNull();
});

test.each<[string, Partial<ProfileSummary>, string]>([
  ['works', {}, 'Connected when items were last read'],
  ['waits for the user', { sso: true, authenticationRequired: true }, 'Connection not checked'],
  ['shows what was last known', { stale: true }, 'What is shown may be out of date'],
])('the dot of a table that was read tells when its profile %s', (_status, facts, text) => {
  const window = openMainWindow();
  press('orders');
  answerFetch(window, [{ id: 1 }]);
  // Arrives after a read that worked, so the dot has to weigh both: a profile in order keeps it
  // connected, while a pending sign-in or stale data overrides the good read.
  window.tell('PROFILE_RESULT', profileWith('dev', facts));
  expect(screen.getByRole('img', { name: text })).toBeTruthy();
});

test.each([
  ['ValidationException', 'Connected when items were last read'],
  ['TimeoutError', 'Connection error when items were last read'],
])('after a read that ended with a %s, the dot says "%s"', async (name, text) => {
  // The message of the row before would satisfy the wait for `Failed to fetch the data` too early.
  dismissToast();
  const window = openMainWindow();
  press('orders');
  answerFetch(window, [{ id: 1 }]);
  const request = window.sentOn('FETCH_DATA_REQUEST')[0]!;
  // A ValidationException is an answer from the service, so the connection itself works. A
  // TimeoutError means that no answer came, and only then does the dot report a connection error.
  const error = { kind: 'other', name, message: 'No' } as const;
  window.tell('FETCH_DATA_ERROR', { ...request, path: request.tablePath, error });
  await screen.findByText('Failed to fetch the data');
  expect(screen.getByRole('img', { name: text })).toBeTruthy();
});
