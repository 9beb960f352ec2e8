/*
 * Runs the copy of items through the router against a test server that can be told to lose
 * answers, refuse requests or leave work undone. One session serves all tests, while each call of
 * numberedTable creates a table of its own and returns the means to copy into it and read it back.
 * Faults that are scripted for more requests than a test sends are tied to a flag, which the test
 * lowers before it reads the table.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { CopyItemsRequest, CopyItemsResult } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { handleCopyItemsRequest } from './handleCopyItemsRequest';

let session: TableSession;
let lastId = 0;

beforeAll(async () => {
  session = await startTableSession();
  // Waiting between attempts ends at once, so the tests of repeated requests take no real time.
  const retry = { sleep: async () => {} };
  session.router.handle('COPY_ITEMS_REQUEST', handleCopyItemsRequest(session.store, { retry }));
});
afterAll(() => session.dispose());

type CopyRequest = Extract<CopyItemsRequest, { action: 'copy' }>;

/** A table whose key is the number "no". */
async function numberedTable(items: Item[] = []) {
  // Raised for each table, so that no test meets the items of another in the shared session.
  lastId += 1;
  const TableName = `Numbered${lastId}`;
  const targetTablePath = `local#eu-west-1#${TableName}`;
  const params = {
    TableName,
    AttributeDefinitions: [{ AttributeName: 'no', AttributeType: 'N' as const }],
    KeySchema: [{ AttributeName: 'no', KeyType: 'HASH' as const }],
    BillingMode: 'PAY_PER_REQUEST' as const,
  };
  await session.send('CREATE_TABLE_REQUEST', {
    profile: 'local',
    region: 'eu-west-1',
    tablePath: targetTablePath,
    params,
  });
  const table = session.tableAt(targetTablePath);
  for (const item of items) await table.put({ TableName, Item: item });
  // The items travel in the request, so the source is only a path here and no such table is
  // created. Each item's "id" becomes the key "no" unless a test overrides the mapping.
  const copy = (request: Partial<CopyRequest>) =>
    session.invoke('COPY_ITEMS_REQUEST', {
      action: 'copy',
      sourceTablePath: 'local#eu-west-1#Source',
      targetTablePath,
      items: [],
      mode: 'overwrite',
      keyMapping: { no: 'id' },
      ...request,
    }) as Promise<CopyItemsResult>;
  // Sorted by key because a scan promises no order across partition keys.
  const stored = async () => (await table.scan({ TableName })).Items.toSorted((a, b) => Number(a.no) - Number(b.no));
  return { TableName, targetTablePath, copy, stored };
}

/**
 * The ids are texts, "0" upwards, which the copy must turn into the numbers that the target's key
 * needs.
 */
const numbered = (count: number, fields: Item = {}) =>
  Array.from({ length: count }, (_, index): Item => ({ id: String(index), ...fields }));

test('items get the key of the table they are copied to, and those that cannot have one are named', async () => {
  const { copy, stored, targetTablePath } = await numberedTable();
  const long = { $number: '12345678901234567890' };
  // The text " 007 " must become the number 7 and replace the "no" that the item already had. The
  // computed name makes __proto__ an ordinary member, which must survive the copy. The second
  // item's id is no number and the third has none, so these two fail without stopping the last.
  const items = [{ id: ' 007 ', long, no: 'lost', ['__proto__']: 1 }, { id: 'abc' }, { name: 'x' }, { id: '8' }];
  const result = await copy({ items });
  expect(result).toMatchObject({
    copied: 2,
    skipped: 0,
    failed: [
      {
        index: 1,
        key: { no: 'abc' },
        error: { code: 'KEY_TYPE_MISMATCH', message: 'Key attribute "no" must be a number but "id" holds a string.' },
      },
      { index: 2, error: { code: 'MISSING_KEY' } },
    ],
  });
  expect(await stored()).toEqual([{ no: 7, long, ['__proto__']: 1 }, { no: 8 }]);
  expect(await session.invoke('COPY_ITEMS_REQUEST', { action: 'describeTable', targetTablePath })).toEqual({
    schema: {
      tablePath: targetTablePath,
      tableName: expect.any(String),
      KeySchema: [{ AttributeName: 'no', KeyType: 'HASH' }],
      AttributeDefinitions: [{ AttributeName: 'no', AttributeType: 'N' }],
    },
  });
});

test.each([
  { mode: 'overwrite', counts: { copied: 62, skipped: 0 }, first: 'third', existing: 'new' },
  { mode: 'skip-existing', counts: { copied: 59, skipped: 3 }, first: 'first', existing: 'old' },
] as const)(
  'of several items with one key, "$mode" keeps the $first one',
  async ({ mode, counts, first, existing }) => {
    const { copy, stored } = await numberedTable([{ no: 5, text: 'old', more: true }]);
    // There are 62 items: one, then the ids 1 to 59, then two more for key 0, since "0" and "0.0"
    // are the same number. Overwriting counts all 62 as copied. Skipping leaves out the two later
    // zeros and key 5, which is in the table already, so 59 are copied and 3 skipped.
    const items = [
      { id: '0', text: 'first' },
      ...numbered(60, { text: 'new' }).slice(1),
      { id: '0.0', text: 'second' },
      { id: '0', text: 'third' },
    ];
    expect(await copy({ items, mode })).toMatchObject({ ...counts, failed: [] });
    const after = await stored();
    expect(after).toHaveLength(60);
    // The rows are sorted and start at 0, so index 5 is the row that was there before. Overwriting
    // replaces it as a whole, and its member "more" goes; skipping leaves it as it was.
    expect([after[0]?.text, after[5]]).toEqual([
      first,
      { no: 5, text: existing, ...(existing === 'old' && { more: true }) },
    ]);
  },
);

test('what a batch leaves undone is sent again, up to a limit', async () => {
  const { copy, stored } = await numberedTable();
  const isThird = (write: { PutRequest: { Item: { no: { N: string } } } }) => write.PutRequest.Item.no.N === '2';
  // Eight replies in a row hand back the item with key 2, as many as the copy makes attempts. The
  // script is then used up, so the second copy below goes through.
  session.server.script('BatchWriteItem', {
    times: 8,
    reply: ({ input }) => {
      const [[name, writes]] = Object.entries(input.RequestItems as Record<string, never[]>) as [[string, never[]]];
      return { UnprocessedItems: { [name]: writes.filter(isThird) } };
    },
  });
  expect(await copy({ items: numbered(4) })).toMatchObject({
    copied: 3,
    failed: [
      {
        index: 2,
        error: { code: 'UnprocessedItems', message: 'DynamoDB did not process the item after 8 attempts.' },
      },
    ],
  });
  expect(await copy({ items: numbered(4) })).toMatchObject({ copied: 4 });
  expect(await stored()).toHaveLength(4);
});

test('one item that cannot be stored leaves its batch alone', async () => {
  const { copy, stored } = await numberedTable();
  // The last item is above DynamoDB's limit of 400 KB, for which the service refuses a whole
  // batch. The three small ones must be stored all the same.
  const items = [...numbered(3), { id: '3', text: 'x'.repeat(500_000) }];
  expect(await copy({ items })).toMatchObject({ copied: 3, failed: [{ index: 3, key: { no: 3 } }] });
  expect(await stored()).toHaveLength(3);
});

test('an item whose first answer was lost counts as copied, and one that was there before does not', async () => {
  const { copy } = await numberedTable([{ no: 1 }]);
  // The server carries out the put but its answer is lost, so a repeated put finds the key taken.
  // Key 0 then holds just what was sent and counts as copied. Key 1 holds an older item without
  // the text and counts as skipped.
  session.server.script('PutItem', { cut: 'after', times: 2 });
  expect(await copy({ items: [{ id: '0' }, { id: '1', text: 'other' }], mode: 'skip-existing' })).toMatchObject({
    copied: 1,
    skipped: 1,
    failed: [],
  });
});

test.each([
  { mode: 'overwrite', operation: 'BatchWriteItem', requests: 3 },
  { mode: 'skip-existing', operation: 'PutItem', requests: 8 },
] as const)('items whose answers are lost have not failed: $mode', async ({ mode, operation, requests }) => {
  const { copy, stored } = await numberedTable();
  let isLost = true;
  // The first requests are carried out and lose their answers; those after them never reach the
  // table. A batch holds at most 25 items, so 60 items make three batches.
  session.server.script(operation, { cut: 'after', times: requests });
  session.server.script(operation, { cut: 'before', times: 1000, when: () => isLost });
  const { copied, failed } = await copy({ items: [...numbered(60), { id: 'none' }], mode });
  // Lowered so that what is left of the 1000 cuts does not hit the tests that follow.
  isLost = false;
  const unanswered = failed.filter(({ isUnanswered }) => isUnanswered);
  const written = (await stored()).map(({ no }) => ({ no }));
  expect(written.length).toBeGreaterThan(7);
  // Every item that was written must be reported as unanswered. The reverse need not hold, since a
  // request that was cut before it arrived looks the same to the sender.
  expect(unanswered.map(({ key }) => key)).toEqual(expect.arrayContaining(written));
  expect(copied).toBe(0);
  // Only the item whose id is no number has surely failed, because it never gets a valid key.
  expect(failed.filter(failure => !unanswered.includes(failure))).toMatchObject([{ index: 60 }]);
});

test('a refusal after a lost answer leaves the items in doubt', async () => {
  const { copy, stored } = await numberedTable();
  // The first batch is stored before its answer is lost. The refusals that follow speak only for
  // the later attempts, so the items must stay marked as unanswered, and the table does hold all
  // three.
  session.server.script('BatchWriteItem', { cut: 'after', times: 1 });
  for (const operation of ['PutItem', 'BatchWriteItem']) {
    session.server.script(operation, { times: 4, error: { code: 'AccessDeniedException', message: 'No more.' } });
  }
  const { failed } = await copy({ items: numbered(3) });
  expect(failed.map(({ isUnanswered }) => isUnanswered)).toEqual([true, true, true]);
  expect(await stored()).toHaveLength(3);
});

test.each(['overwrite', 'skip-existing'] as const)('a table that answers no more ends the copy: %s', async mode => {
  const { copy, stored } = await numberedTable();
  let isDown = true;
  for (const operation of ['PutItem', 'BatchWriteItem']) {
    session.server.script(operation, { cut: 'before', times: 1000, when: () => isDown });
  }
  const { failed, error } = await copy({ items: numbered(500), mode });
  isDown = false;
  expect(error?.message).toContain('broke off');
  // The copy gives up early: the items it no longer tries are not listed one by one, and the error
  // of the whole result accounts for them.
  expect(failed.length).toBeLessThan(200);
  expect(await stored()).toEqual([]);
});

// Each request breaks one rule. The two paths of the same table differ only in their outer spaces,
// which must not hide that they are equal.
test.each([
  { request: { mode: 'merge' }, code: 'INVALID_MODE', message: 'Unsupported copy mode "merge".' },
  { request: { items: undefined }, code: 'INVALID_REQUEST', message: 'No items to copy.' },
  { request: { targetTablePath: '' }, code: 'INVALID_REQUEST', message: 'Choose a target table first.' },
  {
    request: { sourceTablePath: ' a#b#c', targetTablePath: 'a#b#c ' },
    code: 'SAME_TABLE',
    message: 'The target table is the source table. Pick a different table to copy into.',
  },
  {
    request: { targetTablePath: 'local#eu-west-1#Gone' },
    code: 'TABLE_NOT_FOUND',
    message: 'Table "local#eu-west-1#Gone" is not available. Reload the profile and try again.',
  },
])('a copy is refused with $code: $message', async ({ request, code, message }) => {
  const { copy } = await numberedTable();
  // A refusal comes back as an ordinary result with nothing copied and an error, not as a rejected
  // promise.
  expect(await copy(request as Partial<CopyRequest>)).toMatchObject({ copied: 0, error: { code, message } });
});
