/*
 * Checks that a database's answer carries the key and index names a table needs, then hands back
 * the same object, typed but neither copied nor converted. If one is missing, it throws an
 * `ExplainedError` that names the table.
 */
import type { TableDescription } from '../../../shared/protocol/tables';
import { ExplainedError } from '../errors/ExplainedError';
import { membersOf, textOf } from '../foreignData';

/** Takes a database's word for what a table is, once it says all that the program relies on. */
export function readTableDescription(answer: unknown, tableName: string): TableDescription {
  const table = membersOf(answer);
  // An absent kind of index adds nothing, so a table without indexes gives an empty list and
  // passes `every` below.
  const indexes = [table.GlobalSecondaryIndexes, table.LocalSecondaryIndexes].flatMap(list => list ?? []);
  const isComplete =
    isListOfAttributes(table.KeySchema) &&
    table.KeySchema.length > 0 &&
    isListOfAttributes(table.AttributeDefinitions) &&
    indexes.every(index => textOf(membersOf(index).IndexName) && isListOfAttributes(membersOf(index).KeySchema));
  if (isComplete) return answer as TableDescription;
  throw new ExplainedError(`The database did not describe table ${tableName} as DynamoDB does: its keys are missing.`);
}

function isListOfAttributes(value: unknown): value is unknown[] {
  return Array.isArray(value) && value.every(attribute => textOf(membersOf(attribute).AttributeName));
}
