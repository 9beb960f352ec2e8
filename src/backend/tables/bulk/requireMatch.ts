import type { ReadParams, TableDescription } from '../../../shared/protocol/tables';
import type { BulkUpdateStart } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { inParentheses } from './inParentheses';

/**
 * Adds to the condition that the source would still find the item, which may have changed since it was read. Gives the
 * request itself when there is nothing to add.
 */
export function requireMatch(request: BulkUpdateStart, table: TableDescription): BulkUpdateStart {
  const { source, ConditionExpression = '' } = request;
  if (!source) return request;
  const placeholders = {
    names: { ...request.ExpressionAttributeNames },
    values: { ...request.ExpressionAttributeValues },
  };
  const matches = conditionsOf(source.params, table).map(text => renamePlaceholders(text, source.params, placeholders));
  if (matches.length === 0) return request;
  const conditions = [ConditionExpression.trim(), ...matches].filter(condition => condition !== '');
  return {
    ...request,
    ConditionExpression: conditions.length > 1 ? conditions.map(inParentheses).join(' AND ') : conditions.join(''),
    ExpressionAttributeNames: placeholders.names,
    ExpressionAttributeValues: placeholders.values,
  };
}

/** Those that an item itself can meet or not. Its key in the table never changes. */
function conditionsOf(params: ReadParams, table: TableDescription): string[] {
  const { IndexName, KeyConditionExpression = '', FilterExpression = '' } = params;
  if (!IndexName) return [FilterExpression].filter(Boolean);
  return [KeyConditionExpression, seesWholeFilter(params, table) ? FilterExpression : ''].filter(Boolean);
}

/** Whether the index holds all that the filter asks for. To the filter, an item lacks everything else. */
function seesWholeFilter(params: ReadParams, { KeySchema, ...table }: TableDescription): boolean {
  const { IndexName, FilterExpression = '', ExpressionAttributeNames: names = {} } = params;
  const indexes = [...(table.GlobalSecondaryIndexes ?? []), ...(table.LocalSecondaryIndexes ?? [])];
  const index = indexes.find(candidate => candidate.IndexName === IndexName);
  if (index?.Projection?.ProjectionType === 'ALL') return true;
  const keys = [...KeySchema, ...(index?.KeySchema ?? [])].map(({ AttributeName }) => AttributeName);
  const held = new Set([...keys, ...(index?.Projection?.NonKeyAttributes ?? [])]);
  const attributes = FilterExpression.match(/(?<!\.)#\w+/g) ?? [];
  return attributes.every(placeholder => held.has(names[placeholder]!));
}

/** Gives the names and values of the source short placeholders that are free: all conditions share one length limit. */
function renamePlaceholders(
  expression: string,
  { ExpressionAttributeNames = {}, ExpressionAttributeValues = {} }: ReadParams,
  { names, values }: { names: Record<string, string>; values: Item },
): string {
  return expression.replace(/[#:]\w+/g, placeholder =>
    placeholder.startsWith('#')
      ? addShort('#m', ExpressionAttributeNames[placeholder]!, names)
      : addShort(':m', ExpressionAttributeValues[placeholder]!, values),
  );
}

function addShort<Value>(prefix: string, value: Value, placeholders: Record<string, Value>): string {
  let number = 1;
  while (Object.hasOwn(placeholders, prefix + number)) number += 1;
  placeholders[prefix + number] = value;
  return prefix + number;
}
