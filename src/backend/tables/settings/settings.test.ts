import type { DynamoDB } from '@aws-sdk/client-dynamodb';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { type FakeAws, startFakeAws } from '../../../../test/support/fakeAws';
import { startTableServer } from '../../../../test/support/tableServer';
import type { Events } from '../../../shared/protocol/channels';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type {
  TableSettingsDraft,
  TableSettingsSnapshot,
  UpdateTableSettingsProgress,
} from '../../../shared/protocol/tableSettings';
import { sendAwsRequestsTo } from '../../connections/clients/awsStandIn';
import { StaticCredentials } from '../../connections/ManagedCredentials';
import { DynamoTable } from '../../connections/table/DynamoTable';
import type { AwsProfile } from '../../connections/types';
import { handleTableSettingsRequest, handleUpdateTableSettingsRequest } from './settingsHandlers';

const event = {} as MessageEvent;
const TableName = 'orders';
const tablePath = 'dev#eu-west-1#orders';
const request = { tablePath, requestId: 'r' };
let aws: FakeAws;

beforeEach(async () => {
  aws = await startFakeAws({ settleAfterReads: 2 });
  sendAwsRequestsTo(aws.url);
});

afterEach(async () => {
  sendAwsRequestsTo();
  await aws.close();
});

function tableOf(settings: Partial<AwsProfile> = {}): DynamoTable {
  const credentials = new StaticCredentials({ accessKeyId: 'AKIADEV', secretAccessKey: 'secret' });
  const profile: AwsProfile = { name: 'dev', regions: [], credentials, ...settings };
  return new DynamoTable(TableName, 'eu-west-1', () => profile);
}

async function createOrders(sdk: DynamoDB, tags: number = 0): Promise<string> {
  const { TableDescription } = await sdk.createTable({
    TableName,
    AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
    KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
    ProvisionedThroughput: { ReadCapacityUnits: 5, WriteCapacityUnits: 5 },
    ...(tags > 0 && { Tags: Array.from({ length: tags }, (_, index) => ({ Key: `tag-${index}`, Value: `${index}` })) }),
  });
  return TableDescription?.TableArn ?? '';
}

const storeOf = (table?: DynamoTable) => ({ getTableByPath: () => table, reportTableMissing: () => {} });

async function readSettings(table?: DynamoTable) {
  const results: Events['TABLE_SETTINGS_RESULT'][] = [];
  const send = (_channel: string, payload?: unknown) => void results.push(payload as (typeof results)[0]);
  await handleTableSettingsRequest(send, storeOf(table))(event, request);
  expect(results).toHaveLength(1);
  return results[0]!;
}

async function readSnapshot(table: DynamoTable): Promise<TableSettingsSnapshot> {
  const result = await readSettings(table);
  if (result.error) throw new Error(result.error.message);
  return result.settings;
}

const NOTHING_CONFIRMED = {
  confirmedTableClassChange: false,
  confirmedPaidPrewarming: false,
  confirmedBillingModeChange: false,
  confirmedIndexCreation: false,
  confirmedIndexDeletions: [],
  confirmedReplicaCreation: false,
  confirmedReplicaDeletions: [],
};

/** Saves without real pauses. */
async function save(table: DynamoTable, changes: Partial<TableSettingsDraft>, confirmed: object = {}) {
  const progress: UpdateTableSettingsProgress[] = [];
  const results: Events['UPDATE_TABLE_SETTINGS_RESULT'][] = [];
  const send = (channel: string, payload?: unknown) => {
    const list: unknown[] = channel === 'UPDATE_TABLE_SETTINGS_RESULT' ? results : progress;
    list.push(payload);
  };
  const draft = { table: {}, globalSecondaryIndexes: [], ...changes };
  const handle = handleUpdateTableSettingsRequest(send, storeOf(table), { sleep: async () => {}, now: () => 0 });
  await handle(event, { ...request, draft, ...NOTHING_CONFIRMED, ...confirmed });
  expect(results).toHaveLength(1);
  return { progress, result: results[0]! };
}

const byStatus = {
  indexName: 'by-status',
  partitionKey: { name: 'status', type: 'S' as const },
  projection: { type: 'ALL' as const },
  provisionedThroughput: { readCapacityUnits: 1, writeCapacityUnits: 2 },
};
const policy = '{"Version":"2012-10-17","Statement":[]}';

describe('reading', () => {
  test('shows everything, with all pages of tags', async () => {
    const table = tableOf();
    await createOrders(table.sdk, 23);
    const settings = await readSnapshot(table);
    expect(settings).toMatchObject({
      tableName: 'orders',
      tableStatus: 'ACTIVE',
      billingMode: 'PROVISIONED',
      table: { provisionedThroughput: { readCapacityUnits: 5, writeCapacityUnits: 5 } },
      quota: { read: 40_000, source: 'service-quotas' },
      timeToLive: { available: true, status: 'DISABLED' },
      pointInTimeRecovery: { available: true, status: 'DISABLED' },
      replicas: { available: true, region: 'eu-west-1', replicas: [] },
      resourcePolicy: { available: true },
    });
    expect(settings.tags.tags).toHaveLength(23);
    expect(settings.resourcePolicy).not.toHaveProperty('policy');
    expect(settings.replicas).toHaveProperty('regionChoices', expect.not.arrayContaining(['eu-west-1']));
  });

  test('says what is missing when some reads are refused', async () => {
    const table = tableOf();
    await createOrders(table.sdk, 1);
    const message = 'User: me is not authorized to perform this action';
    for (const operation of ['DescribeTimeToLive', 'GetResourcePolicy', 'GetServiceQuota']) {
      aws.script(operation, { error: { code: 'AccessDeniedException', message } });
    }
    const settings = await readSnapshot(table);
    expect(settings).toMatchObject({
      timeToLive: { available: false, reason: `Time to live could not be read from this endpoint: ${message}` },
      resourcePolicy: { available: false, reason: expect.stringContaining(message) },
      quota: { read: 40_000, source: 'aws-default', warning: expect.stringContaining(message) },
      tags: { available: true, tags: [{ key: 'tag-0', value: '0' }] },
    });
  });

  test('says nothing of what is missing when the line breaks off', async () => {
    const table = tableOf();
    await createOrders(table.sdk, 1);
    aws.script('DescribeTimeToLive', { cut: 'before' });
    await expect(readSnapshot(table)).rejects.toThrow(/broke off/);
  });

  test('a local endpoint offers what it reports', async () => {
    const local = await startTableServer();
    const table = tableOf({ endpointUrl: local.url });
    await createOrders(table.sdk);
    const settings = await readSnapshot(table);
    await local.close();
    expect(settings).toMatchObject({
      quota: { source: 'aws-default', warning: expect.stringContaining('Custom endpoints') },
      features: { tableClass: { available: false }, warmThroughput: { available: false } },
      replicas: { available: false },
      pointInTimeRecovery: { available: false },
      resourcePolicy: { available: false },
      timeToLive: { available: true },
    });
  });

  test('leaves out a time that no calendar has', async () => {
    const TableClassSummary = { TableClass: 'STANDARD', LastUpdateDateTime: 1e20 };
    aws.script('DescribeTable', { reply: { Table: { TableName, TableStatus: 'ACTIVE', TableClassSummary } } });
    expect(await readSnapshot(tableOf())).not.toHaveProperty('lastTableClassUpdate');
  });

  test('a table that is not loaded, or gone, is an error', async () => {
    expect(await readSettings()).toEqual({
      ...request,
      error: expect.objectContaining({ kind: 'not-found', message: `Table ${tablePath} is no longer available.` }),
    });
    expect(await readSettings(tableOf())).toMatchObject({
      error: { code: 'ResourceNotFoundException', kind: 'not-found' },
    });
  });
});

describe('saving', () => {
  test('applies one update after another, each when the table has settled', async () => {
    const table = tableOf();
    const ResourceArn = await createOrders(table.sdk, 12);
    const { result, progress } = await save(
      table,
      {
        table: { readCapacityUnits: 9 },
        timeToLive: { enabled: true, attributeName: ' expires ' },
        pointInTimeRecovery: { enabled: true },
        deletionProtectionEnabled: true,
        streams: { enabled: true, viewType: 'NEW_AND_OLD_IMAGES' },
        tags: { set: [{ key: 'team', value: 'shop' }], remove: ['tag-11'] },
        resourcePolicy: { policy },
        globalSecondaryIndexUpdates: { create: [byStatus], delete: [] },
        replicaUpdates: { create: [{ region: 'eu-west-2' }], delete: [] },
      },
      { confirmedIndexCreation: true, confirmedReplicaCreation: true },
    );
    expect(result.error).toBeUndefined();
    expect(result).toMatchObject({
      noOp: false,
      appliedUpdates: [
        'table orders provisioned capacity',
        'table orders deletion protection on',
        'table orders stream on (NEW_AND_OLD_IMAGES)',
        'table orders TTL on (expires)',
        'table orders point-in-time recovery on',
        'table orders remove 1 tag (tag-11)',
        'table orders set 1 tag (team)',
        'table orders resource policy',
        'create GSI by-status',
        'create replica eu-west-2',
      ],
      settings: {
        table: { provisionedThroughput: { readCapacityUnits: 9, writeCapacityUnits: 5 } },
        timeToLive: { status: 'ENABLED', attributeName: 'expires' },
        pointInTimeRecovery: { status: 'ENABLED' },
        resourcePolicy: { policy },
        indexes: { global: [{ indexName: 'by-status', status: 'ACTIVE' }] },
        replicas: { replicas: [{ regionName: 'eu-west-2', status: 'ACTIVE' }] },
      },
    });
    expect(await table.sdk.listTagsOfResource({ ResourceArn })).toMatchObject({ NextToken: '10' });
    const details = progress.filter(({ label }) => label === 'create GSI by-status');
    expect(details.map(({ attempt, detail }) => [attempt, detail])).toEqual([
      [0, undefined],
      [1, 'Backfilling… 0 s'],
      [2, 'Backfilling… 0 s'],
      [3, 'Active after 0 s'],
    ]);
    expect(details[0]).toMatchObject({ ...request, pendingUpdates: ['create replica eu-west-2'] });
  });

  test('a refused step ends the save and says which steps were done', async () => {
    const table = tableOf();
    await createOrders(table.sdk);
    const message = 'Time to live has been modified multiple times within a fixed interval';
    aws.script('UpdateTimeToLive', { error: { code: 'ValidationException', message } });
    const { result } = await save(table, {
      table: { readCapacityUnits: 9 },
      timeToLive: { enabled: true, attributeName: 'expires' },
      tags: { set: [{ key: 'team', value: 'shop' }], remove: [] },
    });
    expect(result).toEqual({
      ...request,
      error: expect.objectContaining({
        kind: 'validation',
        message,
        appliedUpdates: ['table orders provisioned capacity'],
        failedUpdate: 'table orders TTL on (expires)',
        skippedUpdates: ['table orders set 1 tag (team)'],
      }),
    });
  });

  test('a status read that fails for a moment does not end the save', async () => {
    const table = tableOf();
    await createOrders(table.sdk);
    aws.script('DescribeTable', {
      when: () => aws.callsOf('UpdateTable').length > 0,
      times: 12,
      error: { code: 'InternalServerError', message: 'Try again', statusCode: 500 },
    });
    const globalSecondaryIndexUpdates = { create: [byStatus], delete: [] };
    const { result } = await save(table, { globalSecondaryIndexUpdates }, { confirmedIndexCreation: true });
    expect(result).toMatchObject({ appliedUpdates: ['create GSI by-status'] });
  });

  test('a change that never shows is given up', async () => {
    const table = tableOf();
    await createOrders(table.sdk);
    aws.script('UpdateContinuousBackups', { reply: {} });
    const { result } = await save(table, { pointInTimeRecovery: { enabled: true } });
    expect(result.error).toMatchObject({
      kind: 'timeout',
      message: 'Timed out waiting for DynamoDB to finish updating after 60 status checks.',
      failedUpdate: 'table orders point-in-time recovery on',
    });
  });

  test('a replica that cannot be created ends the save', async () => {
    const table = tableOf();
    await createOrders(table.sdk);
    const streams = { enabled: true, viewType: 'NEW_AND_OLD_IMAGES' as const };
    await save(table, { streams });
    const failed = { RegionName: 'eu-west-2', ReplicaStatus: 'CREATION_FAILED', ReplicaStatusDescription: 'No room' };
    aws.script('DescribeTable', {
      when: () => aws.callsOf('UpdateTable').length > 1,
      reply: { Table: { TableName, TableStatus: 'ACTIVE', Replicas: [failed] } },
    });
    const replicaUpdates = { create: [{ region: 'eu-west-2' }], delete: [] };
    const { result } = await save(table, { replicaUpdates }, { confirmedReplicaCreation: true });
    expect(result.error).toMatchObject({
      kind: 'aws',
      message: 'DynamoDB could not create the replica in eu-west-2: No room',
      failedUpdate: 'create replica eu-west-2',
    });
  });

  test('an index that somebody else creates or deletes meanwhile matters only where its settings are asked for', async () => {
    const table = tableOf();
    await createOrders(table.sdk);
    const created = { globalSecondaryIndexUpdates: { create: [byStatus], delete: [] } };
    await save(table, created, { confirmedIndexCreation: true });
    const kept = { keptMaximums: ['maxReadRequestUnits', 'maxWriteRequestUnits'] } as const;
    const vanished = { indexName: 'by-date', ...kept };
    const tags = { set: [{ key: 'team', value: 'shop' }], remove: [] };
    expect((await save(table, { tags, globalSecondaryIndexes: [vanished] })).result).toMatchObject({
      appliedUpdates: ['table orders set 1 tag (team)'],
      settings: { indexes: { global: [{ indexName: 'by-status' }] } },
    });
    const { result } = await save(table, { globalSecondaryIndexes: [{ ...vanished, readCapacityUnits: 5 }] });
    expect(result.error?.message).toMatch(
      /^Global secondary index by-date does not exist .*fetch the settings again\.$/,
    );
  });

  test('a policy that somebody else attached meanwhile is not overwritten', async () => {
    const table = tableOf();
    const ResourceArn = await createOrders(table.sdk);
    await table.sdk.putResourcePolicy({ ResourceArn, Policy: '{"Statement":[{"Sid":"theirs"}]}' });
    const { result } = await save(table, { resourcePolicy: { policy } });
    expect(result.error?.message).toMatch('changed by someone else');
    expect(aws.callsOf('PutResourcePolicy')).toHaveLength(1);
    const settings = await readSnapshot(table);
    const revisionId = settings.resourcePolicy.available ? settings.resourcePolicy.revisionId : undefined;
    expect(await save(table, { resourcePolicy: { policy, revisionId } })).toMatchObject({ result: { noOp: false } });
  });

  test('what somebody else changed since it was seen is not overwritten', async () => {
    const table = tableOf();
    const ResourceArn = await createOrders(table.sdk, 2);
    const build = (partitionKey: typeof byStatus.partitionKey) => {
      const globalSecondaryIndexUpdates = { create: [{ ...byStatus, partitionKey }], delete: [] };
      return save(table, { globalSecondaryIndexUpdates }, { confirmedIndexCreation: true });
    };
    await build(byStatus.partitionKey);
    const seen = await readSnapshot(table);
    const deletion = { globalSecondaryIndexUpdates: { create: [], delete: ['by-status'] } };
    const confirmed = { confirmedIndexDeletions: ['by-status'] };
    await save(table, deletion, confirmed);
    await build({ name: 'place', type: 'S' });
    await table.sdk.tagResource({ ResourceArn, Tags: [{ Key: 'tag-0', Value: 'carla' }] });
    await save(table, { table: { writeCapacityUnits: 400 }, streams: { enabled: true, viewType: 'KEYS_ONLY' } });
    const before = aws.calls.length;
    const kept = { keptMaximums: ['maxReadRequestUnits', 'maxWriteRequestUnits'] } as const;
    for (const [draft, change] of [
      [{ table: { ...kept, writeCapacityUnits: 7 } }, 'table orders write capacity units changed from 5 to 400'],
      [{ tags: { set: [{ key: 'tag-0', value: 'bob' }], remove: [] } }, 'tag "tag-0" changed from 0 to carla'],
      [{ tags: { set: [], remove: ['tag-0'] } }, 'tag "tag-0" changed from 0 to carla'],
      [{ streams: { enabled: true, viewType: 'NEW_IMAGE' } }, 'the stream changed from off to KEYS_ONLY'],
      [deletion, 'GSI by-status changed from key status (ALL) to key place (ALL)'],
    ] as const) {
      const { result } = await save(table, { table: kept, ...draft } as Partial<TableSettingsDraft>, {
        seen,
        ...confirmed,
      });
      expect(result.error?.message).toBe(
        `Nothing was saved, since ${change} meanwhile. Fetch the settings again before you change it.`,
      );
    }
    expect(aws.calls.slice(before).filter(({ operation }) => /^(?:Update|Tag|Untag)/.test(operation))).toEqual([]);
    const others = { table: { ...kept, readCapacityUnits: 9, writeCapacityUnits: 400 } };
    expect((await save(table, others, { seen })).result).toMatchObject({ noOp: false });
  });

  test.each([
    {
      change: 'nothing changes',
      draft: { tags: { set: [{ key: 'tag-0', value: '0' }], remove: [] } },
      result: { noOp: true, appliedUpdates: [] },
    },
    {
      change: 'something is not confirmed',
      draft: { billingMode: 'PAY_PER_REQUEST' as const },
      result: { error: { kind: 'validation', message: expect.stringMatching(/^Confirm the capacity mode change/) } },
    },
  ])('sends nothing to AWS when $change', async ({ draft, result }) => {
    const table = tableOf();
    await createOrders(table.sdk, 1);
    const before = aws.calls.length;
    expect((await save(table, draft)).result).toMatchObject(result);
    const sent = aws.calls.slice(before).map(({ operation }) => operation);
    expect(sent.filter(operation => !/^(?:Describe|Get|List)/.test(operation))).toEqual([]);
    expect(sent.filter(operation => operation === 'DescribeTable')).toHaveLength(1);
  });
});
