/*
 * Drives the scheduled exports section through a fake platform, and tests the form check and the
 * wording functions directly. Each section test calls show, which sets up the backend's answers,
 * renders the section under a store and lets the first list request finish. The clicks that follow
 * are judged by what is on the screen and by the requests that the fake has recorded. The store
 * and the half-typed form both outlive a render, so the store is filled again before each test and
 * a test that leaves a form open has to cancel it.
 */
import { act, cleanup, render, screen, within } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { ScheduledExportView } from '../../../shared/protocol/transfer';
import { setPlatform } from '../../platform';
import { TabsContext } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { ScheduledExportsSection } from './ScheduledExportsSection';
import { EMPTY_SCHEDULE, validateScheduleForm } from './scheduleForm';
import { describeLastRun, describeNextRun, describeSchedule } from './scheduleTexts';

const region = (name: string, ...names: string[]) => ({ name, tables: names.map(tableName => ({ tableName })) });
/**
 * The profiles stand in reverse alphabetical order, so the option list in the first test can match
 * only if the labels are sorted: home must come before work.
 */
const profiles = [
  { name: 'work', regions: [region('eu-west-1', 'orders')] },
  { name: 'home', regions: [region('us-east-1', 'photos')] },
];
/**
 * The next run lies far in the future, so the schedule does not count as due, while createdAt
 * serves further down as a time that has passed.
 */
const SCHEDULE: ScheduledExportView = {
  id: 'a',
  createdAt: '2026-01-01T00:00:00.000Z',
  tablePath: 'work#eu-west-1#orders',
  format: 'json',
  directory: '/exports',
  every: { minutes: 90 },
  enabled: true,
  running: false,
  nextRunAt: '2100-01-01T00:00:00.000Z',
};

let fake: FakePlatform;
let user: UserEvent;

beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
  user = userEvent.setup({ delay: null });
  // One test empties the profiles, and the store is shared by the whole module, so they are put
  // back here.
  store.dispatch({ profiles });
});

/**
 * The reducer takes the dispatched object as the whole next state, so a dispatch replaces
 * everything and merges nothing.
 */
const store = createStore<object, object>((_state, next) => next, {});

/** Shows the section; every answer has these schedules, and the errors in their order. */
async function show(schedules: ScheduledExportView[], ...errors: (string | undefined)[]): Promise<void> {
  // The list request on mounting takes the first error, so tests that want a later action to fail
  // pass undefined first. Once the errors are used up, shift gives undefined and the remaining
  // answers succeed.
  fake.onInvoke('SCHEDULED_EXPORTS_REQUEST', ({ action }) => ({ action, schedules, error: errors.shift() }));
  render(
    <TabsContext.storeContext value={store as never}>
      <ScheduledExportsSection />
    </TabsContext.storeContext>,
  );
  // Lets the answer to the list request arrive and render, so that tests start from a filled
  // section.
  await act(async () => {});
}

const click = (name: string) => user.click(screen.getByRole('button', { name }));
/**
 * Leaves out the list request that mounting sends, so what remains is what the user's own clicks
 * caused.
 */
const requests = () => fake.sentOn('SCHEDULED_EXPORTS_REQUEST').slice(1);

test('a new schedule is sent as it was typed, and what the backend refuses can be mended', async () => {
  const error = 'The export directory /x cannot be used: EACCES';
  await show([], undefined, error);
  screen.getByText('No scheduled exports yet.');
  await click('New schedule');
  const tables = screen.getByRole('combobox', { name: 'Table to export' });
  expect(
    within(tables)
      .getAllByRole('option')
      .map(({ textContent }) => textContent),
  ).toEqual(['home / us-east-1 / photos', 'work / eu-west-1 / orders']);
  await user.click(screen.getByText('daily at'));
  await user.clear(screen.getByLabelText('Daily time (HH:MM)'));
  // Enter submits the form while the directory is still empty. The time is acceptable with a
  // one-digit hour, so the complaint is about the directory, and 7:05 is sent later as 07:05.
  await user.type(screen.getByLabelText('Daily time (HH:MM)'), '7:05{Enter}');
  expect(screen.getByRole('alert').textContent).toBe('Choose the directory that exports are written to.');
  // Queues the answer for the directory dialog that the next click opens.
  fake.openDialogs.push({ canceled: false, filePaths: ['/x'] });
  await click('Choose…');
  expect(screen.queryByRole('alert')).toBeNull();
  await click('Save schedule');
  expect((await screen.findByRole('alert')).textContent).toBe(error);
  // The refused form has kept its values, so a second save without any typing sends the same
  // schedule again. This time no error is left in the queue, and the form closes.
  await click('Save schedule');
  await expect.poll(() => screen.queryByRole('form')).toBeNull();
  // Nobody picked a table in this test: the path is that of the first option in sorted order.
  const schedule = {
    tablePath: 'home#us-east-1#photos',
    format: 'json',
    directory: '/x',
    every: { dailyAt: '07:05' },
    enabled: true,
  };
  expect(requests()).toEqual([
    { action: 'add', schedule },
    { action: 'add', schedule },
  ]);
});

test('what was typed is there again after a look at the tables, until it is given up', async () => {
  await show([]);
  await click('New schedule');
  await user.type(screen.getByLabelText('Export directory'), '/nightly');
  // Unmounts the section as leaving the page would. The form is open again on the next render
  // without a click on New schedule.
  cleanup();
  await show([]);
  expect(screen.getByLabelText<HTMLInputElement>('Export directory').value).toBe('/nightly');
  await click('Cancel');
  cleanup();
  await show([]);
  await click('New schedule');
  expect(screen.getByLabelText<HTMLInputElement>('Export directory').value).toBe('');
  // Without this last cancel the open form would carry over into the next test, which needs the
  // New schedule button.
  await click('Cancel');
});

test('the table that the form shows is the one that is exported, however late the tables come', async () => {
  store.dispatch({ profiles: [] });
  await show([]);
  await click('New schedule');
  const tables = screen.getByRole<HTMLSelectElement>('combobox', { name: 'Table to export' });
  expect(tables.selectedOptions[0]?.textContent).toBe('No tables loaded');
  // The work profile arrives alone and is selected. Then home arrives, which sorts before it, and
  // the selection must stay on work instead of following the first place in the list.
  act(() => store.dispatch({ profiles: profiles.slice(0, 1) }));
  act(() => store.dispatch({ profiles }));
  expect(tables.selectedOptions[0]?.textContent).toBe('work / eu-west-1 / orders');
  await user.type(screen.getByLabelText('Export directory'), '/x{Enter}');
  expect(requests()).toMatchObject([{ schedule: { tablePath: 'work#eu-west-1#orders' } }]);
});

test('a schedule is run, paused and, after a question, removed', async () => {
  // The list request gets undefined, the run gets the error, and pausing and removing succeed.
  await show([SCHEDULE], undefined, 'This export is already running.');
  await click('Run orders (work / eu-west-1) now');
  expect(screen.getByRole('alert').textContent).toBe('This export is already running.');
  await click('Pause orders (work / eu-west-1)');
  expect(screen.queryByRole('alert')).toBeNull();
  await click('Remove orders (work / eu-west-1)');
  // Keep withdraws the question, which is why only one remove request is expected although Remove
  // is clicked twice.
  await click('Keep');
  await click('Remove orders (work / eu-west-1)');
  await click('Confirm removing orders (work / eu-west-1)');
  expect(requests()).toEqual([
    { action: 'runNow', id: 'a' },
    { action: 'update', id: 'a', schedule: { enabled: false } },
    { action: 'remove', id: 'a' },
  ]);
  // The backend reports this change unasked, so the row must follow the event without another
  // request.
  act(() => fake.emit('SCHEDULED_EXPORTS_CHANGED', { changedId: 'a', schedules: [{ ...SCHEDULE, running: true }] }));
  screen.getByText('Running');
});

test.each([
  { form: { tablePath: '' }, problem: 'Choose the table to export.' },
  { form: { minutes: '0' }, problem: 'Enter an interval between 1 and 10080 minutes.' },
  { form: { minutes: '1.5' }, problem: 'Enter an interval between 1 and 10080 minutes.' },
  { form: { minutes: '' }, problem: 'Enter an interval between 1 and 10080 minutes.' },
  { form: { minutes: '10081' }, problem: 'Enter an interval between 1 and 10080 minutes.' },
  { form: { cadence: 'daily', dailyAt: '7:5' }, problem: 'Enter the daily time as HH:MM (24-hour).' },
  { form: { cadence: 'daily', dailyAt: '24:00' }, problem: 'Enter the daily time as HH:MM (24-hour).' },
  { form: { keepLast: '0' }, problem: 'Files to keep must be a whole number of at least 1, or empty.' },
] as const)('$form is refused before it is sent', ({ form, problem }) => {
  // Everything here passes the check, so the one field that a row overrides must be the cause of
  // the problem. The path only has to be non-empty, since the check does not take it apart.
  const sound = { ...EMPTY_SCHEDULE, tablePath: 'a#b#c', directory: '/x' };
  expect(validateScheduleForm({ ...sound, ...form })).toEqual({ problem });
});

test('schedules and runs are told in words', () => {
  // One value for each branch: 10080 is 7 times 1440, 120 is 2 times 60, and 90 divides evenly by
  // neither a day nor an hour.
  const minutes = [10_080, 1440, 120, 90, 60];
  expect(minutes.map(count => describeSchedule({ minutes: count }))).toEqual([
    'Every 7 days',
    'Every day',
    'Every 2 hours',
    'Every 90 min',
    'Every hour',
  ]);
  expect(describeNextRun({ ...SCHEDULE, enabled: false })).toBe('Paused');
  expect(describeNextRun({ ...SCHEDULE, nextRunAt: SCHEDULE.createdAt })).toBe('Due now');
  const run = { at: SCHEDULE.createdAt, trigger: 'manual', durationMs: 1 } as const;
  // The pattern leaves the time open, because its format depends on the locale and time zone of
  // the machine.
  expect(describeLastRun({ ...run, status: 'error', error: '' })).toMatch(/^Failed .*: unknown error$/);
  const partly = { ...run, status: 'success', filePath: '/x', itemCount: 1200, error: 'No room' } as const;
  expect(describeLastRun(partly)).toMatch(/^OK .* \(1,200 items\): No room$/);
});
