/*
 * Sends item writes through the real handlers to a scriptable table server, then checks which
 * calls reached the database, what the page was answered and what the journal kept. The tests
 * share one session, whose records of events and calls keep growing, so a check usually notes a
 * length first and looks only at what came later. Scripted replies make the server slow, cut off
 * or refusing for a limited number of calls. What the journal holds is read by a second
 * WriteJournal on the same file, as a restarted program would; saves of earlier tests stay in that
 * file, so tests pick the last ones or go by id.
 */
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { ItemOperation, ItemOperationResult, ItemWrite } from '../../../shared/protocol/tables';
import { encodeTransportFrame } from '../../../shared/protocol/transport';
import { StaticCredentials } from '../../connections/ManagedCredentials';
import { SessionLink } from '../../messaging/session/SessionLink';
import { handleRecentWritesRequest } from './handleRecentWritesRequest';
import { handleItemOperationRequests, journal } from './itemOperationHandlers';
import { WriteJournal } from './WriteJournal';

/**
 * Spelled like the DynamoDB parameter, so that it can go into params by shorthand.
 */
const TableName = 'Accounts';
/**
 * The session and the path of the table, which is not its name: operations carry the path, params
 * carry TableName. Both are set once and shared, so a test that alters the store has to put it
 * back.
 */
let session: TableSession;
let accounts: string;

beforeAll(async () => {
  session = await startTableSession();
  accounts = await session.createTable(TableName);
});

// Tests that work on item a count on a balance of 1 at their start.
beforeEach(async () => {
  await session.tableAt(accounts).put({ TableName, Item: { id: 'a', balance: 1 } });
});

afterAll(() => session.dispose());

const put = (id: string, balance = 1): ItemWrite => ({
  operationType: 'PUT',
  params: { TableName, Item: { id, balance } },
});
const remove = (id: string): ItemWrite => ({ operationType: 'DELETE', params: { TableName, Key: { id } } });
/**
 * Unlike a PUT, this gives another result when it is carried out twice, so a balance of 3 instead
 * of 2 would betray a repeated write.
 */
const add = (id: string): ItemWrite => ({
  operationType: 'UPDATE',
  params: {
    TableName,
    Key: { id },
    UpdateExpression: 'ADD balance :one',
    ExpressionAttributeValues: { ':one': 1 },
  },
});

/**
 * Ids are unique only within one list, because they come from the index. What the write brings
 * along is spread last and wins over the defaults.
 */
function operationOf(write: ItemWrite, index = 0, tablePath = accounts): ItemOperation {
  return { tablePath, id: `write ${index}`, startDate: '0.00', isLoading: true, ...write };
}

/**
 * Sends the writes as one message and returns the results in the order of the writes, although
 * answers arrive in the order in which they are ready. The length check demands exactly one answer
 * for each write. Two runs must not overlap, since each would count the other's answers as its
 * own.
 */
async function run(writes: ItemWrite[], tablePath = accounts): Promise<ItemOperationResult[]> {
  const before = session.eventsOn('ITEM_OPERATION_RESULTS').length;
  const operations = writes.map((write, index) => operationOf(write, index, tablePath));
  await session.send('ITEM_OPERATION_REQUESTS', operations);
  const results = session.eventsOn('ITEM_OPERATION_RESULTS').slice(before).flat();
  expect(results).toHaveLength(operations.length);
  return operations.flatMap(({ id }) => results.find(result => result.id === id) ?? []);
}

/**
 * The read is consistent, so that it sees a write that was finished just before. It gives
 * undefined when there is no such item.
 */
async function balanceOf(id: string) {
  const { Item } = await session.tableAt(accounts).get({ TableName, Key: { id }, ConsistentRead: true });
  return Item?.balance;
}

/** What the calls for items since then were about, such as "PutItem a". */
function callsSince(count: number): string[] {
  // Descriptions are left out because they depend on what an earlier test has already made known
  // about the table.
  const calls = session.server.calls.slice(count).filter(({ operation }) => !operation.startsWith('Describe'));
  return calls.map(({ operation, input }) => {
    // The server sees values in their wire form, hence id.S. A transaction has neither Key nor
    // Item at its top level and is listed by its operation alone.
    const { id } = (input.Key ?? input.Item ?? {}) as { id?: { S: string } };
    return id ? `${operation} ${id.S}` : operation;
  });
}

test('writes of one item keep their order, whatever message they come in, while the others go on', async () => {
  session.server.script('PutItem', {
    times: 1,
    delayMs: 150,
    when: ({ input }) => JSON.stringify(input).includes('slow'),
  });
  const calls = session.server.calls.length;
  // Touches slow as its second entry, so the whole transaction has to wait for both earlier writes
  // of that item, though nothing else holds back new.
  const transaction = [{ Put: { TableName, Item: { id: 'new' } } }, { Delete: { TableName, Key: { id: 'slow' } } }];
  const last = operationOf({ operationType: 'TRANSACT_WRITE', params: { TransactItems: transaction } });
  const many = run([put('slow', 5), add('slow'), put('b'), put('c')]);
  // The list is already on its way when the single operation is sent, which settles whose turn on
  // slow comes first.
  await Promise.all([many, session.send('ITEM_OPERATION_REQUEST', last)]);
  const sent = callsSince(calls);
  // The writes of three different items start side by side in no fixed order, hence the sort. The
  // update of slow may follow only when the delayed put is answered.
  expect(sent.slice(0, 3).sort()).toEqual(['PutItem b', 'PutItem c', 'PutItem slow']);
  expect([sent[3], sent.at(-1)]).toEqual(['UpdateItem slow', 'TransactWriteItems']);
  // The put stores 5 and the update adds 1, so the transaction must find 6. For new there was no
  // item, and only its key is told.
  const { result } = session.eventsOn('ITEM_OPERATION_RESULT').at(-1) ?? {};
  expect(result?.oldItems).toMatchObject([{ Key: { id: 'new' } }, { Item: { id: 'slow', balance: 6 } }]);
  expect(await balanceOf('slow')).toBeUndefined();
});

test('a change is made only where it was meant, and the table is described only for new keys', async () => {
  await session.send('TABLE_DETAILS_REQUEST', { tablePath: accounts, key: 'tab' });
  const details = session.eventsOn('TABLE_DETAILS_RESULT').at(-1);
  const place = details && 'place' in details ? details.place : undefined;
  const save = async () => {
    const calls = session.server.calls.length;
    // Three changes, of which the middle one is meant for another place. It has to be stopped
    // before it is sent, which leaves two UpdateItem calls.
    const operations = [place, 'elsewhere', place].map((meant, index) => ({
      ...operationOf(add('a'), index),
      place: meant,
    }));
    await session.send('ITEM_OPERATION_REQUESTS', operations);
    return session.server.calls.slice(calls).map(({ operation }) => operation);
  };
  expect(await save()).toEqual(['UpdateItem', 'UpdateItem']);

  const local = session.store.profiles.get('local')!;
  const credentials = new StaticCredentials({ accessKeyId: 'other', secretAccessKey: 'local' });
  // With other credentials, what is known of the table no longer counts, and it is described once
  // for the whole list rather than once per change.
  session.store.profiles.set('local', { ...local, credentials });
  const calls = await save();
  // Put back before the check, so that a failed expectation does not leave the other credentials
  // to later tests.
  session.store.profiles.set('local', local);
  expect(calls.sort()).toEqual(['DescribeTable', 'DescribeTimeToLive', 'UpdateItem', 'UpdateItem']);
});

test('no more than eight writes of many are sent at a time', async () => {
  let running = 0;
  let most = 0;
  // Each call stays open for 20 ms, long enough for calls to overlap and be counted at their peak.
  const reply = async () => {
    running += 1;
    most = Math.max(most, running);
    await wait(20);
    running -= 1;
    return {};
  };
  session.server.script('PutItem', { times: 20, reply });
  const results = await run(Array.from({ length: 20 }, (_, index) => put(`many ${index}`)));
  expect(results.every(({ error }) => error === undefined)).toBe(true);
  // Exactly 8, not merely at most 8: writes sent one by one would fail here too.
  expect(most).toBe(8);
});

test('a write whose answer got lost is not sent again, and a transaction is carried out once', async () => {
  const ids = ['put', 'updated', 'deleted', 'changed', 'by statement'];
  for (const id of ids) await session.tableAt(accounts).put({ TableName, Item: { id, balance: 1 } });
  // Here the server carries out the call and then drops the connection, so the caller cannot tell
  // whether it worked.
  for (const operation of ['PutItem', 'UpdateItem', 'DeleteItem', 'TransactWriteItems', 'ExecuteStatement']) {
    session.server.script(operation, { times: 1, cut: 'after' });
  }
  const calls = session.server.calls.length;
  const TransactItems = [{ Update: { ...add('changed').params } as never }];
  const [results, batch] = await Promise.all([
    run([
      put('put', 7),
      add('updated'),
      remove('deleted'),
      { operationType: 'TRANSACT_WRITE', params: { TransactItems } },
    ]),
    session.invoke('EXECUTE_STATEMENT_REQUEST', {
      tablePath: accounts,
      requestId: 'lost',
      statements: [`UPDATE "Accounts" SET balance = balance + 1 WHERE id = 'by statement'`],
    }),
  ]);
  const lost = { code: 'NetworkingError', message: 'The connection to 127.0.0.1 broke off.' };
  const unknown = { error: { ...lost, outcome: 'unknown' } };
  expect(results.slice(0, 3)).toMatchObject([unknown, unknown, unknown]);
  expect(batch.results).toMatchObject([{ error: lost }]);
  expect(results[3]?.result?.oldItems).toMatchObject([{ Item: { balance: 1 } }]);
  // Five operations make six calls, because only the transaction is sent a second time. The count
  // is needed beside the balances: a repeated put or delete would leave the same item behind.
  expect(callsSince(calls).filter(call => !call.startsWith('GetItem'))).toHaveLength(6);
  // The transaction was sent twice and still added 1 only once: 1 becomes 2, not 3.
  expect(await Promise.all(ids.map(balanceOf))).toEqual([7, 2, undefined, 2, 2]);
});

test('a transaction whose answer got lost stays in doubt when it cannot be sent again', async () => {
  session.server.script('TransactWriteItems', { times: 1, cut: 'after' });
  // Meets the second attempt. The answer must still be the lost connection with an unknown
  // outcome, since a refusal would claim that nothing was changed, while the first attempt has
  // already made the balance 2.
  session.server.script('TransactWriteItems', { times: 1, error: { code: 'AccessDeniedException' } });
  const TransactItems = [{ Update: { ...add('a').params } as never }];
  const results = await run([{ operationType: 'TRANSACT_WRITE', params: { TransactItems } }]);
  expect(results).toMatchObject([{ error: { code: 'NetworkingError', outcome: 'unknown' } }]);
  expect(await balanceOf('a')).toBe(2);
});

test('a save ends soon when the connection is dead, and gives back what was not sent', async () => {
  session.server.script('PutItem', {
    times: 60,
    cut: 'before',
    // Far fewer than 60 calls arrive, so scripted failures are left over. The condition keeps them
    // away from the puts of later tests.
    when: ({ input }) => JSON.stringify(input).includes('dead'),
  });
  const calls = session.server.calls.length;
  const results = await run(Array.from({ length: 60 }, (_, index) => put(`dead ${index}`)));
  const sent = callsSince(calls).length;
  expect(sent).toBeLessThan(20);
  // Sent and unsent writes must add up to 60. If 8 calls were made, for instance, 52 results have
  // to say NOT_SENT; a write that was tried twice would break the sum.
  expect(results.filter(({ error }) => error?.code === 'NOT_SENT')).toHaveLength(60 - sent);
});

test('answers come as they are there', async () => {
  session.server.script('PutItem', {
    times: 1,
    delayMs: 600,
    when: ({ input }) => JSON.stringify(input).includes('late'),
  });
  const before = session.eventsOn('ITEM_OPERATION_RESULTS').length;
  const saving = run([put('late'), put('early')]);
  await session.eventOn('ITEM_OPERATION_RESULTS', results => results.length === 1);
  // The early answer is here while the late item is not yet stored, so the answer did not wait for
  // the end of the save.
  expect(await balanceOf('late')).toBeUndefined();
  await saving;
  expect(session.eventsOn('ITEM_OPERATION_RESULTS').slice(before)).toHaveLength(2);
});

test('a database that keeps the item of a failed condition to itself is asked for it', async () => {
  // The scripted error brings no item along, so storedItem can only come from a read after the
  // refusal.
  session.server.script('UpdateItem', { times: 1, error: { code: 'ConditionalCheckFailedException' } });
  const [result] = await run([add('a')]);
  expect(result).toMatchObject({
    error: { code: 'ConditionalCheckFailedException' },
    storedItem: { id: 'a', balance: 1 },
  });
});

/** What a page that is opened now hears, until it knows everything. */
async function openPage(pageId: string, upTo = 0) {
  const before = session.eventsOn('RECENT_WRITES_RESULT').length;
  await session.send('RECENT_WRITES_REQUEST', { pageId, upTo });
  // Returns a function instead of a list, because the request is over once the first news is told.
  // How a running save ended comes later and is seen by calling it again.
  return () => session.eventsOn('RECENT_WRITES_RESULT').slice(before);
}
/**
 * This journal did not start the saves in the file and does not know them as running. A save
 * without an end therefore counts as cut off, even while the backend is still busy with it.
 */
const nextStart = () => new WriteJournal(() => join(session.home.dataDirectory, 'recent-writes.jsonl'));

test('a page that is opened during a save hears how it ends, and the next one nothing more', async () => {
  const isOpen = ({ input }: { input: unknown }) => JSON.stringify(input).includes('open');
  session.server.script('PutItem', { times: 1, delayMs: 600, when: isOpen });
  const saving = run([put('open'), put('done', 5)]);
  await session.eventOn('ITEM_OPERATION_RESULTS', results => JSON.stringify(results).includes('"done"'));
  const [cut] = [...(await nextStart().readNews(0)).saves.values()].slice(-1);
  expect(cut).toMatchObject({ tablePath: accounts, keyNames: ['id'], total: 2, saved: 1, status: 'cut-off' });
  expect(cut?.unanswered).toEqual([{ id: 'open' }]);
  expect(cut?.results).toMatchObject([{ params: put('done', 5).params, result: {} }]);

  const heard = await openPage('during');
  // The same save, but told by the journal that runs it: the facts agree and only the status
  // differs.
  expect(heard().at(-1)).toEqual({ ...cut, status: 'running' });
  const results = await saving;
  // Sent only after the ended save has been told again, so the last message checked below is
  // already there.
  const { upTo } = await session.eventOn('WRITES_TOLD', ({ pageId }) => pageId === 'during');
  // endDate is a text in milliseconds and upTo a number in microseconds: '1500.00' becomes
  // 1500000.
  const ends = results.map(({ endDate }) => Number(endDate) * 1000);
  expect(upTo, 'a page compares the two').toBeGreaterThan(Math.max(...ends));
  expect(upTo - Math.max(...ends), 'in microseconds').toBeLessThan(1_000_000);
  expect(heard().at(-1)).toMatchObject({ total: 2, saved: 2, status: 'over', wasRunning: true, unanswered: [] });
  expect((await openPage('next', upTo))()).toEqual([]);
});

test('a backend of another page knows which saves a page was told of, and which nobody has heard of', async () => {
  await openPage('first');
  const isTold = async () => {
    const saves = [...(await nextStart().readNews(0)).saves.values()];
    return saves.slice(-1).map(({ status, wasTold }) => ({ status, wasTold }));
  };
  await run([put('heard')]);
  expect(await isTold()).toEqual([{ status: 'over', wasTold: false }]);
  await expect.poll(isTold).toEqual([{ status: 'over', wasTold: true }]);
  journal.endPage();
  await run([put('unheard')]);
  // That something does not happen can only be shown by waiting. The time has to be longer than
  // the open page above needed to be told.
  await wait(700);
  expect(await isTold()).toEqual([{ status: 'over', wasTold: false }]);
});

test('a change that was refused and then saved is not told as failed', async () => {
  // Without a condition this hits the first PutItem to arrive, and the test relies on that being
  // the one for refused.
  session.server.script('PutItem', { times: 1, error: { code: 'AccessDeniedException' } });
  const lastSaves = async (count: number) =>
    [...(await nextStart().readNews(0)).saves.values()].slice(-count).map(({ saved, failed }) => ({ saved, failed }));
  await run([put('refused'), put('saved')]);
  expect(await lastSaves(1)).toEqual([{ saved: 1, failed: 1 }]);
  await run([put('refused')]);
  // The later save of the same item also changes the count of the earlier one, from one failed to
  // none.
  expect(await lastSaves(2)).toEqual([
    { saved: 1, failed: 0 },
    { saved: 1, failed: 0 },
  ]);
});

test('an undo of many is one save, and cut off only when the page has not ended it', async () => {
  for (const id of ['left', 'ended']) {
    const undo = { id, tablePath: accounts, total: 30, isRedo: id === 'left' };
    await session.send('UNDO_RUN', undo);
    for (const index of [1, 2, 3]) {
      // With undoOf and a batchId equal to the id of the UNDO_RUN, these single requests join that
      // undo instead of each beginning a save of its own.
      const write = { ...operationOf(put(`${id} ${index}`), index), undoOf: `change ${index}`, batchId: id };
      await session.send('ITEM_OPERATION_REQUEST', write);
    }
    if (id === 'ended') await session.send('UNDO_RUN', { ...undo, isOver: true });
  }
  // Hides the imported journal of the backend within this test.
  const journal = nextStart();
  const { saves, upTo } = await journal.readNews(0);
  const facts = { isUndo: true, total: 30, saved: 3, results: [{}, {}, {}] };
  expect(saves.get('left')).toMatchObject({ ...facts, status: 'cut-off', failed: 0, isRedo: true });
  // The page ended the undo after 3 of 30 changes, so the other 27 count as failed. For the one
  // left open nothing is known of them, and failed stays 0.
  expect(saves.get('ended')).toMatchObject({ ...facts, status: 'over', failed: 27 });

  // Nobody is told twice.
  expect([...(await journal.readNews(upTo)).saves.keys()]).toEqual(['left']);
  // The backend does the same once it has told a page of a save that was cut off. Until then such
  // a save turns up in each reading, whatever upTo says.
  journal.close(['left']);
  const told = await journal.readNews(upTo);
  expect((await journal.readNews(told.upTo)).saves.size).toBe(0);
});

test('work that is not over at the end of the program is there for the next start', async () => {
  const [copy, script] = [
    { id: 'w1', kind: 'copy', tablePath: accounts } as const,
    { id: 'w2', kind: 'script', tablePath: accounts } as const,
  ];
  for (const work of [copy, script, { ...script, isOver: true }]) await session.send('TABLE_WORK', work);
  expect((await nextStart().readNews(0)).openWork).toEqual([copy]);
  const told = () => session.eventsOn('TABLE_WORK_OPEN').length;
  await openPage('first');
  // Compared with the whole record of the session, so no earlier test may leave work open when a
  // page is opened.
  expect(session.eventsOn('TABLE_WORK_OPEN')).toEqual([copy]);
  await session.send('TABLE_WORK', { ...copy, isOver: true });
  await openPage('second');
  expect(told()).toBe(1);
});

test('a result says what was sent and what the item was before', async () => {
  // Three of these are for item a and take turns. The last one has an empty set as its balance,
  // which DynamoDB cannot store, so it fails while its values are converted.
  const results = await run([
    put('a', 2),
    put('nobody'),
    { ...put('a'), operationType: 'put' } as never,
    put('a', { $set: [] } as never),
  ]);
  expect(results).toMatchObject([
    { params: { ReturnValues: 'ALL_OLD' }, result: { Attributes: { id: 'a', balance: 1 } } },
    { result: {} },
    {
      params: { ReturnValues: 'ALL_OLD' },
      error: { message: 'Unsupported operationType put in ITEM_OPERATION_REQUEST' },
    },
    { error: { name: 'DynamoValueError' } },
  ]);
  // toMatchObject would let extra properties pass, so the absence of old attributes needs a check
  // of its own.
  expect(results[1]?.result).not.toHaveProperty('Attributes');
  expect(results.every(({ endDate }) => /^\d+\.00$/.test(endDate))).toBe(true);
  const [lost] = await run([put('a')], 'local#eu-west-1#Lost');
  expect(lost).toMatchObject({
    params: put('a').params,
    error: { name: 'TableNotFoundError', code: 'TABLE_NOT_FOUND' },
  });
});

test('a transaction tells the old items of every table, as far as they can be read', async () => {
  const other = await session.createTable('Others', [{ id: 'x', balance: 3 }]);
  // Without its description the key names of this table have to be read anew before the old item
  // can be told by its key.
  session.tableAt(other).tableDesc = undefined;
  await session.tableAt(accounts).sdk.createTable({
    TableName: 'Unlisted',
    AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
    KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
    BillingMode: 'PAY_PER_REQUEST',
  });
  // A listing that is still under way may find it.
  const find = session.store.getTableByPath.bind(session.store);
  // The bound original was taken before the spy replaced the method, so the mock can call it
  // without calling itself.
  const finding = vi.spyOn(session.store, 'getTableByPath');
  finding.mockImplementation(path => (path.endsWith('#Unlisted') ? undefined : find(path)));
  const TransactItems = [
    { Put: { TableName: 'Others', Item: { id: 'x', balance: 4 } } },
    { ConditionCheck: { TableName, Key: { id: 'a' }, ConditionExpression: 'attribute_exists(id)' } },
    { Put: { TableName: 'Unlisted', Item: { id: 'y' } } },
  ];
  const [result] = await run([{ operationType: 'TRANSACT_WRITE_ITEMS', params: { TransactItems } }]);
  // The entries line up with those of the transaction. The condition check writes nothing and
  // leaves an empty one, and the unknown table gets an error in its place without stopping the
  // write.
  expect(result?.result?.oldItems).toEqual([
    { TableName: 'Others', Key: { id: 'x' }, Item: { id: 'x', balance: 3 } },
    {},
    {
      TableName: 'Unlisted',
      error: { code: 'TABLE_NOT_FOUND', message: 'Table Unlisted is not loaded in this profile.' },
    },
  ]);
  expect((await session.tableAt(other).scan({ TableName: 'Others' })).Items).toEqual([{ id: 'x', balance: 4 }]);
  finding.mockRestore();
});

test('results that are too large for one message to a browser come in several', async () => {
  // Each ä takes two bytes in UTF-8, so the text has 380,000 bytes. It stands in both the params
  // and the attributes of a result, which makes about 15 MB for 20 results.
  const text = 'ä'.repeat(190_000);
  session.server.script('PutItem', { times: 20, reply: { Attributes: { text: { S: text } } } });
  const before = session.eventsOn('ITEM_OPERATION_RESULTS').length;
  await run(Array.from({ length: 20 }, (_, index) => put(`${index} ${text}`)));
  const messages = session.eventsOn('ITEM_OPERATION_RESULTS').slice(before);
  expect(messages.length).toBeGreaterThan(1);
  // Has no expect: a message that cannot be encoded as one frame fails the test by throwing.
  for (const args of messages) encodeTransportFrame({ kind: 'event', channel: 'ITEM_OPERATION_RESULTS', args: [args] });
});

test('a browser that is behind gets no more answers than it can take, so that none is lost', async () => {
  const frames: string[] = [];
  let isBehind = true;
  // Uses link before its declaration, which works because it is called only after link exists:
  // isBehind is true until then.
  const takeAll = () => link.acknowledge(Number.POSITIVE_INFINITY);
  const link = new SessionLink({
    postMessage: frame => {
      frames.push(String(frame));
      if (!isBehind) takeAll();
    },
  });
  const { sendWorkerEvent: send } = link;
  send('FETCH_DATA_RESULT', 'x'.repeat(9 * 2 ** 20) as never);
  const calls = session.server.calls.length;
  const saving = handleItemOperationRequests(send, session.store)({ sender: { send } }, [operationOf(put('waits'))]);
  const telling = handleRecentWritesRequest(send)({ sender: { send } }, { pageId: 'behind', upTo: 0 });
  await wait(100);
  // Only the large first message has gone out. The put has not even reached the database, because
  // a write waits for room before it is sent, not just before it is answered.
  expect([frames.length, callsSince(calls)]).toEqual([1, []]);

  // Set before the outstanding frame is acknowledged, so that the frames released by that are
  // acknowledged at once as well.
  isBehind = false;
  takeAll();
  await Promise.all([saving, telling]);
  expect(callsSince(calls)).toEqual(['PutItem waits']);
  for (const channel of ['ITEM_OPERATION_RESULTS', 'RECENT_WRITES_RESULT']) {
    expect(frames.some(frame => frame.includes(channel))).toBe(true);
  }
});
