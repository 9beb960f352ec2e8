// Updates 50,000 items of about 1 KB through the bulk update, against a bare loop of the SDK's Scan and UpdateItem.
import { fork } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DynamoDB, type ScanOutput, type UpdateItemInput } from '@aws-sdk/client-dynamodb';
import { StaticCredentials } from '../src/backend/connections/ManagedCredentials';
import { DynamoTable } from '../src/backend/connections/table/DynamoTable';
import { handleBulkUpdateRequest } from '../src/backend/tables/bulk/handleBulkUpdateRequest';
import { WriteJournal } from '../src/backend/tables/items/WriteJournal';
import type { MessageEvent, SendFunction } from '../src/shared/protocol/messaging';
import type { BulkUpdateProgress, BulkUpdateResult } from '../src/shared/protocol/tableTools';
import { itemToAttributeValues } from '../src/shared/values';
import { customer } from './customer';
import { compare, conclude } from './harness';

const ITEMS = 50_000;
const ITEMS_PER_PAGE = 1_000;
const PAGES = ITEMS / ITEMS_PER_PAGE;
const CONCURRENCY = 8;
const TableName = 'Customers';
const KEYS = { accessKeyId: 'AKIABENCH', secretAccessKey: 'secret' };
const UPDATE = { UpdateExpression: 'SET #status = :status', ExpressionAttributeNames: { '#status': 'status' } };

if (process.send) serve();
else await measure();

/** In a process of its own, with every answer ready to be sent, or the server's work would count as ours. */
function serve(): void {
  const pages = Array.from({ length: PAGES }, (_, page) => {
    const Items = Array.from({ length: ITEMS_PER_PAGE }, (_, index) =>
      itemToAttributeValues(customer(page * ITEMS_PER_PAGE + index)),
    );
    const next = page + 1 < PAGES && { LastEvaluatedKey: { pk: { S: String(page + 1) } } };
    return Buffer.from(JSON.stringify({ Items, Count: Items.length, ScannedCount: Items.length, ...next }));
  });
  const updated = Buffer.from(JSON.stringify({ Attributes: itemToAttributeValues(customer(0)) }));
  const KeySchema = [
    { AttributeName: 'pk', KeyType: 'HASH' },
    { AttributeName: 'sk', KeyType: 'RANGE' },
  ];
  const AttributeDefinitions = KeySchema.map(({ AttributeName }) => ({ AttributeName, AttributeType: 'S' }));
  const description = Buffer.from(JSON.stringify({ Table: { TableName, KeySchema, AttributeDefinitions } }));
  const server = createServer(async (request, response) => {
    const body = Buffer.concat(await request.toArray()).toString();
    const operation = String(request.headers['x-amz-target']).split('.')[1];
    response.setHeader('content-type', 'application/x-amz-json-1.0');
    if (operation === 'UpdateItem') response.end(updated);
    else if (operation === 'Scan') response.end(pages[Number(JSON.parse(body).ExclusiveStartKey?.pk.S ?? 0)]);
    else response.end(operation === 'DescribeTable' ? description : '{}');
  });
  server.listen(0, '127.0.0.1', () => {
    process.send?.(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  });
}

/** What anybody would write first: all keys, then as many loops as there may be updates at a time. */
async function updatePlainly(endpoint: string): Promise<void> {
  const dynamo = new DynamoDB({ endpoint, region: 'eu-west-1', credentials: KEYS });
  const keys: UpdateItemInput['Key'][] = [];
  let start: ScanOutput['LastEvaluatedKey'];
  do {
    const { Items = [], LastEvaluatedKey } = await dynamo.scan({ TableName, ExclusiveStartKey: start });
    for (const { pk, sk } of Items) keys.push({ pk: pk!, sk: sk! });
    start = LastEvaluatedKey;
  } while (start);
  const request = {
    TableName,
    ...UPDATE,
    ExpressionAttributeValues: { ':status': { S: 'seen' } },
    // Without it, an item that was deleted meanwhile would come back.
    ConditionExpression: 'attribute_exists(pk)',
    ReturnValues: 'ALL_OLD',
  } as const;
  let next = 0;
  let updated = 0;
  const updateInTurn = async () => {
    while (next < keys.length) {
      const Key = keys[next++];
      const { Attributes } = await dynamo.updateItem({ ...request, Key });
      if (Attributes) updated += 1;
    }
  };
  await Promise.all(Array.from({ length: CONCURRENCY }, updateInTurn));
  if (updated !== ITEMS) throw new Error(`The plain loop updated ${updated} items.`);
  dynamo.destroy();
}

async function updateAll(table: DynamoTable, directory: string): Promise<void> {
  const store = { getTableByPath: () => table, reportTableMissing: () => {} };
  let images = 0;
  const send = ((_channel: string, { changes }: BulkUpdateProgress) => {
    images += changes.length;
  }) as SendFunction;
  const journal = new WriteJournal(() => join(directory, 'recent-writes.jsonl'));
  const result = (await handleBulkUpdateRequest(send, store, { journal })({} as MessageEvent, {
    action: 'update',
    requestId: 'bench',
    tablePath: `bench#eu-west-1#${TableName}`,
    source: { operationType: 'SCAN', params: { TableName } },
    ...UPDATE,
    ExpressionAttributeValues: { ':status': 'seen' },
    concurrency: CONCURRENCY,
  })) as BulkUpdateResult;
  if (result.updated !== ITEMS || images !== ITEMS) throw new Error(JSON.stringify(result));
}

async function measure(): Promise<void> {
  const server = fork(process.argv[1]!, { execArgv: [] });
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-bulk-'));
  try {
    const endpoint = await new Promise<string>(resolve => server.once('message', url => resolve(String(url))));
    const profile = { name: 'bench', credentials: new StaticCredentials(KEYS), endpointUrl: endpoint, regions: [] };
    const table = new DynamoTable(TableName, 'eu-west-1', () => profile);
    const ours = () => updateAll(table, directory);
    const ratio = await compare({ ours, reference: () => updatePlainly(endpoint), pairs: 3 });
    conclude({ name: 'bulk', ratio, limit: 1.3 });
  } finally {
    server.kill();
    await rm(directory, { recursive: true });
  }
}
