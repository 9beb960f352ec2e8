/*
 * Turns the state of the new-table form into the parameters of a CreateTable call. Table keys and
 * index keys are first reduced to those in use, and the same reduced lists feed both the key
 * schemas and the attribute definitions, so the two agree. Indexes, capacity and tags appear only
 * when they apply.
 */
import type { AttributeDefinition, CreateTableParams, KeySchemaElement } from '../../../../shared/protocol/tables';
import type { KeyAttribute, NewIndex, NewTable } from './NewTable';

type IndexParams = NonNullable<CreateTableParams['GlobalSecondaryIndexes']>[number];

/** What CreateTable is sent for the table. The user reads it in this order. */
export function buildCreateTableParams(table: NewTable): CreateTableParams {
  const { keySchema, gsis, tags } = table;
  const isProvisioned = table.capacityMode === 'Provisioned';
  // The form state holds a pair of keys even for a Simple table; without this cut the second one
  // would reach the key schema and the definitions.
  const tableKeys = table.keyType === 'Simple' ? keySchema.slice(0, 1) : keySchema;
  return {
    TableName: table.tableName,
    KeySchema: tableKeys.map(toKeySchemaElement),
    AttributeDefinitions: defineAttributes([...tableKeys, ...gsis.flatMap(indexKeys)]),
    BillingMode: isProvisioned ? 'PROVISIONED' : 'PAY_PER_REQUEST',
    ...(gsis.length > 0 && { GlobalSecondaryIndexes: gsis.map(index => toIndexParams(index, table)) }),
    ...(isProvisioned && {
      ProvisionedThroughput: {
        ReadCapacityUnits: table.readCapacityUnits,
        WriteCapacityUnits: table.writeCapacityUnits,
      },
    }),
    ...(tags.length > 0 && { Tags: tags.map(({ Key, Value }) => ({ Key, Value })) }),
  };
}

function toIndexParams(index: NewIndex, table: NewTable): IndexParams {
  const { ProjectionType, NonKeyAttributes = [] } = index.Projection;
  // Zero counts as not entered: an index with 0 read units on a table with 5 is sent 5.
  const { ReadCapacityUnits, WriteCapacityUnits } = index.ProvisionedThroughput;
  return {
    IndexName: index.IndexName,
    KeySchema: indexKeys(index).map(toKeySchemaElement),
    Projection: { ProjectionType, ...(ProjectionType === 'INCLUDE' && { NonKeyAttributes }) },
    ...(table.capacityMode === 'Provisioned' && {
      ProvisionedThroughput: {
        ReadCapacityUnits: ReadCapacityUnits || table.readCapacityUnits,
        WriteCapacityUnits: WriteCapacityUnits || table.writeCapacityUnits,
      },
    }),
  };
}

function indexKeys({ KeySchema: [partitionKey, sortKey] }: NewIndex): KeyAttribute[] {
  // An empty sort key name means that the index has none. An empty partition key name is kept, for
  // validateCreateTableParams to report.
  return sortKey.AttributeName ? [partitionKey, sortKey] : [partitionKey];
}

const toKeySchemaElement = ({ AttributeName, KeyType }: KeyAttribute): KeySchemaElement => ({ AttributeName, KeyType });

/** DynamoDB wants each attribute once, and none that is no key. */
function defineAttributes(keys: readonly KeyAttribute[]): AttributeDefinition[] {
  // Of two keys with the same name the last type wins, which does no harm while renameKey and
  // retypeKey keep these types equal.
  const types = new Map(keys.map(({ AttributeName, AttributeType }) => [AttributeName, AttributeType]));
  // Keys without a name share this one map entry, so a single delete removes them all.
  types.delete('');
  return [...types].map(([AttributeName, AttributeType]) => ({ AttributeName, AttributeType }));
}
