/*
 * Exports a table of 261 items from a scripted AWS to a real file in a temporary directory, and
 * checks both the reports and what is left on disk. `exportTable` sends the request and collects
 * reports until one is marked as finished. The table is filled once, whereas the directory is new
 * for each test and already holds a file, so that a failed export can be seen to leave it alone.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { type AwsTable, awsForTests, createAwsTable } from '../../../../test/support/awsTable';
import type { Answer } from '../../../../test/support/fakeAws';
import { everyKindOfValue } from '../../../../test/support/samples/everyKindOfValue';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { ExportProgress, ExportRequest } from '../../../shared/protocol/transfer';
import { type Item, itemToAttributeValues, parseLosslessJson } from '../../../shared/values';
import { cancelOn, RunningRequests } from '../../tables/requests/RunningRequests';
import { handleExportRequest } from './handleExportRequest';

const EVERY_KIND: Item = { id: 'every kind', ...everyKindOfValue };
/**
 * The handler is given an event but these tests need nothing from it, so an empty one will do.
 */
const event = {} as MessageEvent;
const server = awsForTests();
let loaded: AwsTable;
let directory: string;

beforeAll(async () => {
  loaded = await createAwsTable('orders');
  // With the item of every kind this makes 261, just over one page of 250, so an export has to
  // follow the pagination key once.
  const numbered = Array.from({ length: 260 }, (_, index) => ({ id: `${index}`, index }));
  const writes = [EVERY_KIND, ...numbered].map(Item => ({ PutRequest: { Item } }));
  // A batch write takes at most 25 items: 261 go in as ten full batches and one of 11.
  for (let start = 0; start < writes.length; start += 25) {
    await loaded.table.batchWrite({ RequestItems: { orders: writes.slice(start, start + 25) } });
  }
});
beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'sorvanta-export-'));
  // Old content tells an untouched file from one that was replaced or emptied.
  await writeFile(join(directory, 'orders.json'), 'old');
});
afterEach(() => rm(directory, { recursive: true }));

/** Exports without real pauses and gives everything that was reported. */
function exportTable(request: Partial<ExportRequest> = {}, running = new RunningRequests(), onReport = () => {}) {
  const reports: ExportProgress[] = [];
  return new Promise<ExportProgress[]>(resolve => {
    const send = (_channel: string, report?: unknown) => {
      reports.push(report as ExportProgress);
      onReport();
      // A report without `finish` leaves the promise pending, so failures resolve it as well and
      // are read from the last report.
      if (reports.at(-1)?.finish) resolve(reports);
    };
    // Replaces just the pause between attempts; the number of attempts stays that of
    // `exportRetries`.
    const options = { running, retry: { sleep: async () => {} } };
    const path = join(directory, 'orders.json');
    handleExportRequest(
      send,
      loaded.store,
      options,
    )(event, {
      requestId: 'r',
      tablePath: loaded.tablePath,
      path,
      estimatedTotal: 200,
      ...request,
    });
  });
}

const content = () => readFile(join(directory, 'orders.json'), 'utf8');

test('every item is in the file, with values of every kind as they were', async () => {
  const reports = await exportTable();
  // The first report comes before anything is read. Then follow one page of 250 and one of 11, and
  // the end repeats the total. The estimate of 200 is passed on as given, even when the count
  // exceeds it.
  expect(reports).toEqual([
    { requestId: 'r', done: 0, estimatedTotal: 200, finish: false },
    { requestId: 'r', done: 250, estimatedTotal: 200, finish: false },
    { requestId: 'r', done: 261, estimatedTotal: 200, finish: false },
    { requestId: 'r', done: 261, estimatedTotal: 200, finish: true },
  ]);
  const items = parseLosslessJson(await content()) as Item[];
  // Distinct ids show that no item was written twice in place of another; the count alone would
  // not.
  expect(new Set(items.map(({ id }) => id)).size).toBe(261);
  const written = items.find(({ id }) => id === EVERY_KIND.id)!;
  // Compared as attribute values, so what counts is what DynamoDB would store and not how the item
  // is written down in JSON.
  expect(itemToAttributeValues(written)).toEqual(itemToAttributeValues(EVERY_KIND));
  // Nothing else may remain beside the export, such as a partly written file.
  expect(await readdir(directory)).toEqual(['orders.json']);
});

/** Refuses every page but the first. */
const refusal = (code: string): Answer => ({
  // A first scan has no start key and passes, which is why these failures come with 250 items
  // done.
  when: ({ input }) => input.ExclusiveStartKey !== undefined,
  error: { code },
});

test.each<{ fault: string; answer?: Answer; request?: Partial<ExportRequest>; error: RegExp; done?: number }>([
  { fault: 'a table that is not loaded', request: { tablePath: 'dev#x#y' }, error: /^Table not found for dev#x#y$/ },
  { fault: 'a wrong ending', request: { path: '/tmp/a.txt' }, error: /^Export path must end in .json or .csv$/ },
  { fault: 'a missing directory', request: { path: '/nowhere/a.csv' }, error: /^ENOENT.*\/nowhere/ },
  {
    fault: 'a table that vanishes',
    answer: refusal('ResourceNotFoundException'),
    error: /^Reading table orders \(dev, eu-west-1\) failed: ResourceNotFoundException/,
    done: 250,
  },
  {
    fault: 'a session that ends',
    answer: refusal('ExpiredTokenException'),
    error: /^Reading table orders \(dev, eu-west-1\) failed: ExpiredTokenException/,
    done: 250,
  },
])('$fault is named, and leaves the old file', async ({ answer, request, error, done = 0 }) => {
  if (answer) server.aws.script('Scan', answer);
  const last = (await exportTable(request)).at(-1);
  // Failures before the first page still carry a count of 0, because the handler reports 0 before
  // it looks for the table or the directory.
  expect(last).toEqual({ requestId: 'r', error: expect.stringMatching(error), cancelled: false, done, finish: true });
  expect(await readdir(directory)).toEqual(['orders.json']);
  expect(await content()).toBe('old');
});

test('a page that cannot be had for a while is asked for again', async () => {
  // Five failures stay below the six attempts that `exportRetries` allows, so the export still
  // completes.
  server.aws.script('Scan', { error: { code: 'InternalServerError', status: 500 }, times: 5 });
  expect((await exportTable()).at(-1)).toMatchObject({ done: 261, finish: true });
});

test('a cancelled export ends while a page is awaited, and a second one with its id does not disturb it', async () => {
  const running = new RunningRequests();
  // The second page never gets an answer, so the export can end only through its signal.
  server.aws.script('Scan', { when: ({ input }) => input.ExclusiveStartKey !== undefined, hang: 'before' });
  let pages = 0;
  const reports = await exportTable({}, running, () => {
    pages += 1;
    // The first report is the 0 at the start. The second says that 250 items are written, and
    // after it the export turns to the page that hangs.
    if (pages !== 2) return;
    // Uses the same `running` and the same id. The refusal must be its sole report: a 0 before it
    // would look like progress of the first export.
    void exportTable({}, running).then(([refusal, ...others]) => {
      const error = 'An export with this request ID is already running';
      expect([refusal, others]).toEqual([{ requestId: 'r', error, finish: true }, []]);
      // Cancels only after the refusal has arrived, which proves that the first export was still
      // registered under its id.
      cancelOn('EXPORT_CANCEL', running)(event, { requestId: 'r' });
    });
  });
  expect(reports.at(-1)).toEqual({
    requestId: 'r',
    error: 'Export cancelled',
    cancelled: true,
    done: 250,
    finish: true,
  });
  expect(await readdir(directory)).toEqual(['orders.json']);
  expect(await content()).toBe('old');
});
