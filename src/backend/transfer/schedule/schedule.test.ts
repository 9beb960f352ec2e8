/*
 * Tests the schedules from the due time down to the files on disk. The directory is real, while
 * the clock and the store are the variables `now` and `stored`, set anew before each test. A
 * second scheduler made over the same `stored` plays a restart of the program. No scheduler here
 * is started, so time passes only when a test moves `now`, and runs begin only through `tick` or
 * `runNow`.
 */
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startTableSession } from '../../../../test/support/tableSession';
import type { ScheduledExport, ScheduledExportsChange, ScheduledExportView } from '../../../shared/protocol/transfer';
import type { AwsProfile } from '../../connections/types';
import { ExportScheduler } from './ExportScheduler';
import { scheduledExportFileName } from './exportFileNames';
import { handleScheduledExportsRequest } from './handleScheduledExportsRequest';
import { nextScheduledRun } from './nextScheduledRun';
import type { RunExport } from './runScheduledExport';
import { validateSchedule } from './validateSchedule';
import { waitForTable } from './waitForTable';

/**
 * Text without a zone is read as local time, as daily times are, so the tests hold in every time
 * zone.
 */
const local = (text: string) => new Date(text).getTime();
const MORNING = local('2026-03-02T08:00');
const HOUR = 3_600_000;

let directory: string;
let stored: unknown;
let now: number;
/**
 * Collects the changes of all schedulers of a test, in order.
 */
let changes: ScheduledExportsChange[];

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'sorvanta-schedule-'));
  stored = undefined;
  now = MORNING;
  changes = [];
});
afterEach(() => rm(directory, { recursive: true }));

/**
 * Writes a real file, because file names and retention go by what the directory holds.
 */
const exportOneItem: RunExport = async (_run, path) => {
  await writeFile(path, '[]');
  return { itemCount: 1 };
};

/** A program that was just started. What it stores is there for the next one. */
function startScheduler(runExport = exportOneItem): ExportScheduler {
  return new ExportScheduler({
    store: {
      getItem: async () => stored,
      setItem: async (_key, value) => {
        // The copy through JSON keeps later changes of the objects out of the store and drops
        // members that are undefined.
        stored = JSON.parse(JSON.stringify(value));
      },
    },
    runExport,
    onChange: change => changes.push(change),
    now: () => now,
  });
}

/**
 * A function, since `directory` is only known once a test has begun.
 */
const details = (facts: object = {}) => ({
  tablePath: 'dev#eu-west-1#orders',
  format: 'json',
  directory,
  every: { minutes: 60 },
  ...facts,
});

const files = async () => (await readdir(directory)).sort();

// The daily time is 09:00 in each case. Created at 08:00 and seen at 11:00, the export has a due
// time in the past; a run at 09:00 moves it to the next day.
test.each([
  { when: 'made before the time of day', createdAt: '08:00', now: '08:30', next: '2026-03-02T09:00' },
  { when: 'made after the time of day', createdAt: '10:00', now: '10:30', next: '2026-03-03T09:00' },
  { when: 'missed today', createdAt: '08:00', now: '11:00', next: '2026-03-02T09:00' },
  { when: 'run today', createdAt: '08:00', lastRun: '09:00', now: '11:00', next: '2026-03-03T09:00' },
])('a daily export that was $when is due at $next', ({ createdAt, lastRun, now: time, next }) => {
  const at = (clock: string) => new Date(`2026-03-02T${clock}`).toISOString();
  const schedule = { enabled: true, every: { dailyAt: '09:00' }, createdAt: at(createdAt) } as ScheduledExport;
  // Even a run that has not ended counts, as only its time matters for the next one.
  if (lastRun) schedule.lastRun = { at: at(lastRun), trigger: 'schedule', status: 'running' };
  expect(new Date(nextScheduledRun(schedule, local(`2026-03-02T${time}`))!)).toEqual(new Date(next));
});

test('a run that was missed without the program is caught up once, by the next one', async () => {
  const { id } = await startScheduler().add(details({ every: { dailyAt: '9:00' } }));
  // The times of 2, 3 and 4 March have all passed by now, yet they must give one run together.
  now = local('2026-03-04T11:00');
  const scheduler = startScheduler();
  // Both ticks see the export as due. The second must find it running and leave it alone.
  await Promise.all([scheduler.tick(), scheduler.tick()]);
  expect(await files()).toHaveLength(1);
  // A third scheduler knows only what was stored, so this proves that the outcome got there.
  const [view] = await startScheduler().list();
  expect(view).toMatchObject({
    id,
    every: { dailyAt: '09:00' },
    running: false,
    nextRunAt: new Date('2026-03-05T09:00').toISOString(),
    lastRun: { status: 'success', trigger: 'catch-up', itemCount: 1, filePath: join(directory, (await files())[0]!) },
  });
  // One change from adding, two from the single run. A second run would show up here as well.
  expect(changes.map(({ schedules }) => schedules[0]?.lastRun?.status)).toEqual([undefined, 'running', 'success']);
});

test('an interval begins with the last run, or with switching it on again', async () => {
  const scheduler = startScheduler();
  const { id } = await scheduler.add(details());
  // In hours after 08:00, the time at which the schedule is made.
  const nextRun = ({ nextRunAt = '' }: ScheduledExportView) => (Date.parse(nextRunAt) - MORNING) / HOUR;
  now += HOUR / 2;
  // Run at 08:30, so due an hour later: 0.5 + 1 = 1.5.
  expect(nextRun(await scheduler.runNow(id))).toBe(1.5);
  expect((await scheduler.update(id, { enabled: false })).nextRunAt).toBeUndefined();
  now += 5 * HOUR;
  // By the last run it would be overdue for hours, but it is switched off.
  await scheduler.tick();
  expect(await files()).toHaveLength(1);
  // Switched on 5.5 hours after the beginning, so due at 6.5. Counted from the last run it would
  // be 1.5, long past.
  expect(nextRun(await scheduler.update(id, { enabled: true }))).toBe(6.5);
});

test('the newest files are kept, also when the clock went back, and no other file is touched', async () => {
  const scheduler = startScheduler();
  const { id } = await scheduler.add(details({ keepLast: 2 }));
  // One name that merely resembles the table's, and one hidden file that belongs to another
  // schedule id.
  const others = ['orders.json', `.${scheduledExportFileName({ id: 'other', ...details() } as never, new Date(), 0)}`];
  for (const name of others) await writeFile(join(directory, name), '');
  const nameAt = (time: string, suffix = 0) =>
    scheduledExportFileName({ id, tablePath: 'dev#eu-west-1#orders', format: 'json' }, new Date(time), suffix);
  // Has the beginning and the ending of an unfinished file of this very schedule, so the next run
  // must remove it.
  await writeFile(join(directory, `.${nameAt('2026-03-01T08:00')}.7.uuid.export.tmp`), 'left by a crash');

  // The clock stands still, so the three files get no suffix, 1 and 2. After the third run there
  // are two older files and one new one: 2 + 1 - 2 = 1 is surplus, and the first goes.
  for (let run = 0; run < 3; run++) await scheduler.runNow(id);
  expect(await files()).toEqual([...others, nameAt('2026-03-02T08:00', 1), nameAt('2026-03-02T08:00', 2)].sort());
  // The next file is named 07:00 and would sort as the oldest. It must stay all the same, and
  // suffix 1 goes instead.
  now -= HOUR;
  const { lastRun } = await scheduler.runNow(id);
  expect(lastRun).toMatchObject({ filePath: join(directory, nameAt('2026-03-02T07:00')) });
  expect(await files()).toEqual([...others, nameAt('2026-03-02T07:00'), nameAt('2026-03-02T08:00', 2)].sort());
});

test('a run ends with its reason when it fails, is removed, or loses its program', async () => {
  // Ends early only through its signal, and then by rejecting.
  const waitForever: RunExport = ({ signal }) => sleep(60_000, { itemCount: 0 }, { signal });
  const failing = startScheduler(async () => {
    // The code is expected in front of the message in the record.
    throw Object.assign(new Error('no space left'), { code: 'ENOSPC' });
  });
  const { id } = await failing.add(details());
  expect((await failing.runNow(id)).lastRun).toMatchObject({ status: 'error', error: 'ENOSPC: no space left' });

  const scheduler = startScheduler(waitForever);
  await scheduler.load();
  // Not awaited yet, because this run ends only when the schedule is removed.
  const run = scheduler.runNow(id);
  // `runNow` waits for the list before it enters the run, so the second call must not come before
  // this shows.
  await expect.poll(() => changes.at(-1)?.schedules[0]?.running).toBe(true);
  await expect(scheduler.runNow(id)).rejects.toThrow('This export is already running.');
  const interrupted = 'The export was interrupted because Sorvanta closed.';
  // Another scheduler over the same store finds the record 'running' and takes it for a run that
  // lost its program.
  expect((await startScheduler().list())[0]?.lastRun).toMatchObject({ status: 'error', error: interrupted });
  await scheduler.remove(id);
  // Resolves although the export was aborted. Its outcome must not bring the removed schedule back
  // into the store.
  await run;
  expect([stored, await files()]).toEqual([[], []]);
  await expect(scheduler.runNow(id)).rejects.toThrow('This scheduled export no longer exists.');
});

// Patience is five minutes: signing in after one minute is early enough, after an hour it is too
// late.
test.each([
  { profile: 'that signs in late', signsInAt: 60_000, error: undefined },
  { profile: 'that nobody signs in', signsInAt: HOUR, error: 'Sign in first' },
])('an export waits for a profile $profile, and bothers the page once', async ({ signsInAt, error }) => {
  let time = 0;
  let listed = 0;
  const profile: AwsProfile = { name: 'dev', regions: [], status: 'signed-out' };
  const loadRegion = async () => {
    listed += 1;
    return { name: 'eu-west-1', tables: ['orders'], ...(profile.status && { error: { message: 'Sign in first' } }) };
  };
  // Moves the clock instead of waiting. The profile counts as signed in once its status is gone.
  const sleep = async (milliseconds: number) => {
    time += milliseconds;
    if (time >= signsInAt) delete profile.status;
  };
  const store = { profiles: new Map([['dev', profile]]), loadRegion } as never;
  const { signal } = new AbortController();
  const options = { signal, patienceMs: 5 * 60_000, sleep, now: () => time };
  const outcome = await waitForTable(store, 'dev#eu-west-1#orders', options).catch(failure => failure.message);
  // In both cases the region may be loaded only once, however long the wait.
  expect([outcome, listed]).toEqual([error, 1]);
});

test('an export finds a table that was made anew after a request had missed it', async () => {
  const session = await startTableSession();
  const tablePath = await session.createTable('Orders');
  const { sdk } = session.tableAt(tablePath);
  const { Table } = await sdk.describeTable({ TableName: 'Orders' });
  await sdk.deleteTable({ TableName: 'Orders' });
  // Loading after the deletion makes the store forget the table, which is the state the export has
  // to cope with.
  await session.store.loadRegion('local', 'eu-west-1', { force: true });
  expect(session.store.getTableByPath(tablePath)).toBeUndefined();

  const { KeySchema, AttributeDefinitions } = Table ?? {};
  await sdk.createTable({ TableName: 'Orders', KeySchema, AttributeDefinitions, BillingMode: 'PAY_PER_REQUEST' });
  // No patience, as in a manual run: the new table must be found all the same.
  await waitForTable(session.store, tablePath, { signal: new AbortController().signal, patienceMs: 0 });
  expect(session.store.getTableByPath(tablePath)).toBeDefined();
  await session.dispose();
});

test('what was reset does not come back with the next change', async () => {
  const scheduler = startScheduler();
  await scheduler.add(details());
  // Emptied behind the scheduler's back, which still has the old schedule in memory until it
  // reloads.
  stored = undefined;
  await scheduler.reload();
  expect(changes.at(-1)?.schedules).toEqual([]);
  await scheduler.add(details({ format: 'csv' }));
  // The JSON schedule would be stored here too if the old list had survived.
  expect(stored).toMatchObject([{ format: 'csv' }]);
});

test('damaged records are left out, and the others live on', async () => {
  const sound = { id: 'a', createdAt: 'never', ...details(), enabled: true, unknown: 1 };
  // In order: no id, an unknown format, a sound one, the same id again, and no record at all.
  stored = [{}, { ...sound, format: 'xml', id: 'b' }, sound, { ...sound, format: 'csv' }, null];
  // The match also compares the length of the list, so nothing else may have been restored.
  expect(await startScheduler().list()).toMatchObject([
    { id: 'a', format: 'json', createdAt: '1970-01-01T00:00:00.000Z' },
  ]);
});

test.each([
  { change: { tablePath: 'dev#orders' }, error: 'Choose the table to export.' },
  { change: { format: 'xml' }, error: 'Export format must be JSON or CSV.' },
  { change: { directory: 'exports' }, error: 'Choose the directory that exports are written to.' },
  { change: { every: 5 }, error: 'Choose an interval in minutes or a daily time.' },
  { change: { every: { dailyAt: '9.05' } }, error: 'Daily time must use the 24-hour form "HH:MM".' },
  { change: { every: { dailyAt: '24:00' } }, error: 'Daily time must be between 00:00 and 23:59.' },
  { change: { every: { minutes: 10_081 } }, error: 'Interval must be a whole number of minutes between 1 and 10080.' },
  { change: { every: { minutes: '' } }, error: 'Interval must be a whole number of minutes between 1 and 10080.' },
  {
    change: { keepLast: 20_000 },
    error: 'Files to keep must be a whole number between 1 and 10000, or empty to keep everything.',
  },
])('$change is refused', ({ change, error }) => {
  // A change replaces the whole member: `every` is not merged with the interval in `details`.
  expect(() => validateSchedule({ ...details(), directory: '/exports', ...change })).toThrow(error);
});

test('the screen always gets an answer with the schedules', async () => {
  const request = handleScheduledExportsRequest(startScheduler());
  const ask = (payload: unknown) => request({ sender: { send: () => {} } }, payload as never);
  await writeFile(join(directory, 'file'), '');
  expect(await ask({ action: 'add', schedule: details() })).toMatchObject({ schedules: [{ format: 'json' }] });
  // A path below a plain file cannot be made by anybody, whatever rights the tests run with.
  const unusable = join(directory, 'file', 'folder');
  expect(await ask({ action: 'add', schedule: details({ directory: unusable }) })).toMatchObject({
    schedules: [{ format: 'json' }],
    error: expect.stringContaining(`The export directory ${unusable} cannot be used: ENOTDIR`),
  });
  // An unknown action is answered before the schedules are read, hence the empty list although one
  // is stored.
  expect(await ask({ action: 'explode' })).toEqual({
    action: 'explode',
    schedules: [],
    error: 'Unknown scheduled exports action "explode".',
  });
});
