import { useEffect, useMemo, useState } from 'react';
import { ItemOperationsContext } from '../../../state/operations';
import { type ItemList, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { rememberItems } from '../../paths/earlierItems';
import { RowChanges } from '../../pending/rows/RowChanges';
import { useShownRows } from '../../pending/rows/useShownRows';
import { writesOfRows } from '../../pending/rows/writesOfRows';
import { EarlierRows } from './EarlierRows';
import { useColumnSorting } from './useColumnSorting';
import { useRowIdentities } from './useRowIdentities';
import { useRowSelection } from './useRowSelection';
import { useSteadyNames } from './useSteadyNames';

const NO_ITEMS: ItemList = [];
const NO_NAMES: string[] = [];

/** What the grid needs to show the items of a tab, with everything that waits to be saved. */
export function useTableRows(tab: TabRecord) {
  const [earlierRows] = useState(() => new EarlierRows());
  const shownTab = earlierRows.fillUp(tab);
  const enqueued = useStoreSelector(ItemOperationsContext, state => state.enqueued);
  const { key, tablePath, schema, rowsRequest } = tab;
  // Only a sorted table needs them, and not anew for every page.
  const changesNow = useMemo(() => {
    let changes: RowChanges | undefined;
    return () => {
      const writes = () => writesOfRows({ key, tablePath, schema, rowsRequest, data: undefined }, enqueued);
      changes ??= new RowChanges(writes(), keyAttributeNames(schema));
      return changes;
    };
  }, [key, tablePath, schema, rowsRequest, enqueued]);
  // What is typed into a sorted column must not take its row away at once.
  const { sorted: storedItems, ...sorting } = useColumnSorting(
    shownTab.data?.Items ?? NO_ITEMS,
    // Rows that are being read again take new places.
    shownTab === tab ? tab : undefined,
    { read: rowsRequest, now: changesNow },
  );
  const { rows, attributeNames: names } = useShownRows(shownTab, storedItems, sorting.sortingOrder);
  const attributeNames = useSteadyNames(names, tab.tablePath, Boolean(tab.data));
  useEffect(() => rememberItems(tab), [tab]);
  const identities = useRowIdentities(tab, rows);
  const selection = useRowSelection(identities, tab.isDataLoading || tab.isStreaming);
  const excludedAttributes = tab.excludedColumns ?? NO_NAMES;
  return {
    /** The tab with earlier rows in the places of those that are still being read again. */
    shownTab,
    storedItems,
    items: { rows, identities, selection, attributeNames, excludedAttributes, ...sorting },
  };
}
