import { useMemo, useState } from 'react';
import type { ItemOperation } from '../../../../shared/protocol/tables';
import { ItemOperationsContext } from '../../../state/operations';
import { findLoadedItems, type ItemList, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { useSameList } from '../../../utils/useSameList';
import { asksForAllItems } from '../../rowSource';
import { pendingImageOf } from '../pendingImageOf';
import { addedItemOf, changedKeys } from '../queuedWrites';
import { RowChanges } from './RowChanges';
import { ShownRows } from './ShownRows';
import { SteadyRows } from './SteadyRows';
import { writesOfRows } from './writesOfRows';

/**
 * The items of a tab, in the order given, with everything that waits to be saved, and the names of all attributes.
 * `order` is another value for each way to sort them.
 */
export function useShownRows(
  tab: TabRecord,
  storedItems: ItemList,
  order?: unknown,
): { rows: ShownRows; attributeNames: readonly string[] } {
  const { key, tablePath, schema, rowsRequest, attributesList, stats, data } = tab;
  const operations = useStoreSelector(ItemOperationsContext, state => state);
  const { enqueued } = operations;
  const [steadyRows] = useState(() => new SteadyRows());
  const { items, deletions } = useMemo(
    () => steadyRows.keep({ tab: { tablePath, stats }, items: storedItems, order }, operations),
    [steadyRows, tablePath, stats, storedItems, order, operations],
  );
  // Otherwise a page that comes changes none of this: thousands of writes are not gone through for each one.
  const hasMoves = useMemo(() => enqueued.some(({ keyChange }) => keyChange), [enqueued]);
  const movedData = hasMoves && !asksForAllItems(tab) ? data : undefined;
  const writes = useMemo(
    () => writesOfRows({ key, tablePath, schema, rowsRequest, data: movedData }, [...deletions, ...enqueued]),
    [key, tablePath, schema, rowsRequest, movedData, deletions, enqueued],
  );
  const changes = useMemo(() => new RowChanges(writes, keyAttributeNames(schema)), [writes, schema]);
  const rows = useMemo(() => new ShownRows(items, changes), [items, changes]);
  const additions = useMemo(
    () => writes.filter(write => writtenNames(write).some(name => !attributesList?.includes(name))),
    [attributesList, writes],
  );
  const itemsOfAdditions = additions.length > 0 ? items : undefined;
  const names = useMemo(() => {
    // An item that is not among the rows brings no column to them.
    const shown = findLoadedItems({ schema, data: { Items: itemsOfAdditions } }, additions.flatMap(changedKeys));
    const added = additions.filter(write => addedItemOf(write) ?? changedKeys(write).some(key => shown.get(key)));
    return [...new Set([...(attributesList ?? []), ...added.flatMap(writtenNames)])];
  }, [attributesList, additions, itemsOfAdditions, schema]);
  // Another list of the same names would draw every cell again.
  return { rows, attributeNames: useSameList(names) };
}

function writtenNames(write: ItemOperation): string[] {
  return Object.keys(pendingImageOf(write.replaces ?? write));
}
