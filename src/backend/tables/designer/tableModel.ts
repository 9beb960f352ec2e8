/*
 * Builds the designer's model of one table from its description and some of its items, without
 * calling the service. `toModelFile` first maps attribute names to their declared types. `readKey`
 * looks up that map for the table and for its global indexes, and `nonKeyAttributes` extends a
 * copy of it with what the items hold. The keys then appear twice in the model, as definitions
 * with types and as plain names in its schema.
 */
import { userInfo } from 'node:os';
import type { KeySchemaElement, Projection, TableDescription } from '@aws-sdk/client-dynamodb';
import { logger } from '../../logging/logger';

/** An item as the service writes it in JSON, with binary values as base64 text. */
export type JsonItem = Readonly<Record<string, Readonly<Record<string, unknown>>>>;

interface AttributeDefinition {
  AttributeName: string;
  AttributeType: string;
}

interface Key {
  PartitionKey: AttributeDefinition;
  SortKey?: AttributeDefinition;
}

interface Index {
  IndexName: string;
  Projection: Projection;
  KeyAttributes: Key;
}

/** What a table looks like, as a model file of the single-table designer. */
export function toModelFile(tableName: string, description: TableDescription, items: readonly JsonItem[], now: Date) {
  const types = new Map(
    (description.AttributeDefinitions ?? []).map(({ AttributeName, AttributeType }) => [AttributeName, AttributeType]),
  );
  const keyOf = (schema: KeySchemaElement[] | undefined) => readKey(schema, types);
  const key = keyOf(description.KeySchema);
  // A table without a partition key has no model at all, whereas an index without one is merely
  // skipped below.
  if (!key) throw new Error(`The database did not say what the key of table ${tableName} is.`);
  const indexes = (description.GlobalSecondaryIndexes ?? []).flatMap(
    ({ IndexName, Projection, KeySchema }): Index[] => {
      const KeyAttributes = keyOf(KeySchema);
      if (IndexName && Projection && KeyAttributes) return [{ IndexName, Projection, KeyAttributes }];
      logger.warn('Skipping incomplete GSI in imported table model', tableName, IndexName);
      return [];
    },
  );
  return {
    ModelName: tableName,
    ModelMetadata: metadataOf(tableName, now),
    DataModel: [
      {
        TableName: tableName,
        KeyAttributes: key,
        NonKeyAttributes: nonKeyAttributes(key, types, items),
        GlobalSecondaryIndexes: indexes,
        TableData: items.map(withoutNulls),
        ModelSchema: { queries: {}, indexes: schemaIndexes(key, indexes), models: {} },
      },
    ],
  };
}

function metadataOf(tableName: string, now: Date) {
  const date = now.toString();
  return {
    Author: userName(),
    DateCreated: date,
    DateLastModified: date,
    Description: `A Single-table model generated from table ${tableName}`,
    AWSService: 'Amazon DynamoDB',
    Version: '2.0',
  };
}

/** Some systems know no name for the user. */
function userName(): string {
  try {
    return userInfo().username;
  } catch {
    return '';
  }
}

type AttributeTypes = ReadonlyMap<string | undefined, string | undefined>;

/**
 * Gives nothing without a partition key, even when there is a sort key. An attribute whose type
 * was not declared counts as text, `S`.
 */
function readKey(schema: KeySchemaElement[] = [], types: AttributeTypes): Key | undefined {
  const definitionOf = (keyType: string): AttributeDefinition | undefined => {
    const name = schema.find(({ KeyType }) => KeyType === keyType)?.AttributeName;
    return name ? { AttributeName: name, AttributeType: types.get(name) ?? 'S' } : undefined;
  };
  const [PartitionKey, SortKey] = [definitionOf('HASH'), definitionOf('RANGE')];
  // The inner spread leaves `SortKey` out altogether when there is none, so the model has no empty
  // entry for it.
  return PartitionKey && { PartitionKey, ...(SortKey && { SortKey }) };
}

/** Keys of indexes first, then what the items hold, with the type of its first appearance. */
function nonKeyAttributes(key: Key, defined: AttributeTypes, items: readonly JsonItem[]): AttributeDefinition[] {
  // A copy, because the deletions below must not reach the caller's map. With the key `id`,
  // declared types for `id` and `day`, and an item with `id` and `size: { N: '5' }`, the result is
  // `day` as S, then `size` as N.
  const types = new Map(defined);
  for (const item of items) {
    for (const [name, value] of Object.entries(item)) if (!types.has(name)) types.set(name, typeOf(value));
  }
  types.delete(key.PartitionKey.AttributeName);
  types.delete(key.SortKey?.AttributeName);
  return [...types].map(([AttributeName = '', AttributeType = 'S']) => ({ AttributeName, AttributeType }));
}

/**
 * An attribute value carries its type as its property name: `{ N: '5' }` gives `N`.
 */
function typeOf(value: object): string | undefined {
  return Object.keys(value)[0];
}

/**
 * Drops null attributes at the top level of an item; nulls inside its lists and maps stay.
 */
function withoutNulls(item: JsonItem): JsonItem {
  return Object.fromEntries(Object.entries(item).filter(([, value]) => typeOf(value) !== 'NULL'));
}

function schemaIndexes(key: Key, indexes: readonly Index[]): object {
  // An index may be called "primary" too, but here that is the key of the table.
  const secondary = indexes.filter(({ IndexName }) => IndexName !== 'primary');
  // Spread in after `primary`, an index of that name would replace the key of the table. It is
  // left out here but stays in `GlobalSecondaryIndexes`.
  return {
    primary: schemaKey(key),
    ...Object.fromEntries(
      secondary.map(({ IndexName, KeyAttributes, Projection }) => [
        IndexName,
        { ...schemaKey(KeyAttributes), projection: Projection.ProjectionType },
      ]),
    ),
  };
}

function schemaKey({ PartitionKey, SortKey }: Key) {
  return { hash: PartitionKey.AttributeName, ...(SortKey && { sort: SortKey.AttributeName }) };
}
