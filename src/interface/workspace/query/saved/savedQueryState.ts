/*
 * Rebuilds the state of the filter bar from a saved query whose fields may have the wrong type.
 * Each field is read by a small function that falls back to a harmless value instead of throwing.
 * The indexes come from the tab's present schema, and the index in use is settled last, once the
 * rest of the state is complete.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import type { FilteringType, InitialFilters, TabRecord } from '../../../state/tabs';
import type { FilterExpression, QueryIndex, QueryState } from '../../types';
import { usableIndexesOf } from '../keyFilters';
import { tableIndexes } from '../request/tableIndexes';
import { newFilterExpression } from '../state/newFilterExpression';
import { newQueryState } from '../state/queryReducer';
import { reconcileUsedIndex } from '../state/usedIndex';

/** What a tab shows of a saved query. It may come from a file, and the table's indexes may have changed since. */
export function savedQueryState(saved: InitialFilters, tab: Pick<TabRecord, 'tablePath' | 'schema'>): QueryState {
  const indexes = tableIndexes(tab);
  const filterExpressions = Array.isArray(saved.filterExpressions) ? saved.filterExpressions.flatMap(readRow) : [];
  const state: QueryState = {
    ...newQueryState(),
    tablePath: tab.tablePath,
    indexes,
    filterExpressions,
    rawQuery: rawQueryText(saved.rawQuery),
    sqlQuery: textOf(saved.sqlQuery),
    filteringType: savedMode(saved),
    scanIndexForward: saved.scanIndexForward !== false,
    // A Scan for want of an index says nothing about filters that the user adds.
    forceScan: saved.forceScan === true && usableIndexesOf(indexes, filterExpressions).length > 0,
    favoriteId: saved.favoriteId,
    favoriteName: saved.favoriteName,
  };
  // The saved index may no longer exist, so it is handed over beside the present indexes instead
  // of being put into the state directly.
  return reconcileUsedIndex(state, isRecord(saved.usedIndex) ? (saved.usedIndex as unknown as QueryIndex) : undefined);
}

/**
 * A missing or unknown mode becomes the simple filters.
 */
function savedMode({ filteringType }: InitialFilters): FilteringType {
  return filteringType === 'QUERY' || filteringType === 'SQL' ? filteringType : 'SIMPLE';
}

/**
 * Text stays as it was typed, even if it is not valid JSON. An object is printed with two spaces
 * of indent, and null or nothing gives "{}".
 */
function rawQueryText(saved: unknown): string {
  return typeof saved === 'string' ? saved : JSON.stringify(saved ?? {}, null, 2);
}

/**
 * Returns a list so that flatMap drops a row that is no object.
 */
function readRow(saved: unknown): FilterExpression[] {
  if (!isRecord(saved)) return [];
  const { attributeName, attributeValue, ...rest } = saved;
  // Name and value come after the rest and are forced to text: 5 as a name becomes "". The other
  // fields pass as they were saved.
  const fields = { ...rest, attributeName: textOf(attributeName), attributeValue: textOf(attributeValue) };
  return [newFilterExpression(fields)];
}

function textOf(saved: unknown): string {
  return typeof saved === 'string' ? saved : '';
}
