/*
 * Gathers the sample tables and writes them to a DynamoDB endpoint. seedSampleTables picks the
 * wanted tables and fills them side by side through one client; for each, seedTable creates the
 * table first and then sends its items in batches. A failure in any table rejects the whole call.
 */
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { DynamoDBDocument } from '@aws-sdk/lib-dynamodb';
import pLimit from 'p-limit';
import { customersTable } from './samples/customers';
import { orderEventsTable, ordersTable } from './samples/orders';
import { productsTable } from './samples/products';
import type { SampleItem, SampleTable } from './samples/SampleTable';
import { sessionsTable } from './samples/sessions';

/**
 * DynamoDB takes no more than 25 puts in one batch write.
 */
const ITEMS_PER_BATCH = 25;
/**
 * This holds for each table, as seedTable makes its own limit: five tables may have 40 requests
 * under way.
 */
const BATCHES_AT_ONCE = 8;

/** The tables of a small shop, the same every time. `items` tells tests what to expect. */
export const SAMPLE_TABLES: readonly SampleTable[] = [
  customersTable,
  orderEventsTable,
  ordersTable,
  productsTable,
  sessionsTable,
];

export interface SeedOptions {
  region: string;
  credentials: { accessKeyId: string; secretAccessKey: string; sessionToken?: string };
  /** Names of the tables wanted; all of them unless given. */
  tables?: readonly string[];
}

/** Creates and fills the sample tables, none of which may exist yet. */
export async function seedSampleTables(endpoint: string, { region, credentials, tables }: SeedOptions): Promise<void> {
  const dynamo = new DynamoDB({ endpoint, region, credentials });
  // Without `tables` the optional call gives undefined, and `?? true` keeps every table. An empty
  // list keeps none.
  const wanted = SAMPLE_TABLES.filter(({ definition }) => tables?.includes(definition.TableName ?? '') ?? true);
  try {
    await Promise.all(wanted.map(table => seedTable(dynamo, table)));
  } finally {
    dynamo.destroy();
  }
}

async function seedTable(dynamo: DynamoDB, { definition, items, timeToLiveAttribute }: SampleTable): Promise<void> {
  const { TableName } = definition;
  await dynamo.createTable(definition);
  if (timeToLiveAttribute) {
    const TimeToLiveSpecification = { AttributeName: timeToLiveAttribute, Enabled: true };
    await dynamo.updateTimeToLive({ TableName, TimeToLiveSpecification });
  }
  const documents = DynamoDBDocument.from(dynamo);
  const limit = pLimit(BATCHES_AT_ONCE);
  const write = (batch: SampleItem[]) =>
    documents.batchWrite({ RequestItems: { [TableName ?? '']: batch.map(Item => ({ PutRequest: { Item } })) } });
  await limit.map(inBatches(items), write);
}

function inBatches(items: SampleItem[]): SampleItem[][] {
  const batches: SampleItem[][] = [];
  // The last batch may be shorter: 240 items make ten batches, the last from 225 with 15 items.
  for (let start = 0; start < items.length; start += ITEMS_PER_BATCH) {
    batches.push(items.slice(start, start + ITEMS_PER_BATCH));
  }
  return batches;
}
