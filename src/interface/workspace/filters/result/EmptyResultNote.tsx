/*
 * Finds out whether the simple filters explain what the last read brought, and shows the reason,
 * if there is one, with a button that runs a repaired row. The filters are judged only while they
 * ask for the same rows as the read behind the data. An empty result is held against the last
 * items that a whole read has found, and a filled one against earlier items of the table.
 */
import { useContext, useMemo, useState } from 'react';
import type { AttributeDefinition } from '../../../../shared/protocol/tables';
import { type ItemList, type TabRecord, TabsContext } from '../../../state/tabs';
import { Button } from '../../../ui';
import { wantedRowsOf } from '../../grid/rows/wantedRowsOf';
import { earlierItemsOf } from '../../paths/earlierItems';
import { asDeclared } from '../../query/request/declaredTypes';
import { buildFetchParams } from '../../query/request/fetchParams';
import { executeQuery } from '../../query/run/executeQuery';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import { rowSourceOf } from '../../rowSource';
import type { FilterExpression, QueryState } from '../../types';
import { explainEmptyResult, explainIdleFilter } from './explainEmptyResult';
import { ResultNote } from './ResultNote';

/**
 * Constants keep their reference between renders; a new array each time would make the memo run
 * again.
 */
const NO_ITEMS: ItemList = [];
const NO_DEFINITIONS: readonly AttributeDefinition[] = [];

/** Helps on when the simple filters, or one of them, have found or left out nothing, as long as they stand as they ran. */
export function EmptyResultNote({ tab }: { tab: TabRecord }) {
  const { dispatch: dispatchTabs } = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);
  const { state } = useContext(QueryStateContext);
  const loadedItems = useLastItems(tab);
  const { tablePath, data, filteringType = 'SIMPLE' } = tab;
  const isReading = tab.isDataLoading || tab.isStreaming;
  const items = filteringType === 'SIMPLE' && !isReading ? data?.Items : undefined;
  const rows = items && isResultOf(state, tab) ? state.filterExpressions : undefined;
  const definitions = tab.schema?.AttributeDefinitions ?? NO_DEFINITIONS;
  const reason = useMemo(() => {
    if (!rows || !items) return undefined;
    const asked = rows.flatMap(row => asDeclared(row, definitions));
    const earlier = earlierItemsOf(tablePath);
    return items.length === 0
      ? explainEmptyResult(asked, loadedItems, earlier)
      : explainIdleFilter(asked, items, earlier.length > 0 ? earlier : items);
  }, [rows, items, loadedItems, tablePath, definitions]);
  if (!reason) return null;

  // The run takes the state from the store after the dispatch, since the state of this render
  // still has the old row.
  function runWith(row: FilterExpression): void {
    query.dispatch({ type: 'CHANGE_FILTER_EXPRESSION', id: row.id, newFilterExpression: row });
    executeQuery(tab, query.getState(), 'SIMPLE', dispatchTabs);
  }

  const { text, remedy } = reason;
  return (
    <ResultNote>
      {text}
      {remedy && (
        <Button variant="link" size="xs" onClick={() => runWith(remedy.row)}>
          {remedy.label}
        </Button>
      )}
    </ResultNote>
  );
}

/** The items of the last read that has found some. */
function useLastItems(tab: TabRecord): ItemList {
  const { tablePath, data, schema, rowsRequest } = tab;
  // What was not asked for, or is not in an index, may be in the items all the same.
  const isWhole = useMemo(
    () => rowSourceOf({ tablePath, schema, rowsRequest }).complete,
    [tablePath, schema, rowsRequest],
  );
  // Items that lack attributes for reasons of the request count as none, or those attributes would
  // be reported as missing.
  const items = (isWhole && data?.Items) || NO_ITEMS;
  const [last, setLast] = useState(() => ({ tablePath, items }));
  const isOtherTable = last.tablePath !== tablePath;
  // Set while rendering, so React renders again at once. An empty read of the same table keeps the
  // last items; another table replaces them even with an empty list, so that they do not speak for
  // it.
  if (isOtherTable || (items.length > 0 && items !== last.items)) setLast({ tablePath, items });
  return last.items;
}

function isResultOf({ filterExpressions, scanIndexForward, usedIndex }: QueryState, tab: TabRecord): boolean {
  try {
    const rowsRequest = buildFetchParams(tab, filterExpressions, scanIndexForward, usedIndex);
    // Both sides differ in nothing but the request, so a mismatch comes from the filters, the
    // direction or the index.
    return wantedRowsOf({ ...tab, rowsRequest }) === wantedRowsOf(tab);
  } catch {
    // Filters that cannot run are still being typed.
    return false;
  }
}
