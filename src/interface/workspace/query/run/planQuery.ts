/*
 * Turns a filled-in query into the request to send and the entry for the history, by the mode of
 * the filter bar. The request is built from the rows, the JSON or the SQL text. An error on the
 * way is thrown on to the caller, so a query that cannot be built leaves no entry either.
 */
import type { FetchParams, ReadParams } from '../../../../shared/protocol/tables';
import { parseLosslessJson } from '../../../../shared/values';
import { isRecord } from '../../../../shared/values/isRecord';
import type { FilteringType, TabRecord } from '../../../state/tabs';
import type { QueryState } from '../../types';
import { buildFetchParams, buildRawQueryFetchParams, buildSqlFetchParams } from '../request/fetchParams';
import type { QueryHistoryEntry } from '../saved/queryHistory';

export interface QueryPlan {
  request: FetchParams;
  /** Absent when there is nothing worth remembering. */
  historyEntry?: Omit<QueryHistoryEntry, 'createdAt'>;
}

/** The request that the filled-in query stands for. Fails with a sentence for the user. */
export function planQuery(tab: TabRecord, state: QueryState, mode: FilteringType): QueryPlan {
  const common = { tablePath: tab.tablePath, filteringType: mode };
  switch (mode) {
    case 'SIMPLE': {
      const { filterExpressions, usedIndex, scanIndexForward } = state;
      const request = buildFetchParams(tab, filterExpressions, scanIndexForward, usedIndex);
      // Rows without a first value, such as those of an untouched filter bar, are fetched but not
      // remembered.
      const hasValue = filterExpressions.some(row => row.attributeValue !== '');
      return {
        request,
        ...(hasValue && { historyEntry: { ...common, sorvantaParams: filterExpressions, usedIndex } }),
      };
    }
    case 'QUERY': {
      // Parsed once, so that the request and the history start from the same parameters.
      const query = parseRawQuery(state.rawQuery);
      return { request: buildRawQueryFetchParams(tab, query), historyEntry: { ...common, query } };
    }
    case 'SQL': {
      const { sqlQuery } = state;
      return { request: buildSqlFetchParams(tab, sqlQuery), historyEntry: { ...common, sqlQuery } };
    }
  }
}

/** Keeps numbers that a double would change. */
function parseRawQuery(text: string): ReadParams {
  // Text that is no JSON fails here in the parser; valid JSON such as [] fails at the check that
  // follows.
  const query = parseLosslessJson(text);
  if (!isRecord(query)) throw new Error('The parameters must be a JSON object.');
  return query as unknown as ReadParams;
}
