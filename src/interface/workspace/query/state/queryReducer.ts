/*
 * Holds the rules by which the filter rows, the editors' texts and the chosen index of a query
 * change together. Actions that change which filters apply go on to reconcileUsedIndex, which
 * picks an index again, while naming an index or starting a pattern fixes the choice and has
 * markKeyRows mark the rows for it. Rows are ordered by createdAt, and that order matters because
 * it decides what "AND" and "OR" join. What was filled in for other tables is kept in otherTables
 * under their paths.
 */
import { notifyError } from '../../../state/Notifications';
import type { FilterExpression, QueryIndex, QueryState } from '../../types';
import { keyNamesOf } from '../keyFilters';
import { newFilterExpression } from './newFilterExpression';
import { TOO_MANY_GROUPS } from './separateAlternatives';
import { markKeyRows, reconcileUsedIndex, releaseKeys } from './usedIndex';

/** The name that USE_INDEX takes for no index at all. */
export const FORCE_SCAN = 'FORCE_SCAN';

export type QueryAction =
  | { type: 'SET'; state: QueryState }
  | { type: 'SET_RAW_QUERY'; value: string }
  | { type: 'SET_SQL_QUERY'; value: string }
  | { type: 'SET_SCAN_INDEX_FORWARD'; scanIndexForward: boolean }
  | { type: 'USE_INDEX'; indexName: string }
  /** What was filled in for another table makes room, and comes back with that table. */
  | { type: 'SET_INDEXES'; indexes: QueryIndex[]; tablePath: string }
  | { type: 'SET_FILTER_EXPRESSIONS'; filterExpressions: FilterExpression[]; usedIndex?: QueryIndex | undefined }
  /** Adds an empty row. */
  | { type: 'ADD_NEW_FILTER_EXPRESSION'; id?: string }
  /** Adds the row when none has the id. */
  | { type: 'CHANGE_FILTER_EXPRESSION'; id: string; newFilterExpression: FilterExpression }
  | { type: 'REMOVE_FILTER_EXPRESSION'; id: string }
  | { type: 'REMOVE_ALL_FILTER_EXPRESSIONS' }
  /** Rows for the keys of the index, to be filled in. */
  | { type: 'SET_QUERY_PATTERN'; index: QueryIndex };

/**
 * A function and not a constant, since the blank row needs its own id and creation time in every
 * new state.
 */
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
      // The incoming state may be older or come from elsewhere, so what is kept for other tables
      // is taken from the current one.
      return { ...action.state, otherTables: state.otherTables };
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
      // The given index is a preference: it is used if it can serve the rows, else the current
      // one, else the first that can.
      return reconcileUsedIndex(
        { ...state, filterExpressions: sortRows(action.filterExpressions), forceScan: false },
        action.usedIndex,
      );
    case 'ADD_NEW_FILTER_EXPRESSION': {
      // The type is taken out so that it does not end up as a field of the row. No index is chosen
      // again, as a row without an attribute name matches no key.
      const { type: _, ...fields } = action;
      return { ...state, filterExpressions: [...state.filterExpressions, newFilterExpression(fields)] };
    }
    case 'CHANGE_FILTER_EXPRESSION':
      return reconcileUsedIndex({ ...state, filterExpressions: changeRow(state.filterExpressions, action) });
    case 'REMOVE_FILTER_EXPRESSION':
      return reconcileUsedIndex({
        ...state,
        filterExpressions: state.filterExpressions.filter(row => row.id !== action.id),
      });
    case 'REMOVE_ALL_FILTER_EXPRESSIONS':
      return withoutFilters(state);
    case 'SET_QUERY_PATTERN':
      return startPattern(state, action.index);
    default:
      return state;
  }
}

/**
 * The index and the favorite are left out of the copy, so the state no longer counts as that
 * favorite. Editor texts, indexes and other tables stay.
 */
function withoutFilters(state: QueryState): QueryState {
  const { usedIndex: _index, favoriteId: _id, favoriteName: _name, ...rest } = state;
  return { ...rest, usableIndexes: [], forceScan: false, filterExpressions: [newFilterExpression()] };
}

/**
 * The table is switched first, because a state that comes back still carries the indexes it had
 * when it was left.
 */
function setIndexes(state: QueryState, { indexes, tablePath }: Pick<QueryState, 'indexes' | 'tablePath'>): QueryState {
  return reconcileUsedIndex({ ...stateForTable(state, tablePath), indexes, tablePath });
}

/**
 * The state is stored without its own otherTables, so stored states never nest. Going from Orders
 * to Customers keeps Orders under its path, and coming back spreads it into the state again. A
 * state without a path is not kept.
 */
function stateForTable(state: QueryState, tablePath = ''): QueryState {
  const { otherTables, ...own } = state;
  if (own.tablePath === tablePath) return state;
  return {
    ...(otherTables?.[tablePath] ?? newQueryState()),
    otherTables: own.tablePath ? { ...otherTables, [own.tablePath]: own } : otherTables,
  };
}

/** The items stay the same, whichever way they are found. */
function chooseIndex(state: QueryState, indexName: string): QueryState {
  const forceScan = indexName === FORCE_SCAN;
  const usable = state.usableIndexes.find(index => index.IndexName === indexName);
  // With no usable index to pick from, a named index changes nothing about the one in use. For
  // FORCE_SCAN nothing is found, which leaves no index.
  const usedIndex = state.usableIndexes.length > 0 || forceScan ? usable : state.usedIndex;
  // This must be asked before marking: markKeyRows falls back to the rows as they are when the
  // keys cannot be released, and the Scan would then find other items.
  if (releaseKeys(state.filterExpressions, usedIndex)) return markKeyRows({ ...state, forceScan, usedIndex });
  notifyError(TOO_MANY_GROUPS);
  return state;
}

/**
 * An added row is sorted in by its creation time, while a changed one keeps its place.
 */
function changeRow(
  rows: FilterExpression[],
  { id, newFilterExpression: changed }: { id: string; newFilterExpression: FilterExpression },
): FilterExpression[] {
  if (!rows.some(row => row.id === id)) return sortRows([...rows, changed]);
  return rows.map(row => (row.id === id ? changed : row));
}

function startPattern(state: QueryState, index: QueryIndex): QueryState {
  const createdAt = Date.now();
  // Creation times one millisecond apart, such as 1000 and 1001, keep the partition key ahead of
  // the sort key in any later sort.
  const filterExpressions = keyNamesOf(index).map((attributeName, position) =>
    newFilterExpression({ attributeName, createdAt: createdAt + position }),
  );
  return markKeyRows({ ...state, forceScan: false, usedIndex: index, filterExpressions });
}

/**
 * Returns a new array, so the one in the action is not touched. Rows with equal times keep their
 * order.
 */
function sortRows(rows: readonly FilterExpression[]): FilterExpression[] {
  return rows.toSorted((a, b) => a.createdAt - b.createdAt);
}
