import { notifyError } from '../../../state/Notifications';
import type { FilterExpression, QueryIndex, QueryState } from '../../types';
import { isKeyRow, keyNamesOf } from '../keyFilters';
import { newFilterExpression } from './newFilterExpression';
import { separateAlternatives, TOO_MANY_GROUPS } from './separateAlternatives';
import { hasSameOperators, markKeyRows, reconcileUsedIndex } from './usedIndex';

/** The name that USE_INDEX takes for no index at all. */
export const FORCE_SCAN = 'FORCE_SCAN';

export type QueryAction =
  | { type: 'SET'; state: QueryState }
  | { type: 'SET_RAW_QUERY'; value: string }
  | { type: 'SET_SQL_QUERY'; value: string }
  | { type: 'SET_SCAN_INDEX_FORWARD'; scanIndexForward: boolean }
  | { type: 'USE_INDEX'; indexName: string }
  /** What was filled in for another table goes. */
  | { type: 'SET_INDEXES'; indexes: QueryIndex[]; tablePath: string }
  | { type: 'SET_FILTER_EXPRESSIONS'; filterExpressions: FilterExpression[]; usedIndex?: QueryIndex | undefined }
  | ({ type: 'ADD_NEW_FILTER_EXPRESSION' } & Partial<
      Pick<FilterExpression, 'id' | 'attributeName' | 'attributeValue' | 'operator'>
    >)
  /** Adds the row when none has the id. */
  | { type: 'CHANGE_FILTER_EXPRESSION'; id: string; newFilterExpression: FilterExpression }
  | { type: 'REMOVE_FILTER_EXPRESSION'; id: string }
  | { type: 'REMOVE_ALL_FILTER_EXPRESSIONS' }
  /** Rows for the keys of the index, to be filled in. */
  | { type: 'SET_QUERY_PATTERN'; index: QueryIndex };

export function newQueryState(): QueryState {
  return {
    indexes: [],
    usableIndexes: [],
    rawQuery: '',
    sqlQuery: '',
    scanIndexForward: true,
    filteringType: 'SIMPLE',
    forceScan: false,
    filterExpressions: [newFilterExpression()],
  };
}

export function queryReducer(state: QueryState, action: QueryAction): QueryState {
  switch (action.type) {
    case 'SET':
      return action.state;
    case 'SET_RAW_QUERY':
      return { ...state, rawQuery: action.value };
    case 'SET_SQL_QUERY':
      return { ...state, sqlQuery: action.value };
    case 'SET_SCAN_INDEX_FORWARD':
      return { ...state, scanIndexForward: action.scanIndexForward };
    case 'USE_INDEX':
      return chooseIndex(state, action.indexName);
    case 'SET_INDEXES':
      return setIndexes(state, action);
    case 'SET_FILTER_EXPRESSIONS':
      return reconcileUsedIndex(
        { ...state, filterExpressions: sortRows(action.filterExpressions), forceScan: false },
        action.usedIndex,
      );
    case 'ADD_NEW_FILTER_EXPRESSION': {
      const { type: _, ...fields } = action;
      return addRow(state, newFilterExpression(fields));
    }
    case 'CHANGE_FILTER_EXPRESSION':
      return reconcileUsedIndex({ ...state, filterExpressions: changeRow(state.filterExpressions, action) });
    case 'REMOVE_FILTER_EXPRESSION':
      return reconcileUsedIndex({ ...state, filterExpressions: removeRow(state.filterExpressions, action.id) });
    case 'REMOVE_ALL_FILTER_EXPRESSIONS':
      return withoutFilters(state);
    case 'SET_QUERY_PATTERN':
      return startPattern(state, action.index);
    default:
      return state;
  }
}

function withoutFilters(state: QueryState): QueryState {
  const { usedIndex: _index, favoriteId: _id, favoriteName: _name, ...rest } = state;
  return { ...rest, usableIndexes: [], forceScan: false, filterExpressions: [newFilterExpression()] };
}

function setIndexes(state: QueryState, { indexes, tablePath }: Pick<QueryState, 'indexes' | 'tablePath'>): QueryState {
  const fitting = state.tablePath === tablePath ? state : newQueryState();
  return reconcileUsedIndex({ ...fitting, indexes, tablePath });
}

/** The items stay the same, whichever way they are found. */
function chooseIndex(state: QueryState, indexName: string): QueryState {
  const forceScan = indexName === FORCE_SCAN;
  const usable = state.usableIndexes.find(index => index.IndexName === indexName);
  const usedIndex = state.usableIndexes.length > 0 || forceScan ? usable : state.usedIndex;
  if (separateAlternatives(state.filterExpressions)) return markKeyRows({ ...state, forceScan, usedIndex });
  notifyError(TOO_MANY_GROUPS);
  return state;
}

function addRow(state: QueryState, row: FilterExpression): QueryState {
  const added = { ...state, filterExpressions: [...state.filterExpressions, row] };
  if (row.attributeName === '') return added;
  const reconciled = reconcileUsedIndex(added);
  // The row came from a menu and runs at once: a Scan finds what was asked for, a changed operator would not.
  return hasSameOperators(reconciled, added) ? reconciled : chooseIndex(added, FORCE_SCAN);
}

function changeRow(
  rows: FilterExpression[],
  { id, newFilterExpression: changed }: { id: string; newFilterExpression: FilterExpression },
): FilterExpression[] {
  if (!rows.some(row => row.id === id)) return sortRows([...rows, changed]);
  return rows.map(row => (row.id === id ? changed : row));
}

/** The first row that is no key has no visible "AND" or "OR"; the row that takes its place must not bring a hidden one. */
function removeRow(rows: FilterExpression[], id: string): FilterExpression[] {
  const [first, second] = rows.filter(row => !isKeyRow(row));
  return sortRows(rows.filter(row => row.id !== id)).map(row =>
    first?.id === id && row === second ? { ...row, logicalEvaluation: 'AND' } : row,
  );
}

function startPattern(state: QueryState, index: QueryIndex): QueryState {
  const createdAt = Date.now();
  const filterExpressions = keyNamesOf(index).map((attributeName, position) =>
    newFilterExpression({ attributeName, createdAt: createdAt + position }),
  );
  return markKeyRows({ ...state, forceScan: false, usedIndex: index, filterExpressions });
}

function sortRows(rows: readonly FilterExpression[]): FilterExpression[] {
  return rows.toSorted((a, b) => a.createdAt - b.createdAt);
}
