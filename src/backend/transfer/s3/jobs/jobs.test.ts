/*
 * Runs the three job handlers against a simulated AWS and checks the messages that they send. The
 * tests share one server: where its usual behaviour is not enough, a test scripts single
 * operations, and calls recorded by the server show what was really submitted. The first test
 * follows one import through all three handlers, and the others cover partial failures, endless
 * paging and refusals.
 */
import { expect, test } from 'vitest';
import { awsForTests } from '../../../../../test/support/awsTable';
import type { Sends } from '../../../../shared/protocol/channels';
import type { Listener, MessageEvent, SendFunction } from '../../../../shared/protocol/messaging';
import type { ImportsExportsResult, ImportTableParams, ImportTableSuccess } from '../../../../shared/protocol/transfer';
import { StaticCredentials } from '../../../connections/ManagedCredentials';
import type { AwsProfile } from '../../../connections/types';
import type { ProfileFinder } from '../findProfile';
import { handleGetImportDetails } from './handleGetImportDetails';
import { handleImportTableRequest } from './handleImportTableRequest';
import { importsExportsHistoryHandler } from './importsExportsHistoryHandler';

const server = awsForTests();
const credentials = new StaticCredentials({ accessKeyId: 'AKIADEV', secretAccessKey: 'secret' });

/**
 * The Regions start without tables, which is enough because the jobs are listed by Region and not
 * by table.
 */
function profileWith(regions: string[]): AwsProfile {
  return { name: 'dev', credentials, regions: regions.map(name => ({ name, tables: [] })) };
}

/** Sends a request to a handler of its own, and gives the one answer. */
async function ask<C extends keyof Sends>(
  createHandler: (send: SendFunction, store: ProfileFinder & { getProfileByPath(): undefined }) => Listener<C>,
  request: Sends[C],
  profile = profileWith(['eu-west-1']),
): Promise<{ channel: string; answer: unknown }> {
  // The channel is recorded with the answer, since an import reports success and failure on
  // different ones.
  const answers: { channel: string; answer: unknown }[] = [];
  const send = (channel: string, answer?: unknown) => void answers.push({ channel, answer });
  // Paths lead nowhere in this store, so the history handler has to find the profile by its name,
  // "dev".
  const store = { profiles: new Map([['dev', profile]]), getProfileByPath: () => undefined };
  await createHandler(send, store)({} as MessageEvent, request);
  // Checked for each request, so a handler that stays silent or answers twice fails whichever test
  // uses it.
  expect(answers).toHaveLength(1);
  return answers[0]!;
}

/**
 * The blanks around the bucket and the tags are there on purpose: the first test expects the
 * blanks to be trimmed and the tags to be dropped. Changes replace whole top-level members, so a
 * changed source has to name its bucket again.
 */
function importParams(TableName: string, changes: object = {}): ImportTableParams {
  return {
    S3BucketSource: { S3Bucket: ' data-lake ', S3KeyPrefix: 'in/' },
    InputFormat: 'DYNAMODB_JSON',
    TableCreationParameters: {
      TableName,
      KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
      AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
      BillingMode: 'PAY_PER_REQUEST',
      Tags: [{ Key: 'team', Value: 'web' }],
    },
    ...changes,
  };
}

const importTable = (params: ImportTableParams, profile?: AwsProfile, region = 'eu-west-1') =>
  ask(handleImportTableRequest, { requestId: 'r', tablePath: 'path', profile: 'dev', region, params }, profile);

test('an import is submitted for the own account, followed to its end and listed', async () => {
  // Starts without any Region. The history at the end can therefore list the import only if the
  // handler has added "eu-west-1" to this same profile object.
  const profile = profileWith([]);
  const { channel, answer } = await importTable(importParams('imported'), profile);
  // The ARN that the server gave out is used for the details and for the history, which ties the
  // three answers to one import.
  const { ImportArn: importArn = '' } = (answer as ImportTableSuccess).description!;
  expect({ channel, answer }).toMatchObject({
    channel: 'IMPORT_TABLE_SUCCESS',
    answer: { requestId: 'r', tablePath: 'path', description: { ImportStatus: 'IN_PROGRESS' } },
  });
  // Looks at what reached AWS. The request ID must arrive as the client token, and the owner,
  // which the request leaves out, must be the account of the access key.
  const { input } = server.aws.callsOf('ImportTable').at(-1)!;
  const S3BucketOwner = server.aws.accountOf('AKIADEV');
  expect(input).toMatchObject({
    ClientToken: 'r',
    InputCompressionType: 'NONE',
    S3BucketSource: { S3Bucket: 'data-lake', S3BucketOwner, S3KeyPrefix: 'in/' },
  });
  expect(input.TableCreationParameters).not.toHaveProperty('Tags');

  const details = () =>
    ask(handleGetImportDetails, { requestId: 'd', importArn, profile: 'dev' }).then(({ answer }) => answer);
  // Scripted for one call only. The first request sees an import that is being cancelled and must
  // not count as ended; the second gets the server's own answer, which is completed.
  server.aws.script('DescribeImport', { times: 1, reply: { ImportTableDescription: { ImportStatus: 'CANCELLING' } } });
  expect(await details()).toMatchObject({ isTerminal: false });
  expect(await details()).toMatchObject({
    isTerminal: true,
    data: { ImportTableDescription: { ImportStatus: 'COMPLETED' } },
  });

  const history = await ask(importsExportsHistoryHandler, { requestId: 'h', tablePath: 'dev' }, profile);
  expect(history.answer).toMatchObject({
    requestId: 'h',
    regions: [{ region: 'eu-west-1', imports: { ImportSummaryList: [{ ImportArn: importArn }] } }],
    errors: [],
  });
});

test('what one region refuses does not hide the others', async () => {
  // 27 exports need two pages of 25. The first call starts at 0 and returns 25 with the token
  // "25"; the second starts at 25 and returns the last 2 without a token.
  const names = Array.from({ length: 27 }, (_, index) => `arn:${index}`);
  server.aws.script('ListImports', {
    // Only the imports of this Region are refused. Its exports still answer, so the expected error
    // names just the one list.
    when: ({ region }) => region === 'eu-west-2',
    error: { code: 'AccessDeniedException', message: 'No.' },
  });
  server.aws.script('ListExports', {
    when: ({ region }) => region === 'eu-west-3',
    reply: ({ input }) => {
      const start = Number(input.NextToken ?? 0);
      const ExportSummaries = names
        .slice(start, start + 25)
        .map(ExportArn => ({ ExportArn, ExportStatus: 'COMPLETED' }));
      return { ExportSummaries, ...(start === 0 && { NextToken: '25' }) };
    },
  });
  server.aws.script('DescribeExport', {
    // "arn:3" is left out of the script, so it is the one export that does not get an item count
    // of 7.
    when: ({ input }) => input.ExportArn !== 'arn:3',
    reply: ({ input }) => ({ ExportDescription: { ExportArn: input.ExportArn, ItemCount: 7 } }),
  });
  const profile = profileWith(['eu-west-2', 'eu-west-3']);
  const { answer } = await ask(importsExportsHistoryHandler, { requestId: 'h', tablePath: 'dev' }, profile);
  const { regions, errors } = answer as ImportsExportsResult;
  // The two texts differ: the Region says which list failed, while the flat error has the bare
  // message.
  expect(regions[0]).toMatchObject({ region: 'eu-west-2', error: 'Imports: AccessDeniedException: No.' });
  expect(errors).toEqual([{ region: 'eu-west-2', message: 'AccessDeniedException: No.' }]);
  // Compares the order too, so the exports must come out as they were listed, across both pages.
  expect(regions[1]?.exports.map(({ ExportArn }) => ExportArn)).toEqual(names);
  // One that cannot be described is shown with what the list says.
  expect(regions[1]?.exports.filter(({ ItemCount }) => ItemCount !== 7)).toEqual([
    { ExportArn: 'arn:3', ExportStatus: 'COMPLETED' },
  ]);
});

test('a list whose pages never end is given up', async () => {
  // Each page brings the same token, so following it would go on forever. The repetition has to be
  // noticed and reported as an error of the Region.
  server.aws.script('ListImports', { reply: { ImportSummaryList: [], NextToken: 'same' } });
  const { answer } = await ask(importsExportsHistoryHandler, { requestId: 'h', tablePath: 'dev' });
  const message = 'DynamoDB returned a repeated import pagination token.';
  expect(answer).toMatchObject({ errors: [{ region: 'eu-west-1', message }] });
});

/**
 * Base for the cases below that spoil a single table setting, since a change replaces all the
 * table parameters at once.
 */
const table = importParams('none').TableCreationParameters;

// Each case changes valid parameters in one respect, apart from the second with "a/b.csv.gz". That
// key is used twice: with the default DynamoDB JSON it is refused for its CSV ending, and with CSV
// for the missing GZIP setting.
test.each([
  { changes: { S3BucketSource: undefined }, error: /^The S3 source and table creation settings are required\.$/ },
  { changes: { S3BucketSource: { S3Bucket: '10.0.0.1' } }, error: /^Enter a valid S3 bucket name/ },
  { changes: { S3BucketSource: { S3Bucket: 'data', S3BucketOwner: '1' } }, error: /12-digit AWS account ID/ },
  { changes: { S3BucketSource: { S3Bucket: 'data', S3KeyPrefix: '/a' } }, error: /must not start with a slash/ },
  {
    changes: { S3BucketSource: { S3Bucket: 'data', S3KeyPrefix: 'a/b.csv.gz' } },
    error: /ends in a CSV extension but the import format is DynamoDB JSON\. Choose the format that matches/,
  },
  {
    changes: { S3BucketSource: { S3Bucket: 'data', S3KeyPrefix: 'a/b.csv.gz' }, InputFormat: 'CSV' },
    error: /looks GZIP-compressed but the compression type is NONE\. Choose GZIP\.$/,
  },
  { changes: { InputFormat: 'XML' }, error: /^Choose a supported import format/ },
  { changes: { TableCreationParameters: { ...table, TableName: 'a b c' } }, error: /^Table name must be 3-255/ },
  { changes: { TableCreationParameters: { ...table, AttributeDefinitions: [] } }, error: /key attribute "id"\.$/ },
])('an import that cannot work is refused: $error', async ({ changes, error }) => {
  // Counted before and after, so imports recorded by earlier tests do not matter. An equal count
  // shows that the refusal came before anything was submitted.
  const calls = server.aws.callsOf('ImportTable').length;
  const { channel, answer } = await importTable(importParams('refused', changes));
  expect(channel).toBe('IMPORT_TABLE_ERROR');
  expect(answer).toMatchObject({ requestId: 'r', error: expect.stringMatching(error) });
  expect(server.aws.callsOf('ImportTable')).toHaveLength(calls);
});

// The timeout must bring the warning. The pattern of the other case is anchored at its end, so it
// fails if the warning is added to a plain refusal.
test.each([
  { code: 'RequestTimeout', message: 'Timed out', end: /AWS may still have accepted the idempotent request/ },
  { code: 'ValidationException', message: 'No such bucket: data-lake', end: /^ValidationException: No .*: data-lake$/ },
])('a refusal tells whether the import may run all the same: $code', async ({ end, ...error }) => {
  server.aws.script('ImportTable', { error });
  expect((await importTable(importParams('unsure'))).answer).toMatchObject({ error: expect.stringMatching(end) });
});

test('only the address of an import is asked for', async () => {
  // A well-formed ARN, but of S3. The whole answer is compared, so it must have no data, and it
  // must be terminal so that nobody keeps polling.
  const importArn = 'arn:aws:s3:::bucket';
  const { answer } = await ask(handleGetImportDetails, { requestId: 'd', importArn, profile: 'dev' });
  expect(answer).toEqual({ requestId: 'd', importArn, error: 'The DynamoDB import ARN is invalid.', isTerminal: true });
});
