/*
 * Runs single operations and transactions through the message interface of a session with a
 * scripted server, and compares the replies with what the table then holds. The tests share one
 * session and one table, and several build on items or changes that earlier ones left, so their
 * order matters. Refusals are also checked by counting server calls, which shows that nothing was
 * sent. Cut connections are scripted to tell a write that is repeated harmlessly from one whose
 * outcome stays unknown.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { operationProgram, WRITTEN_VALUES } from '../../../../test/support/operationPrograms';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { ExecuteOperationRequest, ExecuteTransactionRequest } from '../../../shared/protocol/tableTools';

let session: TableSession;
let tablePath: string;

beforeAll(async () => {
  session = await startTableSession();
  tablePath = await session.createTable('Notes', [{ id: 'a', votes: 1 }]);
});
afterAll(() => session.dispose());

/**
 * Reads through the table object of the session and not through the handlers under test, so a
 * wrong write cannot be hidden by an equally wrong read.
 */
const stored = async (id: string) => (await session.tableAt(tablePath).get({ TableName: 'Notes', Key: { id } })).Item;

describe('the program of an operation', () => {
  const run = (code: string, changes: Partial<ExecuteOperationRequest> = {}) =>
    session.invoke('EXECUTE_OPERATION', { code, profileName: 'local', tablePath, operationType: 'update', ...changes });

  // Every form is written under the id "new". A put replaces the whole item, so nothing of the
  // previous form remains in the comparison.
  test.each(WRITTEN_VALUES)('writes $form', async ({ written, values }) => {
    const code = operationProgram('put', `{\n  TableName: "Notes",\n  Item: {\n    id: "new",\n    ${written}\n  }\n}`);
    expect(await run(code)).toEqual({ result: {} });
    expect(await stored('new')).toEqual({ id: 'new', ...values });
  });

  // The condition is inserted as source text, not as a value, so the refusal cases below can place
  // any expression there.
  const vote = (condition: string) =>
    operationProgram(
      'update',
      `{ TableName: "Notes", Key: { id: "a" }, ConditionExpression: "votes = :old", UpdateExpression: "SET votes = :new",
        ExpressionAttributeValues: { ":old": ${condition}, ":new": 2 }, ReturnValues: "ALL_NEW" }`,
    );

  test('answers with what the service says, and with the stored item when a condition fails', async () => {
    // The first run moves votes from 1 to 2. The same program then expects 1, finds 2 and fails,
    // which gives the conflict with the stored item.
    expect(await run(vote('1'))).toEqual({ result: { Attributes: { id: 'a', votes: 2 } } });
    expect(await run(vote('1'))).toMatchObject({
      error: { conditionalConflict: { conflicts: [{ operationType: 'UPDATE', serverItem: { votes: 2 } }] } },
      params: { Key: { id: 'a' }, ExpressionAttributeValues: { ':old': 1 } },
    });
  });

  test('runs in the region of the request, then of the table, then of the profile', async () => {
    const profile = session.store.profiles.get('local')!;
    profile.defaultRegion = 'eu-west-2';
    const regionOf = async (changes: Partial<ExecuteOperationRequest>) => {
      await run(vote('1'), changes);
      // The third part of the signature's credential scope, split at slashes, is the region: key,
      // date, region, service. It is there even when the condition of the vote fails, so the reply
      // does not matter.
      const { authorization = '' } = session.server.calls.at(-1)!.headers;
      return String(authorization).split('/')[2];
    };
    expect(await regionOf({ region: 'eu-west-3' })).toBe('eu-west-3');
    expect(await regionOf({})).toBe('eu-west-1');
    // Leaving out the table path takes away its region too, so the default of the profile is next
    // in line.
    expect(await regionOf({ tablePath: undefined })).toBe('eu-west-2');
  });

  // The second marker case has the marker text inside a string, which does not count because a
  // marker must stand alone on its line. The replacements of a line break by a blank join two
  // lines of the request and so fix the line number in the message.
  test.each([
    { reason: 'No operation code to execute.', code: ' ' },
    { reason: 'missing the result markers', code: vote('1').replace('// Operation Succeeded', '') },
    {
      reason: 'missing the result markers',
      code: vote('"// Operation Succeeded"').replace('    // Operation Succeeded', ''),
    },
    { reason: 'Line 7 is different: process.exit()', code: vote('process.exit()').replace(/\n {8}/, ' ') },
    { reason: 'Line 7 is different: "a" + "b"', code: vote('"a" + "b"').replace(/\n {8}/, ' ') },
    { reason: 'is different', code: vote('{ get a() { return 1 } }') },
    { reason: 'is different', code: vote('{ "__proto__": 1 }') },
    { reason: 'is different', code: vote('1').replace('.update(', '.scan(') },
    { reason: 'is different', code: `${vote('1')}\nprocess.exit();` },
    { reason: 'Unexpected token', code: vote('}') },
  ])('is refused, and nothing is sent: $reason', async ({ reason, code }) => {
    const calls = session.server.calls.length;
    const reply = await run(code);
    // The empty params show that the second reading, made for the error, failed as well.
    expect(reply).toMatchObject({ error: { message: expect.stringContaining(reason) }, params: {} });
    expect(session.server.calls).toHaveLength(calls);
  });

  test('may have been carried out when its answer gets lost', async () => {
    // Earlier tests left votes at 2, so the item is set back for the condition to hold.
    await session.tableAt(tablePath).put({ TableName: 'Notes', Item: { id: 'a', votes: 1 } });
    session.server.script('UpdateItem', { times: 1, cut: 'after' });
    expect(await run(vote('1'))).toMatchObject({
      error: {
        message: expect.stringMatching(/broke off\. The table may have taken the change all the same\.$/),
        outcome: 'unknown',
        retryable: false,
      },
    });
    // The write did arrive although its answer was lost. This is why the error says "unknown" and
    // must not be offered for a retry.
    expect(await stored('a')).toEqual({ id: 'a', votes: 2 });
  });

  test('needs a loaded profile', async () => {
    expect(await run(vote('1'), { profileName: 'lost' })).toMatchObject({
      error: { message: 'Profile "lost" is not loaded. Reload profiles and try again.' },
    });
  });
});

describe('a transaction', () => {
  type Actions = ExecuteTransactionRequest['transactItems'];
  const run = (transactItems: Actions, transactionType: 'transactWrite' | 'transactGet' = 'transactWrite') =>
    session.invoke('EXECUTE_TRANSACTION', { tablePath, transactionType, transactItems });

  test('writes and reads items of the table, also when nobody described it yet', async () => {
    // Without a stored description the handler has to find out the key names itself before it can
    // validate.
    session.tableAt(tablePath).tableDesc = undefined;
    // The number has 20 digits, more than a double can hold, so it would come back changed if it
    // were converted on the way.
    const items = [
      { id: 't1', tags: { $set: ['x'] } },
      { id: 't2', long: { $number: '12345678901234567890' } },
    ];
    const puts = items.map(Item => ({ Put: { TableName: 'Notes', Item } }));
    expect(await run(puts)).toEqual({ result: {} });
    // These actions name no table, while the puts above do; both are accepted.
    const gets = items.map(({ id }) => ({ Get: { Key: { id } } }));
    expect(await run(gets, 'transactGet')).toEqual({ result: { Responses: items.map(Item => ({ Item })) } });
  });

  // Item "b" does not exist at first, and ADD starts a missing number at 0. The first vote arrives
  // twice with one token and gives 1; the second has a new token and gives 2. In the last step
  // both attempts lose their answer, so the outcome can no longer be told.
  test('whose answer gets lost is sent again and carried out once; running it again does it again', async () => {
    const vote = () =>
      run([
        { Update: { Key: { id: 'b' }, UpdateExpression: 'ADD votes :one', ExpressionAttributeValues: { ':one': 1 } } },
      ]);
    session.server.script('TransactWriteItems', { times: 1, cut: 'after' });
    expect(await vote()).toEqual({ result: {} });
    expect(await stored('b')).toEqual({ id: 'b', votes: 1 });
    await vote();
    expect(await stored('b')).toEqual({ id: 'b', votes: 2 });
    session.server.script('TransactWriteItems', { times: 2, cut: 'after' });
    expect(await vote()).toMatchObject({ error: { message: expect.stringContaining('may have taken the change') } });
  });

  test('that fails on a condition shows the stored item; a failed read is only an error', async () => {
    // Item "t1" was stored by the first test of this group, so the condition that it must not
    // exist fails.
    const check = { Key: { id: 't1' }, ConditionExpression: 'attribute_not_exists(id)' };
    expect(await run([{ ConditionCheck: check }])).toMatchObject({
      error: { conditionalConflict: { conflicts: [{ serverItem: { id: 't1' } }] } },
      params: { TransactItems: [{ ConditionCheck: { ...check, TableName: 'Notes' } }] },
    });
    // A lone "#" is no valid projection, so the service itself refuses the read. The exact
    // comparison also shows that no params and no outcome are added.
    const failed = await run([{ Get: { Key: { id: 't1' }, ProjectionExpression: '#' } }], 'transactGet');
    expect(failed).toEqual({ error: { code: 'ValidationException', message: expect.any(String) } });
  });

  const get = (id: string) => ({ Get: { Key: { id } } });
  // In the last case the put and the delete are the same item because the key "id" is equal; the
  // other attribute "text" plays no part. The 101 gets are one above the limit of 100.
  test.each<{ message: string; actions: unknown; type?: 'transactGet' }>([
    { message: 'A write transaction must contain a JSON array of actions.', actions: {} },
    {
      message: 'A get transaction requires 1–100 actions; received 101.',
      type: 'transactGet',
      actions: Array.from({ length: 101 }, (_, index) => get(`${index}`)),
    },
    {
      message: 'Action 1 must contain exactly one Put, Update, Delete, ConditionCheck operation.',
      actions: [{ Put: { Item: { id: 'a' } }, Delete: { Key: { id: 'b' } } }],
    },
    { message: 'Action 1 Put requires a Item object.', actions: [{ Put: {} }] },
    { message: 'Action 1 Delete.Key is missing key attribute "id".', actions: [{ Delete: { Key: { name: 'a' } } }] },
    {
      message:
        'Action 1 targets table "Other". The Operation Builder currently supports transactions on the selected table "Notes" only.',
      actions: [{ Delete: { TableName: 'Other', Key: { id: 'a' } } }],
    },
    {
      message: 'Action 2 targets the same item as action 1. DynamoDB transactions allow only one operation per item.',
      actions: [{ Put: { Item: { text: 'x', id: 'a' } } }, { Delete: { Key: { id: 'a' } } }],
    },
  ])('is refused before anything is sent: $message', async ({ message, actions, type }) => {
    const calls = session.server.calls.length;
    // The error has a message and no code, since the refusal comes from the validation and not
    // from the service.
    expect(await run(actions as Actions, type)).toEqual({ error: { message } });
    expect(session.server.calls).toHaveLength(calls);
  });
});
