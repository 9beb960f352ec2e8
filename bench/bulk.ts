// Updates 50,000 items of about 1 KB through the bulk update, against a bare loop of the SDK's Scan and UpdateItem.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ScanOutput, UpdateItemInput } from '@aws-sdk/client-dynamodb';
import { handleBulkUpdateRequest } from '../src/backend/tables/bulk/handleBulkUpdateRequest';
import { WriteJournal } from '../src/backend/tables/items/WriteJournal';
import type { MessageEvent, SendFunction } from '../src/shared/protocol/messaging';
import type { BulkUpdateProgress, BulkUpdateResult } from '../src/shared/protocol/tableTools';
import { itemToAttributeValues } from '../src/shared/values';
import { type BenchStore, openBenchTable, plainClient, TableName, tablePath } from './benchTable';
import { customer } from './customer';
import { compare, conclude } from './harness';
import { customerKeys, scanOfCustomers, serve, startServer } from './server';

const ITEMS = 50_000;
const CONCURRENCY = 8;
/**
 * The value of :status is missing here because the two sides write it differently: the SDK's
 * client takes { S: 'seen' }, the bulk update the plain 'seen'.
 */
const UPDATE = { UpdateExpression: 'SET #status = :status', ExpressionAttributeNames: { '#status': 'status' } };

// The child process plays the table, and its parent runs both kinds of update against it.
if (process.send) serveUpdates();
else await measure();

function serveUpdates(): void {
  const answerScan = scanOfCustomers(ITEMS);
  // Encoded once and sent for every update, whichever key it names, so that the server costs both
  // sides as little as possible. The plain loop counts an update only if Attributes are in the
  // answer.
  const updated = Buffer.from(JSON.stringify({ Attributes: itemToAttributeValues(customer(0)) }));
  const description = Buffer.from(JSON.stringify({ Table: { TableName, ...customerKeys } }));
  serve((operation, body) => {
    if (operation === 'UpdateItem') return updated;
    if (operation === 'Scan') return answerScan(body);
    return operation === 'DescribeTable' ? description : '{}';
  });
}

/** What anybody would write first: all keys, then as many loops as there may be updates at a time. */
async function updatePlainly(endpoint: string): Promise<void> {
  const dynamo = plainClient(endpoint);
  const keys: UpdateItemInput['Key'][] = [];
  let start: ScanOutput['LastEvaluatedKey'];
  do {
    const { Items = [], LastEvaluatedKey } = await dynamo.scan({ TableName, ExclusiveStartKey: start });
    // Only the keys are kept, so the rest of each page can be freed before the updates begin.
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
  // Shared by all eight loops. No await stands between the check of next and its increment, so
  // each key is taken once: the loops start with keys 0 to 7, and the first to get its answer
  // takes key 8.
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
  // A run that skipped items would be quicker and spoil the ratio, so it fails instead.
  if (updated !== ITEMS) throw new Error(`The plain loop updated ${updated} items.`);
  dynamo.destroy();
}

async function updateAll(store: BenchStore, directory: string): Promise<void> {
  let images = 0;
  // The channel is not looked at: every message is read as progress that carries a list of
  // changes, and their number is added up.
  const send = ((_channel: string, { changes }: BulkUpdateProgress) => {
    images += changes.length;
  }) as SendFunction;
  const journal = new WriteJournal(() => join(directory, 'recent-writes.jsonl'));
  const result = (await handleBulkUpdateRequest(send, store, { journal })({} as MessageEvent, {
    action: 'update',
    requestId: 'bench',
    tablePath,
    source: { operationType: 'SCAN', params: { TableName } },
    ...UPDATE,
    ExpressionAttributeValues: { ':status': 'seen' },
    concurrency: CONCURRENCY,
  })) as BulkUpdateResult;
  // Two separate counts must both reach 50,000: the updates that the result reports, and the
  // changes that arrived through send while it ran.
  if (result.updated !== ITEMS || images !== ITEMS) throw new Error(JSON.stringify(result));
}

async function measure(): Promise<void> {
  const server = await startServer();
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-bulk-'));
  try {
    const { store } = openBenchTable(server.endpoint);
    // All runs share one store and one directory, but each makes its own journal on the same path.
    const ours = () => updateAll(store, directory);
    const ratio = await compare({ ours, reference: () => updatePlainly(server.endpoint), pairs: 3 });
    conclude({ name: 'bulk', ratio, limit: 1.3 });
  } finally {
    server.stop();
    await rm(directory, { recursive: true });
  }
}
