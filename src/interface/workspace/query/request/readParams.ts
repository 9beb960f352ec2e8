/*
 * Builds the parameters of a DynamoDB Query or Scan from filter rows. A query writes its key
 * condition and then its filter, both into one shared pair of names and values; a scan has the
 * filter alone. The expressions mention placeholders only, so text and pair have to travel
 * together.
 */
import type { AttributeDefinition, ReadParams } from '../../../../shared/protocol/tables';
import type { FilterExpression } from '../../types';
import type { KeyFilters } from '../keyFilters';
import { isFilledIn } from './declaredTypes';
import { buildFilterExpression, comparisonSign, type Placeholders, rangeCondition } from './filterExpression';
import { keyValueOf } from './filterValues';

interface ReadInput {
  tableName: string;
  filters: readonly FilterExpression[];
  scanIndexForward: boolean;
  /** Items read for one page. */
  limit: number;
}

interface QueryInput extends ReadInput {
  /** Absent: the table's own key. */
  indexName?: string | undefined;
  keys: KeyFilters;
  attributeDefinitions: readonly AttributeDefinition[];
}

/** The members stand in the order in which the user sees them as JSON. */
export function queryParams(input: QueryInput): ReadParams {
  // Neither stays empty in a query, as the partition key puts in a name and a value. So both are
  // passed on without the check that scanParams needs.
  const placeholders: Placeholders = { names: {}, values: {} };
  const KeyConditionExpression = keyCondition(input, placeholders);
  const FilterExpression = buildFilterExpression(input.filters, placeholders);
  return {
    ReturnConsumedCapacity: 'TOTAL',
    TableName: input.tableName,
    ...(input.indexName && { IndexName: input.indexName }),
    KeyConditionExpression,
    ExpressionAttributeValues: placeholders.values,
    ExpressionAttributeNames: placeholders.names,
    ScanIndexForward: input.scanIndexForward,
    Limit: input.limit,
    ...(FilterExpression && { FilterExpression }),
  };
}

export function scanParams({ tableName, filters, scanIndexForward, limit }: ReadInput): ReadParams {
  const { names, values }: Placeholders = { names: {}, values: {} };
  // Must run before the object below is built: it fills names and values, whose sizes decide which
  // members are there.
  const FilterExpression = buildFilterExpression(filters, { names, values });
  return {
    ReturnConsumedCapacity: 'TOTAL',
    TableName: tableName,
    ScanIndexForward: scanIndexForward,
    Limit: limit,
    // The service refuses empty ones.
    ...(Object.keys(names).length > 0 && { ExpressionAttributeNames: names }),
    ...(Object.keys(values).length > 0 && { ExpressionAttributeValues: values }),
    ...(FilterExpression && { FilterExpression }),
  };
}

function keyCondition({ keys, attributeDefinitions }: QueryInput, { names, values }: Placeholders): string {
  const place = (placeholder: string, { attributeName }: FilterExpression, text: string) => {
    const definition = attributeDefinitions.find(({ AttributeName }) => AttributeName === attributeName);
    // A key without a definition is compared as text; one of type N becomes a number.
    values[placeholder] = keyValueOf(text, definition);
    return placeholder;
  };
  const placeName = ({ attributeName }: FilterExpression) => {
    const placeholder = keyNamePlaceholder(attributeName);
    names[placeholder] = attributeName;
    return placeholder;
  };
  const { partitionKey, sortKey } = keys;
  const pinned = `${placeName(partitionKey)} = ${place(':pkey', partitionKey, partitionKey.attributeValue)}`;
  // A sort key that is absent or not filled in adds nothing, not even its name: DynamoDB refuses
  // names that no expression uses.
  if (!sortKey || !isFilledIn(sortKey)) return pinned;

  const name = placeName(sortKey);
  const value = () => place(':skey', sortKey, sortKey.attributeValue);
  switch (sortKey.operator) {
    case 'Begins With':
      return `${pinned} AND begins_with(${name}, ${value()})`;
    case 'Between':
      // With one end empty, only :skey or only :to_skey is stored.
      return `${pinned} AND ${name} ${rangeCondition(sortKey, value, text => place(':to_skey', sortKey, text))}`;
    default:
      return `${pinned} AND ${name} ${comparisonSign(sortKey.operator)} ${value()}`;
  }
}

/** Readable, and different for names that differ only in their signs. */
function keyNamePlaceholder(name: string): string {
  // The hexadecimal code of each replaced sign goes to the end: order-id becomes #DDB_order_id_2d,
  // and order.id becomes #DDB_order_id_2e.
  const replaced = [...name.matchAll(/\W/g)].map(([sign]) => sign.charCodeAt(0).toString(16));
  return ['#DDB', name.replace(/\W/g, '_'), ...replaced].join('_');
}
