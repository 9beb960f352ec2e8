/*
 * Drives the backups dialog through its visible controls against a fake platform and checks both
 * the screen and the requests sent. A test opens the dialog, which sends a first list request, and
 * then plays the backend by answering the newest request. Request counts therefore include that
 * opening list. The mocks, the fake platform and the clock are set up anew before each test, and
 * polling is moved on by advancing the faked interval by hand.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { BackupSummary, BackupsResult } from '../../../shared/protocol/tableTools';
import { setPlatform } from '../../platform';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { BackupsModal } from './BackupsModal';
import { formatBackupSize, formatBackupTime } from './backupTexts';

vi.mock('../../state/Notifications');

const tablePath = 'dev#eu-west-1#orders';
const close = vi.fn();
let fake: FakePlatform;
let user: UserEvent;

beforeEach(() => {
  vi.clearAllMocks();
  // Just the interval and the date are faked; setTimeout stays real, so code that waits on it
  // still goes on. Months count from 0, so this is 14 March 2025, 09:05:07, which the default
  // names below contain.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'], now: new Date(2025, 2, 14, 9, 5, 7) });
  fake = createFakePlatform();
  setPlatform(fake);
  user = userEvent.setup({ delay: null });
});
afterEach(() => void vi.useRealTimers());

const backup = (backupName: string, facts: Partial<BackupSummary> = {}): BackupSummary => ({
  backupArn: `arn:${backupName}`,
  backupName,
  backupStatus: 'AVAILABLE',
  ...facts,
});

const requests = () => fake.sentOn('BACKUPS_REQUEST');
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const field = (name: string) => screen.getByRole<HTMLInputElement>('textbox', { name });
/**
 * The first row holds the headings and is dropped. The text of a name cell includes its type
 * badge, so a SYSTEM backup named old reads "oldSYSTEM".
 */
const rows = () =>
  within(screen.getByRole('table'))
    .getAllByRole('row')
    .slice(1)
    .map(row => within(row).getAllByRole('cell')[0]?.textContent);

/** Answers the newest request. */
async function answer(result: object): Promise<void> {
  // Echoes the id and action of the newest request, so call this after the action that sends it.
  // An older request that is still open cannot be answered this way.
  const { requestId, action } = requests().at(-1)!;
  await act(async () => fake.emit('BACKUPS_RESULT', { requestId, action, tablePath, ...result } as BackupsResult));
}

async function open(backups: BackupSummary[], tableName = 'orders'): Promise<void> {
  const draw = (isVisible: boolean) => (
    <BackupsModal tableName={tableName} tablePath={tablePath} isVisible={isVisible} onClose={close} />
  );
  const { rerender } = render(draw(true));
  // Closing redraws the dialog as hidden, as an owner would, so that tests can see what happens
  // after it.
  close.mockImplementation(() => rerender(draw(false)));
  await answer({ backups });
}

test('a new backup is followed until it is ready', async () => {
  await open([backup('old', { backupType: 'SYSTEM' })]);
  expect(rows()).toEqual(['oldSYSTEM']);
  expect(field('Backup name').value).toBe('orders-20250314-090507');
  await user.clear(field('Backup name'));
  // An empty name blocks the button but shows no alert.
  expect([button('Create backup').disabled, screen.queryByRole('alert')]).toEqual([true, null]);
  await user.type(field('Backup name'), 'ab{Enter}');
  expect(screen.getByRole('alert').textContent).toBe('Backup name must be between 3 and 255 characters long.');
  await user.type(field('Backup name'), 'c{Enter}');
  // The opening list request is skipped, and the two-letter name sent nothing, which leaves the
  // create as the sole entry.
  expect(requests().slice(1)).toMatchObject([{ action: 'create', backupName: 'abc' }]);
  // While the create is unanswered, Escape must not close the dialog.
  await user.keyboard('{Escape}');
  expect(close).not.toHaveBeenCalled();
  await answer({ backup: backup('abc', { backupStatus: 'CREATING' }) });
  expect(rows()).toEqual(['abc', 'oldSYSTEM']);
  expect(notifySuccess).toHaveBeenCalledWith('Backup abc is being created.');
  expect(button('Restore abc').disabled).toBe(true);

  act(() => void vi.advanceTimersByTime(5000));
  // The list, the create and the first poll, which runs because abc is still CREATING.
  expect(requests()).toHaveLength(3);
  await answer({ error: { kind: 'aws', message: 'Busy' } });
  expect(notifyError).toHaveBeenCalledWith('Busy', 'Failed to refresh backups');
  // A failed poll does not end the polling: this tick sends the fourth request.
  act(() => void vi.advanceTimersByTime(5000));
  await answer({ backups: [backup('abc')] });
  expect(button('Restore abc').disabled).toBe(false);
  // With abc AVAILABLE nothing is in progress, so another 20 seconds add no request.
  act(() => void vi.advanceTimersByTime(20_000));
  expect(requests()).toHaveLength(4);
});

test('a backup is restored only into a table of another name', async () => {
  await open([backup('first')]);
  await user.click(button('Restore first'));
  expect(field('Target table name').value).toBe('orders-restored-20250314-0905');
  await user.clear(field('Target table name'));
  // The spaces around the name must not get it past the comparison with the source table.
  await user.type(field('Target table name'), ' orders {Enter}');
  expect(screen.getByRole('alert').textContent).toContain('must differ from orders');
  expect(requests()).toHaveLength(1);
  await user.clear(field('Target table name'));
  await user.type(field('Target table name'), 'orders-2{Enter}');
  expect(requests().at(-1)).toMatchObject({ action: 'restore', backupArn: 'arn:first', targetTableName: 'orders-2' });
  await answer({ error: { kind: 'validation', message: 'It exists.' } });
  expect(notifyError).toHaveBeenCalledWith('It exists.', 'Failed to restore backup');
  // After the failure the panel is still open with the typed name, so it can be sent again at
  // once. Success then brings the list back.
  await user.click(button('Restore backup'));
  await answer({ restoredTableName: 'orders-2' });
  expect(rows()).toEqual(['first']);
});

test('a backup that was made though its answer got lost is listed', async () => {
  await open([]);
  await user.click(button('Create backup'));
  await answer({ error: { kind: 'aws', message: 'The connection broke off.' } });
  expect(notifyError).toHaveBeenCalledWith('The connection broke off.', 'Failed to create backup');
  // The failed create is followed by a new list request, and this answers it. The backup shows up
  // although the create reported an error.
  await answer({ backups: [backup('made')] });
  expect(rows()).toEqual(['made']);
});

test('a double-click makes one backup, however fast the answer comes', async () => {
  await open([]);
  await user.click(button('Create backup'));
  await answer({ backup: backup('made', { backupStatus: 'CREATING' }) });
  // A click's detail is its count within a series, so 2 stands for the second half of a
  // double-click. It must be ignored even though the answer has already come and the button is
  // enabled again; a fresh click with detail 1 counts.
  fireEvent.click(button('Create backup'), { detail: 2 });
  expect(requests().filter(({ action }) => action === 'create')).toHaveLength(1);
  fireEvent.click(button('Create backup'), { detail: 1 });
  expect(requests().filter(({ action }) => action === 'create')).toHaveLength(2);
});

test('a backup is deleted only after the word', async () => {
  await open([backup('first'), backup('second')]);
  await user.click(button('Delete first'));
  // The word is case-sensitive, so Enter sends nothing here and the opening list stays the single
  // request.
  await user.type(field('Type DELETE to confirm'), 'delete{Enter}');
  expect(requests()).toHaveLength(1);
  await user.clear(field('Type DELETE to confirm'));
  await user.type(field('Type DELETE to confirm'), 'DELETE{Enter}');
  expect(requests().at(-1)).toMatchObject({ action: 'delete', backupArn: 'arn:first' });
  // No new list is supplied, so the row has to vanish on the strength of the successful delete
  // alone.
  await answer({});
  expect(rows()).toEqual(['second']);
});

test('a failed list can be asked for again, and an endpoint without backups cannot', async () => {
  await open([]);
  expect(screen.getByText('No backups yet.')).toBeDefined();
  await user.click(button('Refresh'));
  await answer({ error: { kind: 'access-denied', message: 'Not yours', requestId: 'r-1' } });
  expect(screen.getByRole('alert').textContent).toMatch(/Access denied.*Not yours.*r-1/);
  // After a failed list the name can still be edited, but submitting it sends nothing: the two
  // requests are the opening list and the refresh.
  await user.type(field('Backup name'), '{Enter}');
  expect(requests()).toHaveLength(2);
  await user.click(button('Try again'));
  await answer({ error: { kind: 'unsupported', code: 'UnknownOperationException', message: 'Unknown' } });
  expect(screen.getByText('UnknownOperationException: Unknown')).toBeDefined();
  expect(screen.queryByRole('textbox')).toBeNull();
  expect(button('Refresh').disabled).toBe(true);
});

test('nothing is asked or said after the dialog was closed', async () => {
  await open([backup('first', { backupStatus: 'CREATING' })]);
  // Sends a poll that is still open when the dialog closes. Its late failure must raise no notice,
  // and the further 20 seconds must bring no third request.
  act(() => void vi.advanceTimersByTime(5000));
  await user.click(button('Close'));
  await answer({ error: { kind: 'aws', message: 'Busy' } });
  act(() => void vi.advanceTimersByTime(20_000));
  expect(notifyError).not.toHaveBeenCalled();
  expect(requests()).toHaveLength(2);
});

// The formatters run while this table is built, before beforeEach sets the clock. Units step by
// 1024, so 1536 gives 1.5 KB, and TB is the largest: 2 ** 52 / 2 ** 40 is 4096.
test.each([
  [formatBackupSize(undefined), '-'],
  [formatBackupSize(1023), '1023 B'],
  [formatBackupSize(1536), '1.5 KB'],
  [formatBackupSize(2 ** 30), '1.0 GB'],
  [formatBackupSize(2 ** 52), '4096.0 TB'],
  [formatBackupTime(), '-'],
  [formatBackupTime('soon'), 'soon'],
])('%s', (text, expected) => expect(text).toBe(expected));
