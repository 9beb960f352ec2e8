/*
 * Runs the DynamoDB and DynamoDB Streams clients of the AWS SDK against a fake endpoint and checks
 * streams, backups, resource policies, table settings and exports. Before each test a new fake is
 * started and the `notes` table created in it, so no test sees items or settings of another. The
 * module variables hold the fake and clients of the current test, which is why these tests must
 * not run concurrently.
 */
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { DynamoDBStreams } from '@aws-sdk/client-dynamodb-streams';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type FakeAws, startFakeAws } from '../../fakeAws';

let aws: FakeAws;
let dynamo: DynamoDB;
let streams: DynamoDBStreams;
const TableName = 'notes';

beforeEach(async () => {
  aws = await startFakeAws();
  const credentials = { accessKeyId: 'AKIAONE', secretAccessKey: 'secret' };
  // A single attempt turns off the SDK's retries, so an error reaches the test at once and no
  // request is sent twice.
  const options = { endpoint: aws.url, region: 'eu-west-1', credentials, maxAttempts: 1 };
  dynamo = new DynamoDB(options);
  streams = new DynamoDBStreams(options);
  // The stream keeps both images, because the first test compares the old and new text of each
  // change.
  await dynamo.createTable({
    TableName,
    BillingMode: 'PAY_PER_REQUEST',
    AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
    KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
    StreamSpecification: { StreamEnabled: true, StreamViewType: 'NEW_AND_OLD_IMAGES' },
  });
});

afterEach(async () => {
  // Each test starts its own fake, so each must also be closed.
  await aws.close();
});

async function write(id: string, text: string): Promise<void> {
  await dynamo.putItem({ TableName, Item: { id: { S: id }, text: { S: text } } });
}

async function tableArn(): Promise<string> {
  return (await dynamo.describeTable({ TableName })).Table?.TableArn ?? '';
}

test('a stream tells every change once, with the item before and after it', async () => {
  // The stream has to be found step by step: the table names its stream, the stream its shards,
  // and a shard is needed for an iterator.
  const StreamArn = (await dynamo.describeTable({ TableName })).Table?.LatestStreamArn;
  const { StreamDescription } = await streams.describeStream({ StreamArn });
  const shard = { StreamArn, ShardId: StreamDescription?.Shards?.[0]?.ShardId };
  // Written before the `LATEST` iterator is taken, so this change must not show up in the records
  // below.
  await write('early', 'x');
  const latest = await streams.getShardIterator({ ...shard, ShardIteratorType: 'LATEST' });
  await write('a', 'one');
  await write('a', 'two');
  // Deletes through a batch, so that changes made by that route are covered too.
  await dynamo.batchWriteItem({ RequestItems: { [TableName]: [{ DeleteRequest: { Key: { id: { S: 'a' } } } }] } });

  // The limit of 2 splits the three changes over two reads. The second read must go on from
  // `NextShardIterator` without repeating or skipping one.
  const first = await streams.getRecords({ ShardIterator: latest.ShardIterator, Limit: 2 });
  const second = await streams.getRecords({ ShardIterator: first.NextShardIterator });
  const records = [...(first.Records ?? []), ...(second.Records ?? [])];
  expect(
    records.map(({ eventName, dynamodb }) => [eventName, dynamodb?.OldImage?.text?.S, dynamodb?.NewImage?.text?.S]),
  ).toEqual([
    ['INSERT', undefined, 'one'],
    ['MODIFY', 'one', 'two'],
    ['REMOVE', 'two', undefined],
  ]);
  // Starting after the second of three records must leave exactly one, the removal.
  const after = {
    ShardIteratorType: 'AFTER_SEQUENCE_NUMBER',
    SequenceNumber: records[1]?.dynamodb?.SequenceNumber,
  } as const;
  const { ShardIterator } = await streams.getShardIterator({ ...shard, ...after });
  expect((await streams.getRecords({ ShardIterator })).Records).toHaveLength(1);
});

test('a backup keeps the items as they were', async () => {
  await write('a', 'before');
  const { BackupDetails } = await dynamo.createBackup({ TableName, BackupName: 'first' });
  // The second backup gives the listing below something to page through.
  await dynamo.createBackup({ TableName, BackupName: 'second' });
  // Changes the item after the backup, so a restore that read the live table would yield 'after'.
  await write('a', 'after');
  const BackupArn = BackupDetails?.BackupArn;
  await dynamo.restoreTableFromBackup({ BackupArn, TargetTableName: 'restored' });
  expect((await dynamo.scan({ TableName: 'restored' })).Items).toEqual([{ id: { S: 'a' }, text: { S: 'before' } }]);

  const page = await dynamo.listBackups({ TableName, Limit: 1 });
  // Continues after the first backup. `toMatchObject` also compares array lengths, so the first
  // one must not appear again.
  const rest = await dynamo.listBackups({ TableName, ExclusiveStartBackupArn: page.LastEvaluatedBackupArn });
  expect(rest).toMatchObject({ BackupSummaries: [{ BackupName: 'second' }] });
  await dynamo.deleteBackup({ BackupArn });
  await expect(dynamo.describeBackup({ BackupArn })).rejects.toMatchObject({ name: 'BackupNotFoundException' });
});

test('a policy is only replaced by someone who knows the stored one', async () => {
  const ResourceArn = await tableArn();
  await expect(dynamo.getResourcePolicy({ ResourceArn })).rejects.toMatchObject({ name: 'PolicyNotFoundException' });
  const save = (Policy: string, ExpectedRevisionId: string | undefined) =>
    dynamo.putResourcePolicy({ ResourceArn, Policy, ExpectedRevisionId });
  // `NO_POLICY` stands for the expectation that nothing is stored yet: it succeeds here and must
  // fail on the next line, once a policy exists.
  const { RevisionId } = await save('{"a":1}', 'NO_POLICY');
  await expect(save('{"b":1}', 'NO_POLICY')).rejects.toMatchObject({ name: 'PolicyNotFoundException' });
  // Uses the revision from the first save, so it also shows that the refused save did not change
  // the stored revision.
  await save('{"c":1}', RevisionId);
  expect(await dynamo.getResourcePolicy({ ResourceArn })).toMatchObject({ Policy: '{"c":1}' });
});

test('settings show in the description of the table', async () => {
  await dynamo.updateTable({
    TableName,
    TableClass: 'STANDARD_INFREQUENT_ACCESS',
    WarmThroughput: { ReadUnitsPerSecond: 20_000, WriteUnitsPerSecond: 5000 },
    ReplicaUpdates: [{ Create: { RegionName: 'us-east-1' } }, { Create: { RegionName: 'us-west-2' } }],
  });
  // Removes one of the two replicas, so the final list must hold just `us-west-2`.
  await dynamo.updateTable({ TableName, ReplicaUpdates: [{ Delete: { RegionName: 'us-east-1' } }] });
  await dynamo.updateTable({ TableName, StreamSpecification: { StreamEnabled: false } });
  await dynamo.updateTable({
    TableName,
    BillingMode: 'PROVISIONED',
    ProvisionedThroughput: { ReadCapacityUnits: 5, WriteCapacityUnits: 6 },
  });
  const { Table } = await dynamo.describeTable({ TableName });
  // The warm throughput must be the updated 20,000 and not the default that every table shows.
  expect(Table).toMatchObject({
    TableStatus: 'ACTIVE',
    BillingModeSummary: { BillingMode: 'PROVISIONED' },
    ProvisionedThroughput: { ReadCapacityUnits: 5, WriteCapacityUnits: 6 },
    TableClassSummary: { TableClass: 'STANDARD_INFREQUENT_ACCESS' },
    WarmThroughput: { ReadUnitsPerSecond: 20_000, Status: 'ACTIVE' },
    Replicas: [{ RegionName: 'us-west-2', ReplicaStatus: 'ACTIVE' }],
  });
  // Turning the stream off must remove the whole setting, not leave one marked as disabled.
  expect(Table?.StreamSpecification).toBeUndefined();
});

test('an export is started once for its token, and is done when asked', async () => {
  const request = { TableArn: await tableArn(), S3Bucket: 'exports', ClientToken: 'one' };
  const { ExportDescription: started } = await dynamo.exportTableToPointInTime(request);
  // The identical request with the same `ClientToken` must return the first export; the listing at
  // the end confirms that only one exists.
  const { ExportDescription: repeated } = await dynamo.exportTableToPointInTime(request);
  expect(started).toMatchObject({ ExportStatus: 'IN_PROGRESS', S3Bucket: 'exports' });
  expect(repeated?.ExportArn).toBe(started?.ExportArn);
  // Asking for the export is what shows it as completed; the test does not wait.
  const { ExportDescription: ended } = await dynamo.describeExport({ ExportArn: started?.ExportArn });
  expect(ended?.ExportStatus).toBe('COMPLETED');
  expect((await dynamo.listExports({})).ExportSummaries).toHaveLength(1);
});
