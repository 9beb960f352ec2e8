/*
 * Checks that long pieces of work on one table take turns with each other and with saves, and that
 * they stop when their page goes. The tests share one session and one table of 100 items, so their
 * order matters little but the server's list of calls keeps growing; a test that counts calls
 * therefore takes the count beforehand and compares with it. A test scripts delays on the server,
 * begins one or two works, and reads from the calls which came first. The transfer handlers are
 * registered here, apart from the session, so the end of a page must be told to both.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { operationProgram } from '../../../test/support/operationPrograms';
import { startTableSession, type TableSession } from '../../../test/support/tableSession';
import type { ItemOperation } from '../../shared/protocol/tables';
import type { Item } from '../../shared/values';
import { ChannelHandlers } from './ChannelHandlers';
import { registerTransferHandlers } from './registerTransferHandlers';

const TableName = 'Things';
/**
 * The ids run from "0" to "99". DynamoDB takes at most 25 items in one BatchWriteItem, so writing
 * or deleting them all takes 4 batches.
 */
const items = Array.from({ length: 100 }, (_, index): Item => ({ id: `${index}` }));

let session: TableSession;
let transfers: ChannelHandlers;
let tablePath: string;

beforeAll(async () => {
  session = await startTableSession();
  vi.stubEnv('SORVANTA_DATA_DIR', session.home.dataDirectory);
  // These handlers hang on the session's router but have an endPage and a dispose of their own,
  // which the session does not call for them here.
  transfers = new ChannelHandlers(session.router);
  registerTransferHandlers(transfers, session.emit, session.store);
  tablePath = await session.createTable(TableName, items);
  await session.tableAt(tablePath).describeTable();
});
afterAll(async () => {
  transfers.dispose();
  await session.dispose();
});

/**
 * Gives each import an id of its own, such as "import 2", because several tests run the same
 * import and the session keeps earlier events.
 */
let imports = 0;

async function importFile(): Promise<void> {
  imports += 1;
  const requestId = `import ${imports}`;
  const filePath = join(session.home.directory, 'rows.json');
  await writeFile(filePath, JSON.stringify(items));
  await session.send('READ_FILE_FOR_IMPORT', { filePath, tablePath, requestId });
  // The start names the read by its request id as handleId, so the analysis of that very read must
  // have arrived before IMPORT_START is sent.
  await session.eventOn('IMPORT_ANALYSIS', event => event.requestId === requestId);
  await session.send('IMPORT_START', {
    handleId: requestId,
    tablePath,
    concurrency: 1,
    conversion: [],
    mergingStrategy: 'Overwrite Conflicts',
    keepEmptyStrings: false,
    skipEmptyValues: false,
  });
}

/**
 * Each entry names the server operation by which the work shows itself, and how many such calls
 * 100 items need: 4 batches of 25, or 100 single writes. The begin function returns a promise that
 * settles with the work, so a test can end the page in between.
 */
const works = [
  { work: 'an import', operation: 'BatchWriteItem', calls: 4, begin: importFile },
  {
    work: 'a truncation',
    operation: 'BatchWriteItem',
    calls: 4,
    begin: () => session.send('TRUNCATE_REQUEST', { tablePath, requestId: 'truncation' }),
  },
  {
    work: 'a copy',
    operation: 'PutItem',
    calls: 100,
    begin: () =>
      session.invoke('COPY_ITEMS_REQUEST', {
        action: 'copy',
        sourceTablePath: 'local#eu-west-1#Source',
        targetTablePath: tablePath,
        items,
        mode: 'skip-existing',
        keyMapping: {},
      }),
  },
  {
    work: 'a batch of statements',
    operation: 'ExecuteStatement',
    calls: 100,
    begin: () =>
      session.invoke('EXECUTE_STATEMENT_REQUEST', {
        tablePath,
        requestId: 'statements',
        statements: items.map(({ id }) => `UPDATE "Things" SET seen = 1 WHERE id = '${id}'`),
      }),
  },
];

// The 40 ms delay on each call keeps the work going long enough to be interrupted. Had it gone on
// regardless, it would reach all 4 batches or all 100 writes; the limit is below 4 for the batches
// and below 20 for single writes, which leaves room for calls that were already under way.
test.each(works)('$work ends with its page, before it overwrites what the next one does', async test => {
  const { operation, calls, begin } = test;
  const sent = () => session.server.calls.filter(call => call.operation === operation).length;
  const before = sent();
  session.server.script(operation, { times: calls, delayMs: 40 });
  const end = begin();
  // The page must end in the middle of the work: ending it before the first call would only show
  // that work can be kept from starting.
  await expect.poll(sent, { interval: 5 }).toBeGreaterThan(before);
  session.endPage();
  transfers.endPage();
  await end;
  // Calls that straggle in after the work has reported its end would still be counted after this
  // pause.
  await wait(200);
  expect(sent() - before).toBeLessThan(Math.min(calls, 20));
});

test('an export ends with its page, before it replaces a file that nobody waits for any more', async () => {
  // The slow first Scan keeps the export reading while the page ends, so the end comes before
  // there is a complete file to put in place.
  session.server.script('Scan', { times: 1, delayMs: 300 });
  const path = join(session.home.directory, 'things.json');
  await session.send('EXPORT_REQUEST', { requestId: 'export', tablePath, path });
  transfers.endPage();
  // Waits for the event that has finish set, since events without it do not tell how the export
  // ended.
  const end = await session.eventOn('EXPORT_RESULT', ({ finish }) => finish);
  expect(end).toMatchObject({ requestId: 'export', cancelled: true });
});

/**
 * Stands apart from the works above because it has no number of calls, which the first test needs,
 * and because a later test uses it as the work that the others wait for.
 */
const bulkEdit = {
  work: 'a bulk edit',
  operation: 'UpdateItem',
  begin: () =>
    session.invoke('BULK_UPDATE_REQUEST', {
      action: 'update',
      tablePath,
      requestId: 'bulk edit',
      keys: items,
      UpdateExpression: 'REMOVE seen',
    }),
};

// The deletion is answered after 200 ms, and the work begins while it is pending. Right after the
// save the count must still be the old one; then it must grow, which shows that the work was held
// back and not dropped. Ending the page afterwards spares the test the rest of the work.
test.each([...works, bulkEdit])('$work waits for a save that was begun before', async ({ operation, begin }) => {
  const sent = () => session.server.calls.filter(call => call.operation === operation).length;
  const before = sent();
  session.server.script('DeleteItem', { times: 1, delayMs: 200 });
  const params = { TableName, Key: { id: '0' } };
  const deletion = { tablePath, id: 'deletion', startDate: '0.00', isLoading: true, operationType: 'DELETE', params };
  const save = session.send('ITEM_OPERATION_REQUESTS', [deletion as ItemOperation]);
  const end = begin();
  await save;
  expect(sent()).toBe(before);
  await expect.poll(sent, { interval: 5 }).toBeGreaterThan(before);
  session.endPage();
  transfers.endPage();
  await end;
});

/**
 * The same id marks the beginning and the end of a run. Without an argument the spread adds
 * nothing, so the note has no isOver member; run(true) adds isOver: true.
 */
const run = (isOver?: true) => ({ id: 'run', tablePath, ...(isOver && { isOver }) });

// A run is only announced, so the table counts as busy even while no write is under way. The bulk
// edit must wait for the note that ends the run, or for the end of the page that announced it.
test.each([
  { run: 'an undo of many', note: (isOver?: true) => session.send('UNDO_RUN', { ...run(isOver), total: 1000 }) },
  { run: 'a script', note: (isOver?: true) => session.send('TABLE_WORK', { ...run(isOver), kind: 'script' }) },
])('work waits for the end of $run, also between its writes, unless its page is gone', async ({ note }) => {
  const sent = () => session.server.calls.filter(({ operation }) => operation === bulkEdit.operation).length;
  const before = sent();
  await note();
  const end = bulkEdit.begin();
  const params = { TableName, Key: items[0], UpdateExpression: 'REMOVE seen' };
  // A single update from the page goes through during the run, whereas the bulk edit waits. It is
  // the one call in "before + 1"; one more would mean that the edit had started.
  expect(await session.invoke('TERMINAL_DB_OPERATION', { tablePath, method: 'update', params })).toHaveProperty(
    'result',
  );
  await wait(250);
  expect(sent()).toBe(before + 1);
  await note(true);
  expect(await end).toMatchObject({ total: items.length });

  // This run is never reported as over. Only the end of the page can release the table, and
  // without that the edit below would never finish.
  await note();
  session.endPage();
  expect(await bulkEdit.begin()).toMatchObject({ total: items.length });
});

test.each(works)('$work waits for the end of a bulk edit', async ({ operation, begin }) => {
  const { calls } = session.server;
  session.server.script('UpdateItem', { times: items.length, delayMs: 20 });
  const before = calls.length;
  const edit = bulkEdit.begin();
  // The last write of the work before may still arrive ahead of the edit.
  const sent = () => {
    const writes = calls.slice(before).map(call => call.operation);
    // Cuts off what precedes the edit: PutItem, UpdateItem, UpdateItem, BatchWriteItem becomes
    // UpdateItem, UpdateItem, BatchWriteItem. Before the first UpdateItem arrives indexOf gives -1
    // and the slice holds just the last call, which is why the test polls for UpdateItem first.
    return writes.slice(writes.indexOf('UpdateItem'));
  };
  await expect.poll(sent).toContain('UpdateItem');
  const end = begin();
  expect(await edit).toMatchObject({ total: items.length });
  await expect.poll(sent).toContain(operation);
  // The last write of the edit must precede the first one of the next work; in the example above
  // that is 1 < 2.
  expect(sent().lastIndexOf('UpdateItem')).toBeLessThan(sent().indexOf(operation));
  session.endPage();
  transfers.endPage();
  await end;
});

test('bulk edits that were asked for together come one after another, and a query waits for none', async () => {
  const { calls } = session.server;
  const before = calls.length;
  session.server.script('UpdateItem', { times: 3 * items.length, delayMs: 5 });
  const edits = ['a', 'b', 'c'].map(name =>
    session.invoke('BULK_UPDATE_REQUEST', {
      action: 'update',
      tablePath,
      requestId: name,
      keys: items,
      UpdateExpression: `SET ${name} = :one`,
      ExpressionAttributeValues: { ':one': 1 },
    }),
  );
  const statements = [`SELECT * FROM "Things" WHERE id = '1'`];
  const query = session.invoke('EXECUTE_STATEMENT_REQUEST', { tablePath, requestId: 'query', statements });
  // The query is asked for last and still answers first, although three edits of 100 slow writes
  // each are queued ahead of it.
  expect(await Promise.race([query, ...edits])).toHaveProperty('requestId', 'query');
  for (const edit of edits) expect(await edit).toMatchObject({ total: items.length });
  // Calls without an UpdateExpression, such as the query, turn into an empty list here and drop
  // out of the sequence.
  const updates = calls.slice(before).flatMap(({ input }) => String(input.UpdateExpression ?? '') || []);
  // Keeps an update only where it differs from the one before. Edits in turn, a a b b c c, leave 3
  // entries, while a mixed order such as a b a c leaves 4 and fails.
  const turns = updates.filter((update, index) => update !== updates[index - 1]);
  expect(turns).toHaveLength(edits.length);
});

const remove = { TableName, Key: { id: '1' } };
test.each([
  {
    work: 'a transaction of statements',
    operation: 'ExecuteTransaction',
    begin: () =>
      session.invoke('EXECUTE_STATEMENT_REQUEST', {
        tablePath,
        requestId: 'transaction',
        mode: 'transaction',
        statements: [`DELETE FROM "Things" WHERE id = '1'`],
      }),
  },
  {
    work: 'a transaction',
    operation: 'TransactWriteItems',
    begin: () =>
      session.invoke('EXECUTE_TRANSACTION', {
        tablePath,
        transactionType: 'transactWrite',
        transactItems: [{ Delete: remove }],
      }),
  },
  {
    work: 'an operation',
    operation: 'DeleteItem',
    begin: () => {
      const code = operationProgram('delete', JSON.stringify(remove));
      return session.invoke('EXECUTE_OPERATION', { code, profileName: 'local', tablePath, operationType: 'delete' });
    },
  },
  {
    work: 'the deletion of the table',
    operation: 'DeleteTable',
    // The deletion answers by an event and not by a return value, so the last event is read once
    // the request has been handled.
    begin: async () => {
      await session.send('DELETE_TABLE_REQUEST', { tablePath, requestId: 'deletion' });
      return session.eventsOn('DELETE_TABLE_RESULT').at(-1);
    },
  },
])('$work that waits for a save is not sent when its page is gone', async ({ operation, begin }) => {
  const calls = () => session.server.calls.filter(call => call.operation === operation).length;
  const before = calls();
  // This undo is never reported as over, so whatever begins next waits until the page ends. The
  // pause below gives an operation that does not wait the time to reach the server and be counted.
  await session.send('UNDO_RUN', { id: 'undo', tablePath, total: 2 });
  const end = begin();
  await wait(100);
  session.endPage();
  expect(await end).toHaveProperty('error');
  expect(calls()).toBe(before);
});

// The save takes a whole second and the cancellation comes after 50 ms. That no result of the save
// has arrived when the truncation ends proves that it did not sit out the wait.
test('a truncation that is cancelled while it waits for a save ends at once', async () => {
  session.server.script('DeleteItem', { times: 1, delayMs: 1_000 });
  const params = { TableName, Key: { id: '0' } };
  const deletion = { tablePath, id: 'slow', startDate: '0.00', isLoading: true, operationType: 'DELETE', params };
  const results = () => session.eventsOn('ITEM_OPERATION_RESULTS').length;
  const before = results();
  const save = session.send('ITEM_OPERATION_REQUESTS', [deletion as ItemOperation]);
  const truncation = session.send('TRUNCATE_REQUEST', { tablePath, requestId: 'cancelled' });
  await wait(50);
  await session.send('TRUNCATE_CANCEL', { requestId: 'cancelled' });
  await truncation;
  expect(results()).toBe(before);
  expect(session.eventsOn('TRUNCATE_RESULT').at(-1)).toMatchObject({ requestId: 'cancelled', cancelled: true });
  // Lets the slow deletion finish inside this test, so that it does not hold up the table
  // afterwards.
  await save;
});
