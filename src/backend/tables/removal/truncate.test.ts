/*
 * Runs the handlers that empty and delete tables against a fake AWS server and checks the reported
 * messages as well as what is left in the table. The server can be told to delay, refuse or hang a
 * request, which lets a test cancel at an exact moment. The server and the register of running
 * truncations are shared by all tests, so each test makes a table with its own name, and answers
 * scripted for one test should be used up within it.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { awsForTests } from '../../../../test/support/awsTable';
import { openBackendMessages } from '../../../../test/support/backendMessages';
import type { Answer } from '../../../../test/support/fakeAws';
import type { Events } from '../../../shared/protocol/channels';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { TruncateResult } from '../../../shared/protocol/tables';
import { StaticCredentials } from '../../connections/ManagedCredentials';
import type { TableListCache } from '../../connections/regions/TableListCache';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { DynamoTable } from '../../connections/table/DynamoTable';
import type { AwsProfile } from '../../connections/types';
import { ChannelHandlers } from '../../messaging/ChannelHandlers';
import { registerTableHandlers } from '../../messaging/registerTableHandlers';
import { runningSaves } from '../items/itemOperationHandlers';
import { handleDeleteTableRequest } from './deleteTable';
import { handleTruncateCancel, handleTruncateRequest } from './truncate';

const credentials = new StaticCredentials({ accessKeyId: 'AKIADEV', secretAccessKey: 'secret' });
const event = {} as MessageEvent;
const server = awsForTests();

/** A loaded table whose partition key is named like a reserved word. */
async function tableWith({ name, items }: { name: string; items: number }) {
  const profile: AwsProfile = { name: 'dev', credentials, regions: [{ name: 'eu-west-1', tables: [name] }] };
  const table = new DynamoTable(name, 'eu-west-1', () => profile);
  await table.sdk.createTable({
    TableName: name,
    AttributeDefinitions: [{ AttributeName: 'name', AttributeType: 'N' }],
    KeySchema: [{ AttributeName: 'name', KeyType: 'HASH' }],
    BillingMode: 'PAY_PER_REQUEST',
  });
  // Written in portions of 25, the most that one batch write accepts: 60 items go out as 25, 25
  // and 10.
  for (let start = 0; start < items; start += 25) {
    const numbers = Array.from({ length: Math.min(25, items - start) }, (_, index) => start + index);
    const writes = numbers.map(index => ({ PutRequest: { Item: { name: index, text: 'x' } } }));
    await table.batchWrite({ RequestItems: { [name]: writes } });
  }
  const tablePath = `dev#eu-west-1#${name}`;
  const store = {
    profiles: new Map([['dev', profile]]),
    // Any other path gives no table, which is how the first test gets its TABLE_NOT_FOUND error.
    getTableByPath: (path: string) => (path === tablePath ? table : undefined),
    reportTableMissing: () => {},
  };
  return { table, store, tablePath, profile };
}

type Loaded = Awaited<ReturnType<typeof tableWith>>;

/** Truncates without real pauses and gives everything that was reported. */
async function truncate({ store, tablePath }: Pick<Loaded, 'store' | 'tablePath'>, onResult?: () => void) {
  const results: TruncateResult[] = [];
  // Progress and the final answer arrive on the same channel, so the list holds both in order. The
  // callback runs inside the send, before the truncation goes on, so a cancel made there falls
  // between two batches.
  const send = (_channel: string, payload?: unknown) => {
    results.push(payload as Events['TRUNCATE_RESULT']);
    onResult?.();
  };
  // The pause that ends at once also ignores its signal, so cancelling in these tests takes effect
  // through the requests and not through a pause.
  await handleTruncateRequest(send, store, async () => {})(event, { tablePath, requestId: 'r' });
  return results;
}

test('a table is emptied batch by batch and stays', async () => {
  const loaded = await tableWith({ name: 'sixty', items: 60 });
  const results = await truncate(loaded);
  // Three batches give three reports, and the closing answer repeats the last counts with complete
  // added.
  expect(results).toEqual([
    { requestId: 'r', done: 25, scanned: 60, totalHint: 60 },
    { requestId: 'r', done: 50, scanned: 60, totalHint: 60 },
    { requestId: 'r', done: 60, scanned: 60, totalHint: 60 },
    { requestId: 'r', done: 60, scanned: 60, totalHint: 60, complete: true },
  ]);
  expect((await loaded.table.scan({ TableName: 'sixty' })).Items).toEqual([]);
  // The hint is still 60 for an empty table: it comes from the table's description and not from
  // counting.
  expect(await truncate(loaded)).toEqual([{ requestId: 'r', done: 0, scanned: 0, totalHint: 60, complete: true }]);
  expect(await truncate({ ...loaded, tablePath: 'dev#eu-west-1#gone' })).toMatchObject([
    {
      requestId: 'r',
      error: {
        code: 'TABLE_NOT_FOUND',
        message: 'The table is no longer available. Reload the profile and retry.',
      },
    },
  ]);
});

/**
 * Hands back the whole request as unprocessed, so that the service accepts the batch but deletes
 * nothing.
 */
const undone: Answer = { reply: ({ input }) => ({ UnprocessedItems: input.RequestItems }) };

test('what the service leaves undone is sent again, up to a limit', async () => {
  const loaded = await tableWith({ name: 'undone', items: 3 });
  // Nine refusals are the first attempt and its 8 retries, just enough to reach the limit.
  server.aws.script('BatchWriteItem', { ...undone, times: 9 });
  const before = server.aws.callsOf('BatchWriteItem').length;
  // No progress comes before the error, because 3 sent and 3 undone leave the count at 0.
  expect(await truncate(loaded)).toMatchObject([
    {
      cancelled: false,
      error: {
        code: 'UNPROCESSED_ITEMS_REMAIN',
        message: 'DynamoDB still returned 3 unprocessed delete request(s) after 8 retries.',
      },
    },
  ]);
  expect(server.aws.callsOf('BatchWriteItem')).toHaveLength(before + 9);
  // With one refusal fewer, the eighth retry gets through and the truncation completes.
  server.aws.script('BatchWriteItem', { ...undone, times: 8 });
  expect((await truncate(loaded)).at(-1)).toMatchObject({ done: 3, complete: true });
});

test('a failure that cannot pass ends the truncation at once', async () => {
  const loaded = await tableWith({ name: 'denied', items: 1 });
  // The answer is scripted once, so a second attempt would succeed and show up as a completed
  // truncation.
  server.aws.script('BatchWriteItem', { error: { code: 'AccessDeniedException', message: 'Not yours' } });
  expect(await truncate(loaded)).toMatchObject([
    { cancelled: false, error: { code: 'AccessDeniedException', message: 'Not yours' } },
  ]);
});

const CANCELLED = {
  requestId: 'r',
  cancelled: true,
  error: {
    kind: 'other',
    name: 'TruncateCancelled',
    code: 'TRUNCATE_CANCELLED',
    message: 'Table truncation cancelled.',
  },
};

test('a truncation is cancelled between batches and while a request hangs', async () => {
  const cancel = () => handleTruncateCancel()(event, { requestId: 'r' });
  // Nothing runs under this id yet. The early cancel must neither fail nor stop the truncation
  // that starts afterwards.
  cancel();
  const loaded = await tableWith({ name: 'stopped', items: 60 });
  // The callback cancels at the first report. One batch is gone by then, so 60 - 25 = 35 items
  // stay.
  expect(await truncate(loaded, cancel)).toEqual([{ requestId: 'r', done: 25, scanned: 60, totalHint: 60 }, CANCELLED]);
  expect((await loaded.table.scan({ TableName: 'stopped' })).Items).toHaveLength(35);

  server.aws.script('Scan', { hang: 'before' });
  const scans = server.aws.callsOf('Scan').length;
  const work = truncate(loaded);
  // Waits until the scan has reached the server. A cancel before that would not test a hanging
  // request.
  await expect.poll(() => server.aws.callsOf('Scan')).toHaveLength(scans + 1);
  cancel();
  // No batch had begun, so the cancellation is the only message.
  expect(await work).toEqual([CANCELLED]);
});

test('a cancelled truncation takes the answer of its last batch, and counts what got none', async () => {
  const cancel = () => handleTruncateCancel()(event, { requestId: 'r' });
  const loaded = await tableWith({ name: 'unanswered', items: 60 });
  // Cancels while a delete batch is under way: the server has received the write but the
  // truncation has no answer yet.
  const cancelAtNextWrite = async () => {
    const before = server.aws.callsOf('BatchWriteItem').length;
    const work = truncate(loaded);
    await expect.poll(() => server.aws.callsOf('BatchWriteItem')).toHaveLength(before + 1);
    cancel();
    return work;
  };
  // An answer after 100 ms is well within the two seconds that a cancelled truncation waits, so
  // its 25 deletions are counted.
  server.aws.script('BatchWriteItem', { times: 1, delayMs: 100 });
  expect(await cancelAtNextWrite()).toMatchObject([{ done: 25 }, CANCELLED]);
  // Here the server deletes the items but does not answer. After the waiting time the 25 keys are
  // reported as unanswered and not as done, since the client cannot know their fate.
  server.aws.script('BatchWriteItem', { times: 1, hang: 'after' });
  expect(await cancelAtNextWrite()).toMatchObject([{ done: 0, unanswered: 25 }, CANCELLED]);
  // Both batches took effect, the unanswered one too: 60 - 25 - 25 = 10.
  expect((await loaded.table.scan({ TableName: 'unanswered' })).Items).toHaveLength(10);
});

test('a truncation ends with the session that asked for it', async () => {
  const { store, tablePath, table } = await tableWith({ name: 'left', items: 1 });
  const { router, emit, send, eventsOn } = openBackendMessages();
  const channels = new ChannelHandlers(router);
  registerTableHandlers(channels, emit, store as unknown as ProfileStore);
  server.aws.script('Scan', { hang: 'before', times: 1 });
  const scans = server.aws.callsOf('Scan').length;
  const work = send('TRUNCATE_REQUEST', { tablePath, requestId: 'r' });
  await expect.poll(() => server.aws.callsOf('Scan')).toHaveLength(scans + 1);
  // Disposing of the channels has to cancel the truncation by itself; no cancel message is sent.
  // Otherwise the work awaited next would hang on the scan.
  channels.dispose();
  await work;
  expect(eventsOn('TRUNCATE_RESULT')).toEqual([CANCELLED]);
  expect((await table.scan({ TableName: 'left' })).Items).toHaveLength(1);
});

test('a truncation that ends leaves the next one with the same id cancellable', async () => {
  const loaded = await tableWith({ name: 'twice', items: 1 });
  server.aws.script('Scan', { times: 1, delayMs: 100 });
  // The scripts are used in order, so the first truncation gets the slow scan and the second one
  // the scan that hangs.
  server.aws.script('Scan', { times: 1, hang: 'before' });
  // Both run under the id r, and the second takes the place of the first in the register. When the
  // first ends, it must not remove the entry that now belongs to the second, or the cancel below
  // would find nothing.
  const [first, second] = [truncate(loaded), truncate(loaded)];
  expect((await first).at(-1)).toMatchObject({ complete: true });
  handleTruncateCancel()(event, { requestId: 'r' });
  expect(await second).toEqual([CANCELLED]);
});

test.each([
  { state: 'a loaded table', prepare: async () => {}, outcome: { data: expect.anything() }, left: 0 },
  {
    state: 'a table that is gone already',
    // The request then fails as missing, yet the table still has to disappear from the profile,
    // just as after a successful deletion.
    prepare: ({ table }: Loaded) => table.deleteTable(),
    outcome: { error: expect.objectContaining({ code: 'ResourceNotFoundException' }) },
    left: 0,
  },
  {
    state: 'a protected table',
    // Any failure other than a missing table must leave the profile and the cache as they were.
    prepare: async () =>
      server.aws.script('DeleteTable', { error: { code: 'ValidationException', message: 'Protected' } }),
    outcome: { error: expect.objectContaining({ code: 'ValidationException', message: 'Protected' }) },
    left: 1,
  },
])('deleting $state leaves $left tables in the region', async ({ state, prepare, outcome, left }) => {
  // Table names cannot contain spaces, so the description of the case is joined with hyphens.
  const loaded = await tableWith({ name: state.replaceAll(' ', '-'), items: 0 });
  await prepare(loaded);
  const send = vi.fn();
  const evictTable = vi.fn(async () => {});
  const cache = { evictTable } as unknown as TableListCache;
  const { tablePath, store, profile, table } = loaded;
  await handleDeleteTableRequest(send, store, { cache })(event, { tablePath, requestId: 'r' });
  expect(send.mock.calls).toEqual([
    ['DELETE_TABLE_RESULT', { path: tablePath, tablePath, requestId: 'r', ...outcome }],
  ]);
  expect(profile.regions[0]?.tables).toHaveLength(left);
  // The cached list is evicted exactly when the table was taken out of the profile.
  expect(evictTable.mock.calls).toEqual(left ? [] : [['dev', 'eu-west-1', table.tableName]]);
});

test('a table is deleted when its running save has ended', async () => {
  const { tablePath, store } = await tableWith({ name: 'saving', items: 0 });
  const steps: string[] = [];
  // Started but not awaited, so the save still has 200 ms to go when the deletion is requested.
  const save = runningSaves.run(async () => {
    await wait(200);
    steps.push('saved');
  }, tablePath);
  // Takes the place of send, so the step marks the moment at which the result is reported.
  const deleted = () => void steps.push('deleted');
  await handleDeleteTableRequest(deleted, store)(event, { tablePath, requestId: 'r' });
  await save;
  expect(steps).toEqual(['saved', 'deleted']);
});
