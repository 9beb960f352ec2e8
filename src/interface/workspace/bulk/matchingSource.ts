import type { BulkUpdateSource } from '../../../shared/protocol/tableTools';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { TabRecord } from '../../state/tabs';
import { filterTextOf } from '../query/request/filterTextOf';
import { TABLE_KEY } from '../query/request/tableIndexes';

/** The request that finds all items like those a tab shows, or why there is none. */
export interface MatchingSource {
  source?: BulkUpdateSource;
  /** Continues "is sent to". */
  description: string;
  /** What these items have in common, unless all are meant. */
  filter?: string;
  problem?: string;
}

const SQL_PROBLEM =
  'Bulk edit all matching is not available for SQL (PartiQL) queries. Switch to Scan/Query mode, run the query again and retry.';

/** What was typed into the filters since, or asked for in vain, does not count: only what the user sees. */
export function describeMatchingSource({ tablePath, rowsRequest }: TabRecord): MatchingSource {
  const { tableName } = parseTablePath(tablePath);
  if (rowsRequest?.sql !== undefined) {
    return { description: 'the current PartiQL statement', problem: SQL_PROBLEM };
  }
  if (!rowsRequest?.params) {
    const source = { operationType: 'SCAN', params: { TableName: tableName } } as const;
    return { source, description: `every item of ${tableName} (full table scan)` };
  }
  const { operationType: lastOperation, params } = rowsRequest;
  const { IndexName, KeyConditionExpression, FilterExpression } = params;
  const operationType = lastOperation === 'QUERY' || KeyConditionExpression ? 'QUERY' : 'SCAN';
  const index = IndexName && IndexName !== TABLE_KEY ? ` on index ${IndexName}` : '';
  const isFiltered = FilterExpression || KeyConditionExpression;
  // An index lacks the items without its key.
  const extent = isFiltered ? ' (with its filters)' : ` (no filter: the whole ${index ? 'index' : 'table'})`;
  const description = `every item returned by the current ${operationType.toLowerCase()}${index}${extent}`;
  return { source: { operationType, params }, description, filter: filterTextOf(params) };
}
