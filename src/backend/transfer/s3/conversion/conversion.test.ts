import { gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { awsForTests } from '../../../../../test/support/awsTable';
import { S3_SERVER_KEYS, startS3Server } from '../../../../../test/support/s3Server';
import type { MessageEvent } from '../../../../shared/protocol/messaging';
import type { S3ConversionProgress, S3ConversionRequest } from '../../../../shared/protocol/transfer';
import { s3Client } from '../../../connections/awsClients';
import { sendAwsRequestsTo } from '../../../connections/clients/awsStandIn';
import { type AwsKeys, StaticCredentials } from '../../../connections/ManagedCredentials';
import type { AwsProfile } from '../../../connections/types';
import { handleS3ImportConvertRequest } from './handleS3ImportConvertRequest';

const server = awsForTests();
const profileWith = (name: string, keys: AwsKeys): [string, AwsProfile] => [
  name,
  { name, credentials: new StaticCredentials(keys), regions: [] },
];
const profiles = new Map([
  profileWith('dev', { accessKeyId: 'AKIADEV', secretAccessKey: 'secret' }),
  profileWith('other', S3_SERVER_KEYS),
]);
const event = {} as MessageEvent;

type Contents = Record<string, string | Buffer>;

/**
 * Replaces the whole bucket, so nothing is left from the test before. The map that is returned is
 * the one the server works on, which lets a test see what was written or left alone.
 */
function fill(contents: Contents): Map<string, Buffer> {
  const objects = new Map(Object.entries(contents).map(([key, content]) => [key, Buffer.from(content)]));
  server.aws.buckets.set('data-lake', { ownerId: server.aws.accountOf('AKIADEV'), objects });
  return objects;
}

async function convert(changes: Partial<S3ConversionRequest> = {}) {
  const progress: S3ConversionProgress[] = [];
  const { handler, cancel } = handleS3ImportConvertRequest(
    (_channel: string, payload?: unknown) => {
      progress.push(payload as S3ConversionProgress);
      // The conversion reports the listing first and the beginning of the first object second.
      // Cancelling at the second message therefore falls between the listing and the first write.
      if (changes.requestId === 'cancelled' && progress.length === 2) cancel(event, { requestId: 'cancelled' });
    },
    { profiles },
  );
  const request = { requestId: 'r', profile: 'dev', region: 'eu-west-1', bucket: 'data-lake', prefix: 'in/' };
  return { ...(await handler(event, { ...request, dryRun: false, ...changes })), progress };
}

/**
 * A missing object becomes the text "undefined", which JSON.parse refuses, so the test fails
 * instead of seeing no items. The filter drops the empty piece after the last line end.
 */
const itemsIn = (content: Buffer | undefined) =>
  String(content)
    .split('\n')
    .filter(Boolean)
    .map(line => JSON.parse(line).Item);

test('objects of every form are converted without losing a value', async () => {
  // Each content holds something that is easily lost: a byte order mark, a number too long for a
  // JavaScript number, an attribute called __proto__, gzip, and three kinds of line ends.
  const objects = fill({
    'in/': '',
    'in/array.json':
      '\ufeff[{"id":"a","long":12345678901234567890},\n{"id":"b","bytes":{"$binary":"AP8="},"__proto__":"x"}]',
    'in/deep/packed.json': gzipSync('{"id":"c","set":{"$set":["x"]}}\r\n\r\n{"id":"d","empty":""}\r{"id":"é"}'),
    'in/notes.txt': 'no',
    'in/nothing.json': '',
    'in-converted/array.json': 'from an earlier run',
  });
  const summary = await convert();
  // Two items come from the array and three from the packed object. The earlier
  // in-converted/array.json does not stop the run, because this run writes that key itself.
  expect(summary).toMatchObject({ detectedFormat: 'tagged', itemsConverted: 5, itemsFailed: 0 });
  expect(summary.error).toBeUndefined();
  // The second item is built from entries because __proto__ in an object literal would set the
  // prototype instead of an attribute.
  expect(itemsIn(objects.get('in-converted/array.json'))).toEqual([
    { id: { S: 'a' }, long: { N: '12345678901234567890' } },
    Object.fromEntries([
      ['id', { S: 'b' }],
      ['bytes', { B: 'AP8=' }],
      ['__proto__', { S: 'x' }],
    ]),
  ]);
  expect(itemsIn(objects.get('in-converted/deep/packed.json'))).toEqual([
    { id: { S: 'c' }, set: { SS: ['x'] } },
    { id: { S: 'd' }, empty: { S: '' } },
    { id: { S: 'é' } },
  ]);
  // Four entries for five keys under in/: the folder itself is not listed, while the skipped
  // objects are, with their reasons.
  expect(summary.objects.map(({ skippedReason }) => skippedReason)).toEqual([
    undefined,
    undefined,
    'Not a .json / .jsonl / .ndjson file (optionally .gz)',
    'Empty object',
  ]);
});

test('no converted object replaces another one', async () => {
  // Here the three would all be called converted/a.json, so the later ones have to get a number.
  const objects = fill({ '2024/a.json': '{"n":1}', '2024/a.jsonl.gz': '{"n":2}', '2025/a.ndjson': '{"n":3}' });
  expect(await convert({ prefix: '' })).toMatchObject({ itemsConverted: 3 });
  const written = [...objects].filter(([key]) => key.startsWith('converted/'));
  expect(Object.fromEntries(written.map(([key, content]) => [key, itemsIn(content)]))).toEqual({
    'converted/a.json': [{ n: { N: '1' } }],
    'converted/a-2.json': [{ n: { N: '2' } }],
    'converted/a-3.json': [{ n: { N: '3' } }],
  });
});

test('what an earlier run has left is neither imported nor deleted', async () => {
  // The run would write in-converted/new.json only, so old.json is a leftover and the run stops
  // before it writes anything.
  const objects = fill({ 'in/new.json': '{"n":1}', 'in-converted/old.json': 'old' });
  const { error } = await convert();
  expect(error).toMatch(/^s3:\/\/data-lake\/in-converted\/ already holds objects .*: in-converted\/old\.json\./);
  expect([...objects.keys()]).toEqual(['in/new.json', 'in-converted/old.json']);
});

test('a broken row is left out, a broken object is not written, and both are named', async () => {
  // Three good rows stand before and after the broken ones, so the bad rows are 4, 5 and 6, and
  // the rows behind them must still be converted.
  const good = '{"id":"a"}\n'.repeat(3);
  const objects = fill({
    'in/cut.json': '[{"id":"a"},{"id":"b"}',
    'in/latin.json': Buffer.from('{"id":"é"}', 'latin1'),
    'in/rows.json': `${good}{"id"\n[1]\n{}\n${good}`,
    'in/wrong.json': '[{"id":"a"},{id:1}]',
  });
  const summary = await convert();
  expect([...objects.keys()].filter(key => key.startsWith('in-converted'))).toEqual(['in-converted/rows.json']);
  // Six good rows of rows.json are converted. The six failures are its three bad rows and one for
  // each of the three broken objects; the good first item of wrong.json is taken back with its
  // object.
  expect(summary).toMatchObject({ itemsConverted: 6, itemsFailed: 6 });
  expect(summary.error).toBe('3 object(s) could not be converted: in/cut.json, in/latin.json, in/wrong.json');
  expect(summary.problems.map(({ key, row, message }) => `${key} ${row} ${message}`)).toEqual([
    'in/cut.json 2 The JSON array is incomplete or malformed.',
    'in/latin.json 1 The object is not UTF-8 text.',
    expect.stringMatching(/^in\/rows\.json 4 Line is not valid JSON: /),
    'in/rows.json 5 Each item must be a JSON object.',
    'in/rows.json 6 An item must have at least one attribute.',
    expect.stringMatching(/^in\/wrong\.json 2 Row 2 is not valid JSON/),
  ]);
});

// A value that is no number still counts for the format, because the shape is noted before the
// conversion. An untagged row beside a tagged one leaves the format tagged, but a plain row beside
// a typed one makes it unknown.
test.each([
  { rows: ['{"Item":{"pk":{"S":"a"}}}', '{"pk":{"N":"no number"}}'], format: 'dynamodb-json' },
  { rows: ['{"pk":"a"}', '{"pk":{"deep":[{"$set":["x"]}]}}'], format: 'tagged' },
  { rows: ['{"pk":12345678901234567890}', '7'], format: 'plain' },
  { rows: ['{"pk":"a"}', '{"pk":{"S":"a"}}'], format: 'unknown' },
])('a check calls $rows $format', async ({ rows, format }) => {
  const objects = fill({ 'in/a.json': rows.join('\n') });
  expect(await convert({ dryRun: true })).toMatchObject({ detectedFormat: format, truncated: false });
  // Only the source is there, since a check has no writer.
  expect(objects.size).toBe(1);
});

test('a check reads the first hundred items', async () => {
  const eighty = '{"id":"a"}\n'.repeat(80);
  fill({ 'in/1.json': eighty, 'in/2.json': eighty, 'in/3.json': eighty });
  const { objects, itemsInspected, truncated } = await convert({ dryRun: true });
  expect({ itemsInspected, truncated }).toEqual({ itemsInspected: 100, truncated: true });
  // The first object gives 80 items and the second the 20 that are left of the sample; the third
  // is not opened, so its count stays at zero.
  expect(objects.map(({ items }) => items)).toEqual([80, 20, 0]);
});

test('a conversion that is cancelled says so and writes nothing more', async () => {
  const objects = fill({ 'in/1.json': '{"id":"a"}', 'in/2.json': '{"id":"a"}' });
  expect(await convert({ requestId: 'cancelled' })).toMatchObject({
    cancelled: true,
    error: 'Conversion cancelled. Objects already written under the converted prefix were left in place.',
  });
  // Just the two sources: the cancelled run has not left a converted object behind.
  expect(objects.size).toBe(2);
});

test('a bucket with thousands of objects is listed up to a limit', async () => {
  // With in/a.json these make exactly 5000, which is still allowed. Their names get them skipped,
  // so a single object has to be read.
  const others = Array.from({ length: 4_999 }, (_, index) => [`in/${index}.txt`, 'x']);
  const contents = Object.fromEntries([['in/a.json', '{"id":"a"}'], ...others]);
  fill(contents);
  expect((await convert({ dryRun: true })).objects).toHaveLength(5_000);
  // One more object goes over the limit, although it would have been skipped: the limit is for
  // what is listed, not for what is converted.
  fill({ ...contents, 'in/one-more.txt': 'x' });
  const error = 'More than 5000 objects under s3://data-lake/in/; narrow the prefix.';
  expect(await convert({ dryRun: true })).toMatchObject({ error });
});

test.each([
  {
    fault: 'a bucket of another account',
    changes: { bucketOwner: '999999999999' },
    error: /Denied.*s3:\/\/data-lake\/in/,
  },
  { fault: 'a missing bucket', changes: { bucket: 'nowhere' }, error: /^NoSuchBucket.*s3:\/\/nowhere\/in/ },
  { fault: 'a prefix without objects', changes: { prefix: 'x' }, error: /^No JSON objects .* s3:\/\/data-lake\/x\.$/ },
  { fault: 'an unknown profile', changes: { profile: 'x' }, error: /^Profile x not found\.$/ },
  { fault: 'a wrong bucket name', changes: { bucket: 'A_b' }, error: /^Enter a valid S3 bucket name/ },
])('$fault is named', async ({ changes, error }) => {
  fill({ 'in/a.json': '{}' });
  // Failures come back as the error of the summary, so the call itself is expected to resolve even
  // for an unknown profile.
  expect((await convert(changes)).error).toMatch(error);
});

test('an object of many megabytes arrives whole or not at all', async () => {
  const s3 = await startS3Server('data-lake');
  sendAwsRequestsTo(s3.url);
  try {
    const { credentials } = profiles.get('other')!;
    const client = await s3Client({ profile: 'other', region: 'us-east-1', credentials });
    // Each text takes 1000 bytes in UTF-8, so the rows come to over 12 MB. That is far more than
    // the writer buffers, and it has to wait for the upload again and again.
    const rows = Array.from({ length: 12_000 }, (_, id) => JSON.stringify({ id, text: 'é'.repeat(500) }));
    const put = (Key: string, Body: string) => client.putObject({ Bucket: 'data-lake', Key, Body });
    await put('in/whole.json', rows.join('\n'));
    // The same rows as an array without its closing bracket, so the fault shows only at the end,
    // when thousands of rows have already gone to the upload.
    await put('in/cut.json', `[${rows.join()}`);
    const summary = await convert({ profile: 'other', region: 'us-east-1' });
    // The count is that of whole.json alone: what was counted for cut.json is taken back when the
    // object fails.
    expect(summary).toMatchObject({
      itemsConverted: 12_000,
      error: expect.stringMatching(/converted: in\/cut\.json$/),
    });
    const { Contents = [] } = await client.listObjectsV2({ Bucket: 'data-lake', Prefix: 'in-converted/' });
    expect(Contents.map(({ Key }) => Key)).toEqual(['in-converted/whole.json']);
    const { Body } = await client.getObject({ Bucket: 'data-lake', Key: 'in-converted/whole.json' });
    const items = itemsIn(Buffer.from(await Body!.transformToByteArray()));
    // Comparing the ids in order shows that no row was lost, doubled or moved on the way.
    expect(items.map(({ id }) => Number(id.N))).toEqual(rows.map((_, id) => id));
  } finally {
    // In finally, so that requests go to the shared server again even when an expectation above
    // fails.
    sendAwsRequestsTo(server.aws.url);
    await s3.close();
  }
});
