/*
 * Checks how requests about one table are answered when they are refused, meet expired
 * credentials, find the table gone or are cancelled. One session with a scripted server and a
 * store lasts for the whole suite. Each test hands its work to `serve`, which builds a handler,
 * and calls that handler with an event and a payload to get the answer. What the server was asked
 * and which paths were reported then show what happened behind the answer.
 */
import { inspect } from 'node:util';
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { renewCredentials } from '../../../../test/support/awsTable';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import { toDataRequestError } from '../dataRequestError';
import { cancelOn, RunningRequests } from './RunningRequests';
import { serveTable, type TableService } from './serveTable';

/**
 * The handler that `serveRequest` builds does not read its event, so an empty object will do.
 */
const event = {} as MessageEvent;
const missingTables: string[] = [];
let session: TableSession;
let tablePath: string;
let removeHost: () => void;

beforeAll(async () => {
  session = await startTableSession();
  tablePath = await session.createTable('Notes');
  removeHost = renewCredentials(path => missingTables.push(path));
});

afterEach(() => {
  // Emptied in place, because the callback given to `renewCredentials` pushes to this very array.
  missingTables.length = 0;
});

afterAll(async () => {
  removeHost();
  await session.dispose();
});

type Service = TableService<{ tablePath: string; requestId: string }, object, object, object>;

/**
 * Builds a handler around the work. What the work gives arrives as `result`, a failure as `error`
 * beside `isCancelled`. The changes are spread last, so a test can replace any of these members.
 */
function serve(run: (table: DynamoTable, signal: AbortSignal) => Promise<unknown>, changes: Partial<Service> = {}) {
  // `accepts` leaves out `tablePath`, since `serveTable` adds it as a text.
  return serveTable('TABLE_SETTINGS_REQUEST', session.store, {
    accepts: { requestId: 'text' },
    echo: ({ requestId }) => ({ requestId }),
    run: async (table, _request, signal) => ({ result: await run(table, signal) }),
    fail: (failure, _request, isCancelled) => ({ isCancelled, error: toDataRequestError(failure) }),
    ...changes,
  });
}

describe('a request that cannot run', () => {
  const run = vi.fn();

  // Each expected answer is laid over `requestId: 'r'`. An id that is absent or no text comes back
  // as an empty text, while a wrong path leaves a good id as it was.
  test.each([
    { fault: 'nothing', payload: undefined, answer: { requestId: '' } },
    { fault: 'a path that is no text', payload: { requestId: 'r', tablePath: { a: 'PRIVATE' } }, answer: {} },
    { fault: 'its id', payload: { requestId: ['PRIVATE'], tablePath: 'a#b#c' }, answer: { requestId: '' } },
  ])('is answered and logged without its content: $fault', async ({ payload, answer }) => {
    const log = vi.spyOn(logger, 'error');
    expect(await serve(run)(event, payload as never)).toMatchObject({
      requestId: 'r',
      ...answer,
      error: { code: 'INVALID_REQUEST' },
    });
    // Without a depth limit, `inspect` also shows texts deep inside logged objects. Finding the
    // channel first proves that something was logged; otherwise the next check would pass on an
    // empty log.
    expect(inspect(log.mock.calls, { depth: null })).toContain('TABLE_SETTINGS_REQUEST');
    expect(inspect(log.mock.calls, { depth: null })).not.toContain('PRIVATE');
    log.mockRestore();
  });

  test('says so in the words of its channel', async () => {
    const words = { invalid: 'Choose a table.', notLoaded: (path: string) => `${path} went away.` };
    const lost = { tablePath: 'local#eu-west-1#Lost', requestId: 'r' };
    const search = vi.spyOn(session.store, 'reportTableMissing');
    // The empty payload fails the check of its shape, so `invalid` is used. The second payload has
    // the right shape but names a table that is not loaded, so it gets as far as `workOnTable`,
    // which reports the path and takes its message from `notLoaded`.
    expect(await serve(run, words)(event, {} as never)).toMatchObject({ error: { message: 'Choose a table.' } });
    expect(await serve(run, words)(event, lost)).toMatchObject({
      error: { kind: 'missing', code: 'TABLE_NOT_FOUND', message: 'local#eu-west-1#Lost went away.' },
    });
    expect(search).toHaveBeenCalledWith(lost.tablePath);
    expect(run).not.toHaveBeenCalled();
  });
});

describe('expired credentials are renewed', () => {
  /** Makes two changes, the second one with keys that AWS no longer takes. */
  async function changeTwice(table: DynamoTable) {
    // This write succeeds before the refusal, so the number of `PutItem` calls tells whether the
    // whole work or just the refused call was made again.
    await table.put({ TableName: 'Notes', Item: { id: 'a' } });
    // Each script serves one call: the first `DescribeLimits` is refused for its expired token,
    // and the one that repeats it gets a reply.
    session.server.script('DescribeLimits', { times: 1, error: { code: 'ExpiredTokenException' } });
    session.server.script('DescribeLimits', { times: 1, reply: { TableMaxReadCapacityUnits: 1 } });
    return table.writingSdk.describeLimits({});
  }

  test.each([
    { work: 'that must not be repeated, call by call', isRepeatable: undefined, operations: ['PutItem'] },
    { work: 'that may start anew', isRepeatable: true as const, operations: ['PutItem', 'PutItem'] },
  ])('for work $work', async ({ isRepeatable, operations }) => {
    // The session's server also holds the calls of earlier tests, so this test looks at those
    // after this point.
    const before = session.server.calls.length;
    // The work that starts anew must find the service as it is by then.
    let runs = 0;
    const run = (table: DynamoTable) => {
      runs += 1;
      if (runs === 1) return changeTwice(table);
      return table.put({ TableName: 'Notes', Item: { id: 'a' } });
    };
    // Without `isRepeatable` the second argument is undefined, and `serve` falls back to no
    // changes.
    const answer = await serve(run, isRepeatable && { isRepeatable })(event, { tablePath, requestId: 'r' });
    expect(answer).not.toHaveProperty('error');
    const calls = session.server.calls.slice(before).map(({ operation }) => operation);
    expect(calls.filter(operation => operation === 'PutItem')).toEqual(operations);
  });
});

// After a failure of the kind `missing`, `reportMissingTable` describes the request's own table
// and passes on a refusal of that call. The three requests differ in what this second look finds:
// a table that is there, a lack of permission, and a table that is gone.
test('only the table itself counts as gone, not what else a request asked for', async () => {
  const short = await session.createTable('Short');
  const request = { tablePath: short, requestId: 'r' };
  const describeOther = (table: DynamoTable) => table.sdk.describeTable({ TableName: 'Elsewhere' });
  const missing = { error: { kind: 'missing', code: 'ResourceNotFoundException' } };
  expect(await serve(describeOther)(event, request)).toMatchObject(missing);
  // Whether a table is there may be hidden from a profile that can use it.
  const isShort = ({ input }: { input: { TableName?: unknown } }) => input.TableName === 'Short';
  // The condition limits the refusal to `Short`, so describing `Elsewhere` still fails as missing.
  session.server.script('DescribeTable', { times: 1, when: isShort, error: { code: 'AccessDeniedException' } });
  expect(await serve(describeOther)(event, request)).toMatchObject(missing);
  expect(missingTables).toEqual([]);
  await session.tableAt(short).deleteTable();
  expect(await serve(table => table.describeTable())(event, request)).toMatchObject(missing);
  // One path stands here although three requests failed as missing, because the first two did not
  // show that `Short` itself was gone.
  expect(missingTables).toEqual([short]);
});

test('a request is cancelled by its id on another channel', async () => {
  const running = new RunningRequests();
  // Work that ends by nothing but its signal. The listener hears an abort that comes later;
  // `workOnTable` has already stopped a request whose signal fired before the work began.
  const untilCancelled = (_table: DynamoTable, signal: AbortSignal) =>
    new Promise((_resolve, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  // Both requests start without being awaited. A handler runs up to `running.run` without a pause,
  // so both have been handed over before `cancel` is called.
  const answers = ['a', 'b'].map(requestId =>
    serve(untilCancelled, { running } as Partial<Service>)(event, { tablePath, requestId }),
  );
  const cancel = cancelOn('EXPORT_CANCEL', running);
  // No payload and an unknown id must neither throw nor stop a request; the last payload cancels
  // `b`.
  for (const payload of [undefined, { requestId: 'c' }, { requestId: 'b' }]) cancel(event, payload as never);
  expect(await Promise.race(answers)).toMatchObject({ requestId: 'b', isCancelled: true });
  // Request `a` is still waiting here, and without this its answer would never come.
  running.cancelAll();
  expect(await answers[0]).toMatchObject({ requestId: 'a', isCancelled: true });
});
