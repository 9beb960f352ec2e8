/*
 * Imports tables as model files from a fake AWS and checks the messages sent on the way.
 * inferModel runs one request and splits its messages into the progress steps, the final answer
 * and the parsed file. The tests look at the content of the file, at credentials that expire
 * during the scan, and at the limit together with the failures that end a request.
 */
import { expect, test } from 'vitest';
import { awsForTests, createAwsTable, renewCredentials } from '../../../../test/support/awsTable';
import type { MessageEvent, SendFunction } from '../../../shared/protocol/messaging';
import { handleImportTableModelRequest } from './handleImportTableModelRequest';

const server = awsForTests();

/**
 * One name gives a key of just a partition key; a second name adds the sort key.
 */
const key = (hash: string, sort?: string) => [
  { AttributeName: hash, KeyType: 'HASH' as const },
  ...(sort ? [{ AttributeName: sort, KeyType: 'RANGE' as const }] : []),
];
const index = (IndexName: string, KeySchema: object) => ({
  IndexName,
  KeySchema,
  Projection: { ProjectionType: 'KEYS_ONLY' },
});

interface Answer {
  requestId: string;
  model?: string;
  error?: object;
}

async function inferModel(
  { store, tablePath }: Pick<Awaited<ReturnType<typeof createAwsTable>>, 'store' | 'tablePath'>,
  limit: unknown,
) {
  const sent: { channel: string; payload: Answer }[] = [];
  const send = ((channel, payload) => void sent.push({ channel, payload: payload as Answer })) as SendFunction;
  // The cast lets limits through that the request type would refuse, such as text or undefined.
  const request = { tablePath, limit, requestId: 'r' } as never;
  await handleImportTableModelRequest(send, store)({} as MessageEvent, request);
  // The list of responses equals the last message alone only if there is exactly one response and
  // nothing is sent after it.
  expect(sent.filter(({ channel }) => channel === 'IMPORT_TABLE_MODEL_RESPONSE')).toEqual(sent.slice(-1));
  const answer = sent.at(-1)!.payload;
  // An answer with an error has no model, so file stays undefined and nothing is parsed.
  return {
    answer,
    steps: sent.slice(0, -1).map(({ payload }) => payload),
    file: answer.model && JSON.parse(answer.model),
  };
}

test('a table becomes a model file that holds its items exactly', async () => {
  const source = await createAwsTable('Orders', {
    AttributeDefinitions: ['pk', 'sk', 'owner'].map(AttributeName => ({ AttributeName, AttributeType: 'S' })),
    KeySchema: key('pk', 'sk'),
    // DynamoDB lets an index be called like this, too.
    GlobalSecondaryIndexes: [index('primary', key('owner')), index('byOwner', key('owner', 'sk'))],
  });
  // The number is beyond 2^53 and would lose digits as a JavaScript number, so it has to stay text
  // from the table to the file. No item has an owner: that attribute can come only from the
  // definitions of the table.
  const item = {
    pk: 'a',
    sk: '1',
    count: { $number: '12345678901234567890' },
    photo: { $binary: 'aGVsbG8=' },
    parts: { $set: [{ $binary: 'aGk=' }] },
    note: null,
  };
  // Three items are stored and two are asked for below, so the file must stop at the limit. The
  // sort key decides which two: "1" and "2".
  for (const sk of ['1', '2', '3']) await source.table.put({ TableName: 'Orders', Item: { ...item, sk } });

  const { file, steps } = await inferModel(source, 2);
  expect(steps.map(step => (step as unknown as { percent: number }).percent)).toEqual([10, 15, 90, 95]);
  // The key of the table is entered under "primary" in the indexes of the ModelSchema, where the
  // index of that name would land too. The key of the table has to win there, while the index
  // stays in GlobalSecondaryIndexes.
  expect(file.DataModel[0]).toEqual({
    TableName: 'Orders',
    KeyAttributes: {
      PartitionKey: { AttributeName: 'pk', AttributeType: 'S' },
      SortKey: { AttributeName: 'sk', AttributeType: 'S' },
    },
    NonKeyAttributes: [
      { AttributeName: 'owner', AttributeType: 'S' },
      { AttributeName: 'count', AttributeType: 'N' },
      { AttributeName: 'photo', AttributeType: 'B' },
      { AttributeName: 'parts', AttributeType: 'BS' },
      { AttributeName: 'note', AttributeType: 'NULL' },
    ],
    GlobalSecondaryIndexes: [
      expect.objectContaining({ IndexName: 'primary' }),
      expect.objectContaining({ IndexName: 'byOwner' }),
    ],
    TableData: ['1', '2'].map(sk => ({
      pk: { S: 'a' },
      sk: { S: sk },
      count: { N: '12345678901234567890' },
      photo: { B: 'aGVsbG8=' },
      parts: { BS: ['aGk='] },
    })),
    ModelSchema: {
      queries: {},
      models: {},
      indexes: {
        primary: { hash: 'pk', sort: 'sk' },
        byOwner: { hash: 'owner', sort: 'sk', projection: 'KEYS_ONLY' },
      },
    },
  });
  // The time and zone differ with each run, so only the form is compared, which is that of
  // Date.toString().
  expect(file.ModelMetadata.DateCreated).toMatch(
    /^[A-Z][a-z]{2} [A-Z][a-z]{2} \d\d \d{4} \d\d:\d\d:\d\d GMT[+-]\d{4} \(.+\)$/,
  );
});

test('credentials that expire while the items are read are renewed', async () => {
  const source = await createAwsTable('Renewed');
  const stopRenewing = renewCredentials();
  // Only one scan is refused. The import succeeds if it renews the credentials and scans again.
  server.aws.script('Scan', { error: { code: 'ExpiredTokenException' }, times: 1 });
  const { answer } = await inferModel(source, 5);
  // Comes before the assertion, so that a failed test does not leave the renewal in place.
  stopRenewing();
  expect(answer.error).toBeUndefined();
});

test('the limit is settled, and a failure ends the request with one answer', async () => {
  const source = await createAwsTable('Limits');
  // What is not a positive whole number becomes 25, the text "7" included. A limit that is too
  // large is cut to 10,000, and 3 stays as it is.
  for (const [limit, scanned] of [
    [0, 25],
    [1.5, 25],
    ['7', 25],
    [undefined, 25],
    [50_000, 10_000],
    [3, 3],
  ]) {
    await inferModel(source, limit);
    // The last recorded scan belongs to the request just made, as the rounds run one after the
    // other.
    expect(server.aws.callsOf('Scan').at(-1)).toMatchObject({ input: { Limit: scanned } });
  }
  server.aws.script('Scan', { error: { code: 'AccessDeniedException', message: 'Not allowed' } });
  expect((await inferModel(source, 5)).answer).toEqual({
    requestId: 'r',
    error: { code: 'AccessDeniedException', message: expect.stringContaining('Not allowed') },
  });
  // The store stays the same and only the path changes, so the table is missing at the lookup.
  const gone = { ...source, tablePath: 'dev#eu-west-1#Gone' };
  expect((await inferModel(gone, 5)).answer).toEqual({
    requestId: 'r',
    error: {
      code: 'TABLE_NOT_FOUND',
      message: 'The table is no longer available. Reload the profile and retry.',
    },
  });
});
