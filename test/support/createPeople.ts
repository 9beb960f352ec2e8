import type { DynamoDB } from '@aws-sdk/client-dynamodb';
import { createTable } from './createTable';

/** The table "people" with thirty items: few enough to see them all, and enough for work that takes a while. */
export async function createPeople(dynamo: DynamoDB): Promise<void> {
  const TableName = 'people';
  await createTable(dynamo, TableName);
  for (let id = 0; id < 30; id++) await dynamo.putItem({ TableName, Item: { id: { S: `${id}` } } });
}
