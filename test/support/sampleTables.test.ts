/*
 * Seeds a fresh table server with all sample tables and compares each table's item count with its
 * source list.
 */
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { expect, test } from 'vitest';
import { SAMPLE_TABLES, seedSampleTables } from './sampleTables';
import { startTableServer } from './tableServer';

test('every sample item arrives, and no two have the same key', { timeout: 20_000 }, async () => {
  const server = await startTableServer();
  const access = { region: 'us-east-1', credentials: { accessKeyId: 'test', secretAccessKey: 'test' } };
  await seedSampleTables(server.url, access);
  const dynamo = new DynamoDB({ endpoint: server.url, ...access });
  for (const { definition, items } of SAMPLE_TABLES) {
    const { Table } = await dynamo.describeTable(definition);
    // A put replaces an item with the same key, so two samples sharing one would leave the count
    // below `items.length`.
    expect(Table).toMatchObject({ TableName: definition.TableName, ItemCount: items.length });
  }
  await server.close();
});
