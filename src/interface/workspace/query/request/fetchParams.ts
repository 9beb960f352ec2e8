import type { FetchParams, ReadParams } from '../../../../shared/protocol/tables';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { TabRecord } from '../../../state/tabs';
import { getFetchingOptions, getStreamRequestOptions } from '../../../utils/fetchingOptions';
import type { FilterExpression, QueryIndex } from '../../types';
import { keyNamesOf, matchKeyFilters } from '../keyFilters';
import { asDeclared } from './declaredTypes';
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
  const attributeDefinitions = tab.schema?.AttributeDefinitions ?? [];
  const keys = usedIndex && matchKeyFilters(rows, usedIndex);
  const filters = keys ? rows.filter(row => !keyNamesOf(usedIndex).includes(row.attributeName)) : rows;
  const common = {
    tableName,
    scanIndexForward,
    limit: getFetchingOptions().paginationLimit,
    filters: filters.flatMap(row => asDeclared(row, attributeDefinitions)),
  };
  if (!keys) return { ...commonParams(tab), operationType: 'SCAN', params: scanParams(common) };
  const params = queryParams({
    ...common,
    keys,
    indexName: usedIndex.IndexName === TABLE_KEY ? undefined : usedIndex.IndexName,
    attributeDefinitions,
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
