import type { CreateTableCommandInput, KeySchemaElement } from '@aws-sdk/client-dynamodb';

export type SampleItem = Record<string, unknown>;

export interface SampleTable {
  definition: CreateTableCommandInput;
  /** As the document client takes them: a `Set`, bytes and `NumberValue` become the types of DynamoDB. */
  items: SampleItem[];
  timeToLiveAttribute?: string;
}

/** Names of the partition key and the sort key with their types, such as { customerId: 'S', createdAt: 'S' }. */
type Keys = Readonly<Record<string, 'S' | 'N'>>;

export function defineTable(name: string, keys: Keys, indexes: Readonly<Record<string, Keys>> = {}) {
  const attributes = Object.assign({}, keys, ...Object.values(indexes)) as Keys;
  const globalIndexes = Object.entries(indexes).map(([IndexName, indexKeys]) => ({
    IndexName,
    KeySchema: keySchema(indexKeys),
    Projection: { ProjectionType: 'ALL' as const },
  }));
  return {
    TableName: name,
    BillingMode: 'PAY_PER_REQUEST',
    KeySchema: keySchema(keys),
    AttributeDefinitions: Object.entries(attributes).map(([AttributeName, AttributeType]) => ({
      AttributeName,
      AttributeType,
    })),
    ...(globalIndexes.length > 0 && { GlobalSecondaryIndexes: globalIndexes }),
  } satisfies CreateTableCommandInput;
}

function keySchema(keys: Keys): KeySchemaElement[] {
  return Object.keys(keys).map((AttributeName, position) => ({
    AttributeName,
    KeyType: position === 0 ? 'HASH' : 'RANGE',
  }));
}
