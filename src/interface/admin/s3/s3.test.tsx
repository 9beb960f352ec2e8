/*
 * Tests the messages, the page and the import details against a fake platform. The fake records
 * what is sent on each channel, and the tests emit the answers by hand. Each answer has to carry
 * the requestId of a recorded request, because the hooks ignore others. Counting the requests then
 * shows when something is asked again.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { ImportsExportsResult, RegionJobs } from '../../../shared/protocol/transfer';
import { setPlatform } from '../../platform';
import { DialogHost } from '../../state/dialogs';
import { createTab, type RegionRecord } from '../../state/tabs';
import { ImportDetailsModal } from './ImportDetailsModal';
import { ImportsExportsPage } from './ImportsExportsPage';
import { jobMessages } from './jobMessages';

vi.mock('../../ui/editor/CodeEditor');

let fake: FakePlatform;
beforeEach(() => {
  // A new fake for each test, so that the counts of requests start at zero.
  fake = createFakePlatform();
  setPlatform(fake);
});
// Only the last test uses fake timers, but restoring them here also covers a test that fails
// halfway.
afterEach(() => vi.useRealTimers());

/**
 * A region without any jobs, failed if an error is given.
 */
const regionWith = (region: string, error?: string): RegionJobs => ({
  region,
  imports: { ImportSummaryList: [] },
  exports: [],
  error,
});
/**
 * An answer that holds nothing and no failure, apart from the changes.
 */
const resultOf = (changes: Partial<ImportsExportsResult>) => ({
  requestId: 'r',
  path: 'dev',
  regions: [],
  errors: [],
  ...changes,
});

test('regions that fail alike share a message', () => {
  const message = 'UnknownOperationException: x';
  // Region a fails twice but is named once: the expected text starts with "a, b: ".
  const errors = ['a', 'b', 'a'].map(region => ({ region, message }));
  expect(jobMessages(resultOf({ errors }))).toEqual([expect.stringMatching(/^a, b: S3 import and export are not/)]);
  expect(jobMessages(resultOf({ regions: [regionWith('a', 'No.'), regionWith('b')] }))).toEqual(['a: No.']);
  // The same text as general error and as error without a region must come out once, with no
  // prefix.
  expect(jobMessages(resultOf({ error: 'Gone.', errors: [{ message: 'Gone.' }] }))).toEqual(['Gone.']);
});

test('only the latest answer about the profile of the tab is shown', async () => {
  // The page also contains the scheduled exports, which send a request of their own.
  fake.onInvoke('SCHEDULED_EXPORTS_REQUEST', ({ action }) => ({ action, schedules: [] }));
  const tab = createTab({ profileName: 'dev' });
  const { rerender } = render(<ImportsExportsPage tab={tab} regions={[]} />);
  const user = userEvent.setup({ delay: null });
  await user.click(screen.getAllByRole('button', { name: 'Refresh imports and exports' })[0]!);
  rerender(<ImportsExportsPage tab={{ ...tab, profileName: 'live' }} regions={[]} />);
  const requests = fake.sentOn('IMPORTS_EXPORTS_REQUEST');
  // One request from mounting, one from the click on refresh, and one from the change of profile.
  expect(requests.map(({ tablePath }) => tablePath)).toEqual(['dev', 'dev', 'live']);
  const answer = (index: number, error: string) =>
    act(() => fake.emit('IMPORTS_EXPORTS_RESULT', resultOf({ requestId: requests[index]!.requestId, error })));
  // The answers come out of order: the one to the last request first, then the one to the very
  // first, which must not replace it.
  answer(2, 'Latest.');
  answer(0, 'Late.');
  expect(screen.getByRole('alert').textContent).toBe('Imports and exports could not be loaded: Latest.');
});

test('the list is read again when nobody watches an export any more', async () => {
  fake.onInvoke('SCHEDULED_EXPORTS_REQUEST', ({ action }) => ({ action, schedules: [] }));
  // The cast allows a region with just the fields that the page reads.
  const regions = [{ name: 'eu-west-1', tables: [{ tableName: 'orders' }] }] as RegionRecord[];
  render(
    <>
      <ImportsExportsPage tab={createTab({ profileName: 'dev' })} regions={regions} />
      <DialogHost />
    </>,
  );
  const user = userEvent.setup({ delay: null });
  await user.click(screen.getByRole('button', { name: 'New Export to S3' }));
  await user.keyboard('{Enter}{Enter}');
  await user.type(screen.getByRole('textbox', { name: 'S3 destination path' }), 's3://lake/exports{Enter}');
  const { requestId = '' } = fake.sentOn('EXPORT_S3_REQUEST')[0]!;
  const started = { exportArn: 'arn', exportStatus: 'IN_PROGRESS', pollCount: 0 };
  // The export has started but not finished, so the dialog is still monitoring it.
  act(() => fake.emit('EXPORT_S3_RESULT', { requestId, finish: false, ...started }));
  // Still the request from mounting: a started export alone does not read the list again.
  expect(fake.sentOn('IMPORTS_EXPORTS_REQUEST')).toHaveLength(1);
  await user.click(screen.getByRole('button', { name: 'Stop monitoring' }));
  expect(fake.sentOn('IMPORTS_EXPORTS_REQUEST')).toHaveLength(2);
});

test('an import is asked for until it has ended or nobody looks any more', () => {
  vi.useFakeTimers();
  const importArn = 'arn';
  const draw = (isVisible: boolean) => (
    <ImportDetailsModal importArn={importArn} profile="dev" isVisible={isVisible} onClose={() => {}} />
  );
  const { rerender } = render(draw(true));
  const requests = () => fake.sentOn('GET_IMPORT_DETAILS');
  // Answers the latest request and then lets 6 seconds pass, more than the 5 seconds between
  // polls. An answer that is not final is therefore followed by the next request before this
  // returns.
  const answer = (ImportStatus: string, isTerminal: boolean) =>
    act(() => {
      const { requestId } = requests().at(-1)!;
      const end = isTerminal && { FailureMessage: 'No such key.', ErrorCount: 1_200 };
      const data = { ImportTableDescription: { ImportStatus, ...end } };
      fake.emit('IMPORT_DETAILS_RESULT', { requestId, importArn, isTerminal, data });
      vi.advanceTimersByTime(6_000);
    });
  answer('IN_PROGRESS', false);
  expect(requests()).toHaveLength(2);
  answer('FAILED', true);
  // A terminal answer starts no timer, so the count stays at two.
  expect(requests()).toHaveLength(2);
  expect(screen.getByRole('dialog', { name: 'Import details: FAILED' })).toBeTruthy();
  expect(screen.getByRole('alert').textContent).toBe('AWS failure: No such key.');
  expect(screen.getByRole('status').textContent).toMatch(/^AWS reports 1,200 errors: not all items were imported/);

  rerender(draw(false));
  rerender(draw(true));
  // Showing the dialog again asks at once, even though the last known status was final.
  expect(requests()).toHaveLength(3);
  answer('IN_PROGRESS', false);
  rerender(draw(false));
  act(() => vi.advanceTimersByTime(20_000));
  // The fourth request came from the 6 seconds within answer. The 20 seconds after hiding add
  // none.
  expect(requests()).toHaveLength(4);
});
