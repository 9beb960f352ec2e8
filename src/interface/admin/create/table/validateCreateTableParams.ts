/*
 * Checks CreateTable parameters for gaps and gives the first one as a sentence for the user, or
 * undefined. The table's name, keys and capacity come first, then each index in turn.
 * useSubmission throws the sentence as an error before anything is sent.
 */
import type { CreateTableParams } from '../../../../shared/protocol/tables';
import { isPositiveInteger } from '../../../../shared/tableSettings/limits';

const MIN_NAME_LENGTH = 3;

/** The first thing that is missing, if any. Everything else DynamoDB checks, and says better. */
export function validateCreateTableParams(params: CreateTableParams): string | undefined {
  const { TableName, BillingMode, ProvisionedThroughput } = params;
  const [partitionKey, sortKey] = params.KeySchema;
  // Blanks at the ends do not count: "ab " has length 2 and is refused.
  if (TableName.trim().length < MIN_NAME_LENGTH) return 'Enter a table name of at least 3 characters.';
  if (!partitionKey?.AttributeName) return 'Enter the partition key attribute name.';
  // A Simple table has no second entry at all, so only a nameless one is an error.
  if (sortKey && !sortKey.AttributeName) return 'Enter the sort key attribute name or switch to a Simple key.';
  const { ReadCapacityUnits, WriteCapacityUnits } = ProvisionedThroughput ?? {};
  // Without provisioned billing the units may be undefined; the result is then not used.
  const hasCapacity = isPositiveInteger(ReadCapacityUnits) && isPositiveInteger(WriteCapacityUnits);
  if (BillingMode === 'PROVISIONED' && !hasCapacity) {
    return 'Provisioned tables need positive read and write capacity units.';
  }
  for (const { IndexName, KeySchema, Projection } of params.GlobalSecondaryIndexes ?? []) {
    // Comes first because the messages below quote the name.
    if (!IndexName) return 'Every global secondary index needs a name.';
    if (!KeySchema[0]?.AttributeName) return `Index ${IndexName} needs a partition key.`;
    if (Projection?.ProjectionType === 'INCLUDE' && !Projection.NonKeyAttributes?.length) {
      return `Index ${IndexName} uses an INCLUDE projection; list at least one projected attribute.`;
    }
  }
  return undefined;
}
