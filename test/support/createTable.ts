import type { CreateTableCommandInput, DynamoDB } from '@aws-sdk/client-dynamodb';

/** Creates a table whose key attributes have these types; the second one is the sort key. */
export async function createTable(
  dynamo: Pick<DynamoDB, 'createTable'>,
  TableName: string,
  key: Readonly<Record<string, 'S' | 'N'>> = { id: 'S' },
  settings: Partial<CreateTableCommandInput> = {},
) {
  const names = Object.keys(key);
  const { TableDescription } = await dynamo.createTable({
    TableName,
    AttributeDefinitions: names.map(AttributeName => ({ AttributeName, AttributeType: key[AttributeName] })),
    KeySchema: names.map((AttributeName, index) => ({ AttributeName, KeyType: index === 0 ? 'HASH' : 'RANGE' })),
    BillingMode: 'PAY_PER_REQUEST',
    ...settings,
  });
  return TableDescription;
}
