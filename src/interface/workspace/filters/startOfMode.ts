import { parseTablePath } from '../../../shared/text/tablePath';
import type { FilteringType, TabRecord } from '../../state/tabs';
import { hasTemplateParameters } from '../query/parameters/substituteParameters';
import { buildFetchParams } from '../query/request/fetchParams';
import { readQueryHistory } from '../query/saved/queryHistory';
import type { QueryAction } from '../query/state/queryReducer';
import type { QueryState } from '../types';

/** Shorter texts hold no statement worth keeping. */
const MIN_SQL_LENGTH = 6;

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
  if (mode === 'SQL' && state.sqlQuery.length < MIN_SQL_LENGTH) {
    return { type: 'SET_SQL_QUERY', value: exampleStatement(parseTablePath(tab.tablePath).tableName) };
  }
  return undefined;
}

/** Whether a statement was typed and did not run, so that nothing remembers it. */
export function isOnlyTyped(statement: string, tablePath: string): boolean {
  if (statement.length < MIN_SQL_LENGTH || statement === exampleStatement(parseTablePath(tablePath).tableName)) {
    return false;
  }
  // What has run had values in the place of its parameters.
  if (hasTemplateParameters(statement)) return false;
  return readQueryHistory().every(({ sqlQuery }) => sqlQuery !== statement);
}

function exampleStatement(tableName: string): string {
  return [
    'SELECT *',
    `  FROM "${tableName}"`,
    `  /* WHERE "id"='1' AND begins_with("firstName", 'John') */;`,
    '-- Attribute and table names go in double quotes, string values in single quotes.',
  ].join('\n');
}
