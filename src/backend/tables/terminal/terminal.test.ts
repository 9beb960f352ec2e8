/*
 * Drives the terminal's database operation through a whole session, with a table in a scripted
 * server behind it. Calls go in through the message channel, while the stored result is read
 * directly from the table, so a mistake in converting replies cannot hide one in converting
 * parameters. The tests share one table and run in order, since the first counts its items before
 * others are added.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { TerminalDbMethod } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';

let session: TableSession;
let tablePath: string;

/**
 * Holds the values that are easily lost on the way: numbers too long for a double, sets of three
 * types, binaries, and maps that merely look like a wrapped set or number. The computed
 * `__proto__` keys make own properties; written plainly, they would set the prototype instead.
 */
const item: Item = {
  id: 'a',
  count: 5,
  long: { $number: '12345678901234567890123456789012345678' },
  tags: { $set: ['x', 'y'] },
  sizes: { $set: [1, { $number: '12345678901234567890' }] },
  files: { $set: [{ $binary: 'AAEC' }] },
  photo: { $binary: 'AAEC' },
  parts: [{ deep: { $binary: '' } }, null, true],
  looksLikeSet: { $map: { wrapperName: 'Set', values: ['x'], type: 'String' } },
  looksLikeNumber: { $map: { $number: '5' } },
  __sorvanta__note: 'mine',
  wrapperName: 'Set',
  ['__proto__']: { ['__proto__']: 'kept' },
};

beforeAll(async () => {
  session = await startTableSession();
  tablePath = await session.createTable('Notes', [item]);
});
afterAll(() => session.dispose());

/**
 * Throws the error record of the reply as it is, so tests can match its fields with `rejects`.
 * Left out parameters become an empty object here.
 */
async function call(method: TerminalDbMethod, params?: object): Promise<unknown> {
  const reply = await session.invoke('TERMINAL_DB_OPERATION', { tablePath, method, params: { ...params } });
  if (reply.error) throw reply.error;
  return reply.result;
}
const stored = async (id: string) => (await session.tableAt(tablePath).get({ TableName: 'Notes', Key: { id } })).Item;

test('an item that is put back as it was read stays exactly as it was, on every way', async () => {
  const TableName = 'Notes';
  const Keys = [{ id: 'a' }];
  const { Item: read } = (await call('get', { TableName, Key: { id: 'a' } })) as { Item: object };
  // Scripts see numbers and sets as DocumentClient wrappers, not in the `$number` and `$set` form
  // that the item above is written in.
  expect(read).toMatchObject({
    count: { wrapperName: 'NumberValue', value: '5' },
    tags: { wrapperName: 'Set', values: ['x', 'y'], type: 'String' },
    photo: new Uint8Array([0, 1, 2]),
  });
  const scanned = (await call('scan', { TableName })) as { Items: object[] };
  // A count of 1 holds only as long as the copies `b` and `c` below are not yet written.
  expect(scanned).toMatchObject({ Count: 1, Items: [read] });
  const batch = (await call('batchGet', { RequestItems: { Notes: { Keys } } })) as { Responses: { Notes: object[] } };
  const transaction = (await call('transactGet', { TransactItems: [{ Get: { TableName, Key: { id: 'a' } } }] })) as {
    Responses: { Item: object }[];
  };
  const copies = [read, scanned.Items[0], batch.Responses.Notes[0], transaction.Responses[0]?.Item];
  for (const copy of copies) {
    // Without this delete, a put that stored nothing would still find the old item and pass.
    await session.tableAt(tablePath).delete({ TableName, Key: { id: 'a' } });
    await call('put', { TableName, Item: copy });
    expect(await stored('a')).toEqual(item);
  }
  // The two writes that take several items nest them differently, so their parameters need a check
  // of their own. New ids keep the copies apart from `a`.
  await call('batchWrite', { RequestItems: { Notes: [{ PutRequest: { Item: { ...read, id: 'b' } } }] } });
  await call('transactWrite', { TransactItems: [{ Put: { TableName, Item: { ...read, id: 'c' } } }] });
  expect([await stored('b'), await stored('c')]).toEqual([
    { ...item, id: 'b' },
    { ...item, id: 'c' },
  ]);
});

test('a script hears that a write without an answer may have been carried out, and of a read only why it failed', async () => {
  const params = { TableName: 'Notes', Key: { id: 'lost' } };
  // One cut is enough to fail the delete, whereas the read below is cut up to 99 times, so that
  // repeated attempts fail too.
  session.server.script('DeleteItem', { times: 1, cut: 'after' });
  await expect(call('delete', params)).rejects.toMatchObject({
    message: expect.stringMatching(/broke off\. The table may/),
  });
  let isDown = true;
  session.server.script('GetItem', { times: 99, cut: 'after', when: () => isDown });
  // The end of the pattern matters: nothing may follow about a change, since a read makes none.
  await expect(call('get', params)).rejects.toMatchObject({ message: expect.stringMatching(/broke off\.$/) });
  // Lifts the rest of the 99 cuts, as later tests use the same server.
  isDown = false;
});

test('sets that a script makes are stored as sets, and older ways to write conditions work', async () => {
  // This is the wrapper a script's set has. Under `AttributeUpdates` it stands outside any
  // expression, so `encodeLegacyConditions` has to encode it.
  const sizes = { wrapperName: 'Set', values: [1], type: 'Number' };
  const update = {
    TableName: 'Notes',
    Key: { id: 'new' },
    AttributeUpdates: { sizes: { Action: 'PUT', Value: sizes } },
  };
  await call('update', update);
  expect(await stored('new')).toEqual({ id: 'new', sizes: { $set: [1] } });
  // Here the value sits in a list, which is the other place where legacy conditions keep values.
  const id = { ComparisonOperator: 'EQ', AttributeValueList: ['new'] };
  expect(await call('query', { TableName: 'Notes', KeyConditions: { id } })).toMatchObject({ Count: 1 });
});

test.each<{ method: string; message: string; path?: string; code?: string }>([
  {
    method: 'drop',
    message:
      'Unsupported DocumentClient method "drop". Supported: get, put, update, delete, query, scan, batchGet, batchWrite, transactGet, transactWrite.',
  },
  {
    method: 'get',
    path: 'local#eu-west-1#Lost',
    message: 'Table "local#eu-west-1#Lost" is not available. Reload the profile and try again.',
  },
  { method: 'scan', message: expect.stringContaining('tableName'), code: 'ValidationException' },
  { method: 'transactGet', message: 'The parameters of transactGet need a list named TransactItems.' },
  { method: 'batchWrite', message: expect.stringContaining('equestItems'), code: 'ValidationException' },
])('a call that cannot be made says why: $method $path', async ({ method, path = tablePath, message, code }) => {
  // The cast lets an unknown name such as `drop` past the type check. No parameters are sent, so
  // `transactGet` stops at the handler's own check for a list, while `scan` and `batchWrite` get
  // as far as a validation error with status 400.
  const reply = await session.invoke('TERMINAL_DB_OPERATION', { tablePath: path, method: method as 'get' });
  expect(reply).toMatchObject({ error: { message, ...(code && { code, statusCode: 400 }) } });
});
