import type { FetchParams, ReadParams } from '../../../../shared/protocol/tables';
import { parseTablePath, type TabRecord } from '../../../state/tabs';
import { getFetchingOptions, getStreamRequestOptions } from '../../../utils/fetchingOptions';
import type { FilterExpression, QueryIndex } from '../../types';
import { keyNamesOf, matchKeyFilters } from '../keyFilters';
import { queryParams, scanParams } from './readParams';
import { TABLE_KEY } from './tableIndexes';

/**
 * The request of the simple filters: a Query when the rows pin the key of the used index, else a Scan of the table.
 * Fails with a sentence for the user when a path or a value cannot be read.
 */
export function buildFetchParams(
  tab: TabRecord,
  rows: readonly FilterExpression[],
  scanIndexForward: boolean,
  usedIndex?: QueryIndex,
): FetchParams {
  const { tableName } = parseTablePath(tab.tablePath);
  const common = { tableName, scanIndexForward, limit: getFetchingOptions().paginationLimit };
  const keys = usedIndex && matchKeyFilters(rows, usedIndex);
  if (!keys) return { ...commonParams(tab), operationType: 'SCAN', params: scanParams({ ...common, filters: rows }) };
  const params = queryParams({
    ...common,
    keys,
    filters: rows.filter(row => !keyNamesOf(usedIndex).includes(row.attributeName)),
    indexName: usedIndex.IndexName === TABLE_KEY ? undefined : usedIndex.IndexName,
    attributeDefinitions: tab.schema?.AttributeDefinitions ?? [],
  });
  return { ...commonParams(tab), operationType: 'QUERY', params };
}

/** The request of parameters that the user wrote. Nothing in them is checked. */
export function buildRawQueryFetchParams(tab: TabRecord, params: ReadParams): FetchParams {
  return {
    ...commonParams(tab),
    operationType: params.KeyConditionExpression ? 'QUERY' : 'SCAN',
    params: { ReturnConsumedCapacity: 'TOTAL', ...params },
  };
}

/** The request of a single statement that reads. */
export function buildSqlFetchParams(tab: TabRecord, sql: string): FetchParams {
  return { ...commonParams(tab), operationType: 'SCAN', sql };
}

function commonParams({ tablePath, key }: TabRecord): Pick<FetchParams, 'tablePath' | 'key'> {
  return { tablePath, key, ...getStreamRequestOptions() };
}
