/*
 * Runs the manager, its tails and the real AWS client against a fake AWS server. Before each test
 * a table with a stream is made, and manage() builds a manager whose messages land in the events
 * array. The tests send requests through the handler, write to the table, and then poll either the
 * events or the server's list of calls. With aws.script a test gives a named call a delay, an
 * error or a reply of its own. Time is real here, so short intervals keep the tests quick.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type AwsTable, createAwsTable } from '../../../../test/support/awsTable';
import { type FakeAws, startFakeAws } from '../../../../test/support/fakeAws';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { StreamTailEvent, StreamTailRequest } from '../../../shared/protocol/tableTools';
import { sendAwsRequestsTo } from '../../connections/clients/awsStandIn';
import type { StreamTailOptions } from './StreamTail';
import { StreamTailManager } from './StreamTailManager';

let aws: FakeAws;
let notes: AwsTable;
let manager: StreamTailManager;
let events: StreamTailEvent[];

beforeEach(async () => {
  aws = await startFakeAws();
  sendAwsRequestsTo(aws.url);
  const StreamSpecification = { StreamEnabled: true, StreamViewType: 'NEW_AND_OLD_IMAGES' };
  notes = await createAwsTable('notes', { StreamSpecification });
  events = [];
  manage();
});
afterEach(async () => {
  // Sessions end before the server closes, or their tails would go on polling an address where
  // nobody answers.
  manager.stopAll();
  sendAwsRequestsTo();
  await aws.close();
});

/**
 * Puts a new manager in place without stopping the one before, so a test calls it before it starts
 * a session. By default there is room at once.
 */
function manage(options: Partial<StreamTailOptions> = {}, hasRoom = async () => {}): void {
  const send = (_channel: string, ...[payload]: unknown[]) => void events.push(payload as StreamTailEvent);
  manager = new StreamTailManager(Object.assign(send, { hasRoom }), notes.store, {
    pollIntervalMs: 5,
    catchUpIntervalMs: 1,
    ...options,
  });
}

const write = (id: string) => notes.table.put({ TableName: 'notes', Item: { id } });
/**
 * The request is spread last, so a test can replace the table path, even with undefined.
 */
const ask = (request: object) =>
  manager.handler({} as MessageEvent, { tablePath: notes.tablePath, ...request } as StreamTailRequest);
const records = () => events.flatMap(event => event.records);
const ids = () => records().map(({ keys }) => keys.id);
/**
 * Compares the whole list in its order, so a change that came twice or too early fails as well.
 */
const untilRead = (...expected: string[]) => expect.poll(ids, { interval: 5 }).toEqual(expected);
/** Until everything that there is was looked at once more. */
async function untilQuiet(): Promise<void> {
  const calls = aws.callsOf('GetRecords').length;
  // At least three further calls must arrive: from 4 calls it waits for the 7th.
  await expect.poll(() => aws.callsOf('GetRecords').length, { interval: 5 }).toBeGreaterThan(calls + 2);
}

test('a table tells what stream it has', async () => {
  const shard = { shardId: 'shardId-00000001', open: true };
  const { tablePath } = notes;
  expect(await ask({ action: 'describe' })).toMatchObject({
    action: 'describe',
    tablePath,
    description: { tableName: 'notes', streamEnabled: true, streamViewType: 'NEW_AND_OLD_IMAGES', shards: [shard] },
  });
  notes = await createAwsTable('silent');
  // The manager made before the test holds the store of the first table, so the new table needs a
  // new one.
  manage();
  expect(await ask({ action: 'describe' })).toMatchObject({ description: { streamEnabled: false, shards: [] } });
  expect(await ask({ action: 'start', position: 'LATEST' })).toMatchObject({
    error: { kind: 'validation', code: 'STREAM_DISABLED', message: expect.stringContaining('Table silent has no') },
  });
  expect(await ask({ action: 'swim' })).toMatchObject({ error: { code: 'UNKNOWN_ACTION' } });
});

test('changes are followed across a split of the shards, each of them once', async () => {
  await write('old');
  // This is no position that the manager knows, and it is taken as LATEST. The item written before
  // must therefore stay out.
  const reply = await ask({ action: 'start', position: 'now' });
  expect(reply).toMatchObject({ position: 'LATEST', sessionId: expect.stringMatching(/^stream-\w+-\d+$/) });
  // The first event brings the open shard and no record. Only after it does the test write what it
  // expects to see.
  await expect.poll(() => events).toMatchObject([{ shards: [{ open: true }], records: [] }]);
  await write('a');
  aws.splitShards();
  for (const id of ['b', 'c', 'd']) await write(id);
  // Sorted, because the test does not fix in which order the two new shards are read.
  await expect.poll(() => ids().sort()).toEqual(['a', 'b', 'c', 'd']);
  // Not every event has shards, so the last one that does is taken: the split shard is closed and
  // its two children are open.
  expect(events.findLast(({ shards }) => shards)?.shards?.map(({ open }) => open)).toEqual([false, true, true]);
  expect(records()[0]).toMatchObject({ eventName: 'INSERT', newImage: { id: 'a' }, at: expect.stringMatching(/Z$/) });
  expect(new Set(events.map(({ sessionId }) => sessionId)).size).toBe(1);

  const sessionId = 'sessionId' in reply ? reply.sessionId : '';
  // A stop works by the session's id alone. The reply echoes an undefined table path, which
  // toEqual treats like a missing one.
  expect(await ask({ action: 'stop', sessionId, tablePath: undefined })).toEqual({ action: 'stop' });
  const seen = events.length;
  await write('late');
  // Ten times the poll interval, enough for a tail that still ran to report the late item.
  await new Promise(resolve => setTimeout(resolve, 50));
  expect(events).toHaveLength(seen);
});

test('a page that goes ends all of its sessions, even one that is still to begin', async () => {
  await ask({ action: 'start', position: 'LATEST' });
  // Holds the second start in its describe step, so that stopAll comes before its tail exists.
  aws.script('DescribeStream', { times: 1, delayMs: 50 });
  const late = ask({ action: 'start', position: 'LATEST' });
  await untilQuiet();
  manager.stopAll();
  await late;
  const calls = aws.calls.length;
  await new Promise(resolve => setTimeout(resolve, 50));
  // One call may still have been on its way. A tail that went on would make several in 50 ms.
  expect(aws.calls.length).toBeLessThanOrEqual(calls + 1);

  await ask({ action: 'start', position: 'LATEST' });
  // This returns only if reads go on, so it shows that the same manager serves new sessions after
  // stopAll.
  await untilQuiet();
});

test.each([
  { code: 'ExpiredIteratorException', again: ['a', 'b'] },
  // What is left begins anew, and the page knows what it has already.
  { code: 'TrimmedDataAccessException', again: ['a', 'a', 'b'] },
])('after $code reading goes on', async ({ code, again }) => {
  await write('a');
  await ask({ action: 'start', position: 'TRIM_HORIZON' });
  await untilRead('a');
  aws.script('GetRecords', { times: 1, error: { code } });
  // Lets the one scripted failure pass before the next write, so that 'b' is read after the
  // recovery.
  await untilQuiet();
  await write('b');
  await untilRead(...again);
});

test('what changes while a request fails is not lost', async () => {
  await ask({ action: 'start', position: 'LATEST' });
  await expect.poll(() => events).toHaveLength(1);
  const calls = aws.calls.length;
  // The request fails only after 50 ms, which leaves time to write while it is under way.
  aws.script('GetRecords', { times: 1, delayMs: 50, error: { code: 'StrangeException' } });
  // Once the failing call has reached the server, 'a' is written. A tail that then began at LATEST
  // again would skip it.
  await expect.poll(() => aws.calls.length, { interval: 1 }).toBeGreaterThan(calls);
  await write('a');
  await untilRead('a');
});

test.each([
  { code: 'AccessDeniedException', kind: 'access-denied' },
  { code: 'ResourceNotFoundException', kind: 'not-found' },
  { code: 'StrangeException', kind: 'aws' },
])('$code ends the session with a word to the page', async ({ code, kind }) => {
  await ask({ action: 'start', position: 'LATEST' });
  await expect.poll(() => events).toHaveLength(1);
  // Without a number of times the error stays in force. The same StrangeException is survived
  // above, where it comes just once.
  aws.script('GetRecords', { error: { code } });
  await expect.poll(() => events.at(-1)).toMatchObject({ records: [], error: { kind, code } });
  const calls = aws.calls.length;
  await new Promise(resolve => setTimeout(resolve, 50));
  // The count stands still, so the tail has ended and is not merely waiting for its next poll.
  expect(aws.calls).toHaveLength(calls);
});

test('a stream that somebody turns off is read to its end, and then the session says so', async () => {
  await ask({ action: 'start', position: 'LATEST' });
  await expect.poll(() => events).toHaveLength(1);
  await write('last');
  await untilRead('last');
  // Then all shards close, and no others come.
  const [{ shards: [{ shardId: ShardId = '' } = {}] = [] } = {}] = events;
  // An ending sequence number is what makes describeShards report the shard as closed.
  const Shards = [{ ShardId, SequenceNumberRange: { EndingSequenceNumber: '9' } }];
  aws.script('DescribeStream', { reply: { StreamDescription: { StreamStatus: 'DISABLED', Shards } } });
  // No NextShardIterator comes with this reply, which in DynamoDB Streams means that a closed
  // shard was read to its end.
  aws.script('GetRecords', { reply: { Records: [] } });
  await expect
    .poll(() => events.at(-1))
    .toMatchObject({ error: { code: 'STREAM_DISABLED' }, shards: [{ open: false }] });
});

test('what waits is read at once, and what is new only now and then', async () => {
  manage({ pollIntervalMs: 60_000, recordsPerRequest: 2 });
  for (const id of ['a', 'b', 'c', 'd', 'e']) await write(id);
  await ask({ action: 'start', position: 'TRIM_HORIZON' });
  await untilRead('a', 'b', 'c', 'd', 'e');
  // Five records at two per request make reads of 2, 2 and 1. A fourth call would come only after
  // the poll interval of a minute.
  expect(aws.callsOf('GetRecords')).toHaveLength(3);
});

test('a browser that is behind gets the changes later, and never those of many shards at once', async () => {
  let catchUp = () => {};
  // The function given to a Promise runs at once, so catchUp is the real resolver before anything
  // uses it.
  const hasRoom = new Promise<void>(resolve => (catchUp = resolve));
  manage({}, () => hasRoom);
  // Close to the 400 KB that DynamoDB allows for one item.
  const text = 'x'.repeat(390_000);
  for (const id of ['a', 'b', 'c']) await notes.table.put({ TableName: 'notes', Item: { id, text } });
  aws.splitShards();
  await write('d');
  await ask({ action: 'start', position: 'TRIM_HORIZON' });
  await new Promise(resolve => setTimeout(resolve, 50));
  // As long as there is no room, not even the first read goes out, so nothing piles up in memory.
  expect(aws.callsOf('GetRecords')).toEqual([]);
  catchUp();
  await untilRead('a', 'b', 'c', 'd');
  // The three big items of the first shard come in one event, and the one written after the split
  // in another.
  expect(events.filter(event => event.records.length > 0).map(event => event.records.length)).toEqual([3, 1]);
});

test('new shards are looked for even when none has closed', async () => {
  manage({ redescribeIntervalMs: 20 });
  await ask({ action: 'start', position: 'LATEST' });
  // The start itself describes the stream once, so more than two calls mean that the tail asked
  // again while its shard stayed open.
  await expect.poll(() => aws.callsOf('DescribeStream').length).toBeGreaterThan(2);
});

test('a local service is asked for the streams of its own tables', async () => {
  notes.table.profile.endpointUrl = aws.url;
  await ask({ action: 'describe' });
  // Requests meant for AWS reach the fake too, so only the host they were addressed to shows which
  // endpoint was chosen.
  expect(aws.callsOf('DescribeStream').at(-1)?.host).toBe(new URL(aws.url).host);
});
