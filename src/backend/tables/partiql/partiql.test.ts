/*
 * Sends batches of PartiQL statements through the request channel and compares the reply with what
 * the table holds afterwards. One session and one table serve the whole run, and two items are put
 * back to one vote before each test, so the expected counts do not depend on test order. Replies
 * scripted on the session's server stand in for failures and capacity figures that the tests need
 * on demand.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { StatementBatchMode } from '../../../shared/protocol/tables';
import { runningSaves } from '../items/itemOperationHandlers';

let session: TableSession;
let tablePath: string;

beforeAll(async () => {
  session = await startTableSession();
  tablePath = await session.createTable('Notes');
});

beforeEach(async () => {
  // A put replaces the whole item, so votes left by the test before are gone.
  for (const id of ['a', 'b']) await session.tableAt(tablePath).put({ TableName: 'Notes', Item: { id, votes: 1 } });
});

afterAll(() => session.dispose());

/**
 * Without a mode the batch runs as sequential, which the first test checks in the reply.
 */
function run(statements: string[], mode?: StatementBatchMode) {
  return session.invoke('EXECUTE_STATEMENT_REQUEST', { tablePath, requestId: 'run', statements, mode });
}

async function votes() {
  const { Items } = await session.tableAt(tablePath).scan({ TableName: 'Notes' });
  return Object.fromEntries(Items.map(item => [item.id, item.votes]));
}

/**
 * The condition is appended as it is, so it has to bring its own leading space, as in ' AND votes
 * = 7'.
 */
const vote = (id: string, condition = '') => `UPDATE "Notes" SET votes = votes + 1 WHERE id = '${id}'${condition}`;

test('statements run in turn up to the first that fails, which shows the stored item', async () => {
  const result = await run([
    `-- first\n${vote('a')}`,
    ' ',
    'SELECT * FROM "Notes"',
    vote('b', ' AND votes = 7'),
    vote('a'),
  ]);
  // The blank entry is dropped before counting: failedIndex 2 means the vote for b, although it
  // sits at index 3 of the input. That item holds 1 vote, not 7, so the condition fails and the
  // error carries the stored item.
  expect(result).toMatchObject({
    requestId: 'run',
    mode: 'sequential',
    failedIndex: 2,
    results: [
      { kind: 'update', ok: true, itemsReturned: 0, hasMoreItems: false },
      { kind: 'select', ok: true, itemsReturned: 2 },
      {
        kind: 'update',
        ok: false,
        error: { code: 'ConditionalCheckFailedException', item: { id: 'b', votes: 1 } },
      },
    ],
  });
  expect(result.results).toHaveLength(3);
  // The first vote for a stays although a later statement failed (1 + 1 = 2). The second vote for
  // a came after the failure and was not run.
  expect(await votes()).toEqual({ a: 2, b: 1 });
});

test('a statement waits for the saves of the table that it names, whichever its tab shows', async () => {
  const steps: string[] = [];
  // Not awaited here, so the save is still under way when the statement is sent. It is registered
  // for the Notes table, while the request below comes from the tab of another one.
  const save = runningSaves.run(async () => {
    await wait(200);
    steps.push('saved');
  }, tablePath);
  await session.invoke('EXECUTE_STATEMENT_REQUEST', {
    tablePath: await session.createTable('Others'),
    requestId: 'run',
    statements: [vote('a')],
  });
  steps.push('run');
  await save;
  expect(steps).toEqual(['saved', 'run']);
});

test('a transaction runs whole or not at all', async () => {
  const done = await run([vote('a'), vote('b')], 'transaction');
  expect(done).toMatchObject({ mode: 'transaction', results: [{ ok: true }, { ok: true }] });
  expect(await votes()).toEqual({ a: 2, b: 2 });

  // Both items hold 2 votes by now, so the condition on b fails and takes the valid vote for a
  // down with it.
  const failed = await run([vote('a'), vote('b', ' AND votes = 7')], 'transaction');
  expect(failed).toMatchObject({
    failedIndex: 1,
    error: { code: 'TransactionCanceledException' },
    results: [{ ok: false }, { ok: false, error: { code: 'ConditionalCheckFailed', item: { id: 'b', votes: 2 } } }],
  });
  // toMatchObject ignores members that it is not given, so the missing error of the innocent
  // statement needs a check of its own.
  expect(failed.results[0]?.error).toBeUndefined();
  expect(await votes()).toEqual({ a: 2, b: 2 });
});

test.each([
  { batch: [' '], mode: 'sequential' as const, message: 'No PartiQL statements to execute.' },
  {
    batch: [vote('a'), '/* x */ SELECT * FROM "Notes"'],
    mode: 'transaction' as const,
    message:
      'Statement 2 is not a write (INSERT, UPDATE or DELETE); a PartiQL transaction cannot contain SELECT or unrecognised statements.',
  },
  {
    batch: Array.from({ length: 101 }, () => vote('a')),
    mode: 'transaction' as const,
    message: 'A PartiQL transaction accepts at most 100 statements; received 101.',
  },
])('nothing is sent: $message', async ({ batch, mode, message }) => {
  // The server records its calls, so an unchanged count proves that the batch was refused before a
  // request went out.
  const calls = session.server.calls.length;
  expect(await run(batch, mode)).toMatchObject({ mode, results: [], error: { message } });
  expect(session.server.calls).toHaveLength(calls);
});

test('a database that cannot return stored items still runs the statements', async () => {
  const message = 'Unknown parameter: returnValuesOnConditionCheckFailure';
  // Matches just the attempt that asks for the stored item. The repeated one leaves that member
  // out and reaches the table, so the vote counts once.
  const asks = ({ input }: { input: object }) => 'ReturnValuesOnConditionCheckFailure' in input;
  session.server.script('ExecuteStatement', { times: 1, when: asks, error: { code: 'ValidationException', message } });
  expect(await run([vote('a')])).toMatchObject({ results: [{ ok: true }] });
  expect(await votes()).toMatchObject({ a: 2 });
});

test('capacity is summed, and more items are announced', async () => {
  const ConsumedCapacity = { CapacityUnits: 1.5 };
  // Both statements get this reply: 1.5 + 1.5 gives the total of 3, and the token is what sets
  // hasMoreItems.
  session.server.script('ExecuteStatement', { times: 2, reply: { Items: [], NextToken: 'next', ConsumedCapacity } });
  const result = await run(['SELECT * FROM "Notes"', 'SELECT * FROM "Notes"']);
  expect(result).toMatchObject({
    totalConsumedCapacity: 3,
    results: [{ hasMoreItems: true, consumedCapacity: 1.5 }, {}],
  });
});
