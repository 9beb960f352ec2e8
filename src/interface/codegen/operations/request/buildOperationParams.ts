/*
 * Turns the data of a form into a DynamoDB request and a list of what is still missing. The item
 * or key, the conditions and the updates are written in turn; all of them add to one list of
 * problems, and the expressions share one set of placeholders. The request is put together last,
 * when names and values are complete.
 */
import { buildItem } from './buildItem';
import type { CodeRecord } from './CodeValue';
import { ExpressionPlaceholders } from './ExpressionPlaceholders';
import { buildKey } from './keyValues';
import type { OperationFormData, OperationTable, OperationType } from './OperationFormData';
import { writeConditions } from './writeConditions';
import { writeUpdates } from './writeUpdates';

export interface BuiltOperation {
  /** The request, in the order in which it is read. */
  params: CodeRecord;
  /** Whole sentences that say why the request is not complete. */
  problems: readonly string[];
}

/**
 * Used when the form chooses nothing, or something that the operation cannot return.
 */
const DEFAULT_RETURN_VALUES: Record<OperationType, string> = { update: 'ALL_NEW', delete: 'ALL_OLD', put: 'NONE' };

/** The request that the form describes, as far as it does. Never fails. */
export function buildOperationParams(
  form: OperationFormData,
  table: OperationTable,
  operationType: OperationType,
): BuiltOperation {
  const problems: string[] = [];
  // Shared by conditions and updates, so that a placeholder cannot stand for two different names.
  const placeholders = new ExpressionPlaceholders();
  const target =
    operationType === 'put' ? { Item: buildItem(form, table, problems) } : { Key: buildKey(form, table, problems) };
  // Runs before the updates, which decides the numbering: a condition on "a-b" gets #a_b, and an
  // update of "a_b" then gets #a_b_2.
  const condition = writeConditions(form.conditionExpressions ?? [], placeholders, problems);
  const update =
    operationType === 'update' ? writeUpdates(form.updateExpressions ?? [], placeholders, problems) : undefined;
  // The setting for a failed condition is sent only along with conditions. Spreading undefined, 0
  // or an empty text adds no member.
  const params: CodeRecord = {
    TableName: table.TableName,
    ...target,
    ...(form.conditionExpressions?.length && {
      ConditionExpression: condition,
      ReturnValuesOnConditionCheckFailure: form.returnValuesOnConditionCheckFailure ?? 'ALL_OLD',
    }),
    ...(update && { UpdateExpression: update }),
    ...recordUnlessEmpty('ExpressionAttributeNames', placeholders.names),
    ...recordUnlessEmpty('ExpressionAttributeValues', placeholders.values),
    ReturnConsumedCapacity: form.returnConsumedCapacity ?? 'NONE',
    ReturnValues: returnValuesFor(operationType, form.returnValues),
  };
  return { params, problems };
}

/** Only an update can answer with more than the old item. */
export function returnValuesFor(operationType: OperationType, chosen: string | undefined): string {
  const isPossible = operationType === 'update' || chosen === 'ALL_OLD' || chosen === 'NONE';
  // A delete with ALL_NEW gives ALL_OLD; an update without a choice gives ALL_NEW.
  return (isPossible && chosen) || DEFAULT_RETURN_VALUES[operationType];
}

/**
 * DynamoDB rejects empty maps of names or values, so an empty one is left out altogether.
 */
function recordUnlessEmpty(name: string, members: CodeRecord): CodeRecord {
  return Object.keys(members).length > 0 ? { [name]: members } : {};
}
