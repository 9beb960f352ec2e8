import { parseTablePath } from '../../../shared/text/tablePath';
import type { FilteringType, TabRecord } from '../../state/tabs';
import { buildFetchParams } from '../query/request/fetchParams';
import { MIN_TYPED_LENGTH } from '../query/run/typedQueries';
import type { QueryAction } from '../query/state/queryReducer';
import type { QueryState } from '../types';

/**
 * What the editor of the new mode starts with: the simple filters as parameters, or an example statement.
 * Fails with a sentence for the user when the filters cannot be read.
 */
export function startOfMode(mode: FilteringType, tab: TabRecord, state: QueryState): QueryAction | undefined {
  if (mode === 'QUERY') {
    const { filterExpressions, scanIndexForward, usedIndex } = state;
    const { params } = buildFetchParams(tab, filterExpressions, scanIndexForward, usedIndex);
    return { type: 'SET_RAW_QUERY', value: JSON.stringify(params, null, 2) };
  }
  if (mode === 'SQL' && state.sqlQuery.length < MIN_TYPED_LENGTH) {
    return { type: 'SET_SQL_QUERY', value: exampleStatement(parseTablePath(tab.tablePath).tableName) };
  }
  return undefined;
}

function exampleStatement(tableName: string): string {
  return [
    'SELECT *',
    `  FROM "${tableName}"`,
    `  /* WHERE "id"='1' AND begins_with("firstName", 'John') */;`,
    '-- Attribute and table names go in double quotes, string values in single quotes.',
  ].join('\n');
}
