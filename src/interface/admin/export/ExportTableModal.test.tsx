/*
 * Drives the export modal through the real dialog host against a fake platform. Each test clicks
 * like a user, reads the requests that were sent, and answers them by emitting results with the
 * same request id. Between them they cover progress to a file, failure with a second try and
 * cancelling, and the S3 destination with its console page.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { DialogHost, openDialog } from '../../state/dialogs';
import { notifyInfo, notifySuccess } from '../../state/Notifications';
import { hasUnsavedChanges } from '../../utils/reloadPage';
import { ExportTableModal } from './ExportTableModal';
import { s3ConsoleAddress } from './s3Destination';

// Replaces the notifications with mocks, so that the tests can assert on their calls.
vi.mock('../../state/Notifications');

const tablePath = 'dev#eu-west-1#orders';
let fake: FakePlatform;
let user: UserEvent;

beforeEach(() => {
  // The mocks are shared by the whole file, so their recorded calls must go before each test.
  vi.clearAllMocks();
  fake = createFakePlatform();
  setPlatform(fake);
  user = userEvent.setup({ delay: null });
});

/**
 * The count is the estimate that percentages are taken of; 0 stands for a table without a usable
 * one.
 */
function open(itemsCount = 1000): void {
  render(<DialogHost />);
  act(() => openDialog(control => <ExportTableModal {...control} tablePath={tablePath} itemsCount={itemsCount} />));
}

/**
 * Gives null for a missing button, which lets a test assert its absence.
 */
const button = (name: string) => screen.queryByRole<HTMLButtonElement>('button', { name });
const click = (name: string) => user.click(button(name)!);
const status = () => screen.queryByRole('status')?.textContent;
const percent = () => screen.queryByRole('progressbar')?.getAttribute('aria-valuenow');

test('an export to a file is followed to its end, whatever the estimate of its items was', async () => {
  open();
  await click('Export Table');
  // No answer of the save dialog is queued yet, and that counts as an aborted choice.
  expect(notifyInfo).toHaveBeenCalledWith('Export aborted');
  fake.saveDialogs.push({ canceled: false, filePath: '/tmp/orders.csv' });
  await click('Export Table');
  // The request id is generated, so it is taken out before comparing. That nothing else was sent
  // shows that the aborted click made no request.
  const [{ requestId = '', ...request } = {}, ...others] = fake.sentOn('EXPORT_REQUEST');
  expect([request, others]).toEqual([{ tablePath, path: '/tmp/orders.csv', estimatedTotal: 1000 }, []]);

  const tell = (done: number, facts: { finish?: true; error?: string } = {}, id = requestId) =>
    act(() => fake.emit('EXPORT_RESULT', { requestId: id, done, finish: false, ...facts } as never));
  // A result with a foreign id must change nothing: the first text stays, and there is no bar at 0
  // percent.
  tell(999, {}, 'another');
  expect([status(), percent()]).toEqual(['Starting export...', undefined]);
  tell(250);
  expect([status(), percent()]).toEqual(['Processed 250 records (table count is approximate)', '25']);
  // 200 of 1000 would be 20 percent, but the bar does not go back from 25.
  tell(200);
  expect(percent()).toBe('25');
  // Five times the estimate is held at 99 until the finishing result comes.
  tell(5000);
  expect(percent()).toBe('99');
  tell(5000, { finish: true });
  expect(notifySuccess).toHaveBeenCalledWith('Table Exported!');
  expect(status()).toContain('5,000 records.');
  expect(button('Export Table')).toBeNull();
  await click('Show file');
  expect(fake.opened).toEqual(['/tmp/orders.csv']);
  await click('Close');
  // The export had ended, so closing has nothing to cancel.
  expect(fake.sentOn('EXPORT_CANCEL')).toEqual([]);
});

test('a failed export says why and can begin again, and closing ends it', async () => {
  // With an estimate of 0 no percentage can be given, so the bar stays away even after 9 records.
  open(0);
  fake.saveDialogs.push({ canceled: false, filePath: '/a.json' }, { canceled: false, filePath: '/b.json' });
  await click('Export Table');
  const { requestId = '' } = fake.sentOn('EXPORT_REQUEST')[0]!;
  act(() => fake.emit('EXPORT_RESULT', { requestId, done: 0, finish: true, error: 'EACCES: /a.json' }));
  expect(screen.getByRole('alert').textContent).toBe('EACCES: /a.json');
  await click('Export Table');
  const second = fake.sentOn('EXPORT_REQUEST')[1]!;
  act(() => fake.emit('EXPORT_RESULT', { requestId: second.requestId!, done: 9, finish: false }));
  expect([screen.queryByRole('alert'), percent()]).toEqual([null, undefined]);
  // Escape must not stop a running export; only the button, which now reads Cancel, does so below.
  await user.keyboard('{Escape}');
  expect(fake.sentOn('EXPORT_CANCEL')).toEqual([]);
  expect(hasUnsavedChanges()).toBe(true);
  await click('Cancel');
  expect(fake.sentOn('EXPORT_CANCEL')).toEqual([{ requestId: second.requestId }]);
});

// This test leaves S3 as the remembered choice in the modal's module, so a test added after it
// would open with S3 selected.
test('an export to S3 wants a sound destination and ends in the console', async () => {
  open();
  await user.click(screen.getByText("Using 'Export to S3' feature"));
  const path = screen.getByRole('textbox', { name: 'S3 destination path' });
  const owner = screen.getByRole('textbox', { name: 'Bucket owner account ID' });
  const canExport = () => button('Export Table')?.disabled === false;
  const allowed: Record<string, boolean> = {};
  // The first has no bucket and the second lacks a slash; a bucket alone is enough, and blanks
  // around the path are accepted.
  for (const text of ['s3://', 's3:/bucket', 's3://bucket', ' s3://bucket/a/b ']) {
    await user.clear(path);
    await user.type(path, text);
    allowed[text] = canExport();
  }
  expect(allowed).toEqual({ 's3://': false, 's3:/bucket': false, 's3://bucket': true, ' s3://bucket/a/b ': true });
  // Eleven digits, one short of an account ID, must block the export even though the path is
  // sound.
  await user.type(owner, '12345678901');
  expect(canExport()).toBe(false);
  await user.clear(owner);
  // The field still holds the last text of the loop, and Enter submits it without the button.
  await user.type(path, '{Enter}');
  const { requestId = '', ...request } = fake.sentOn('EXPORT_S3_REQUEST')[0]!;
  // The emptied owner is left out of the request rather than sent as an empty string.
  expect(request).toEqual({ tablePath, s3Path: ' s3://bucket/a/b ', exportFormat: 'DYNAMODB_JSON' });

  const common = { requestId, exportArn: 'arn', pollCount: 3 };
  act(() => fake.emit('EXPORT_S3_RESULT', { ...common, exportStatus: 'IN_PROGRESS', finish: false }));
  expect(status()).toMatch(/^AWS export is IN_PROGRESS\. Status check #3\./);
  // DynamoDB goes on without the page.
  expect(hasUnsavedChanges()).toBe(false);
  const where = { bucket: 'bucket', path: 'a/b' };
  act(() => fake.emit('EXPORT_S3_RESULT', { ...common, ...where, exportStatus: 'COMPLETED', finish: true }));
  // The path a/b gets a closing slash and is then encoded, whereas the empty prefix below stays
  // empty.
  expect(fake.opened).toEqual(['https://s3.console.aws.amazon.com/s3/buckets/bucket?prefix=a%2Fb%2F']);
  expect(s3ConsoleAddress('bucket', '')).toMatch(/\?prefix=$/);
  expect(button('Show file')).toBeNull();
});
