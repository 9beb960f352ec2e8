import { useMemo } from 'react';
import type { ItemOperation } from '../../../../shared/protocol/tables';
import { ItemOperationsContext } from '../../../state/operations';
import { type ItemList, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { useSameList } from '../../../utils/useSameList';
import { pendingImageOf } from '../pendingImageOf';
import { RowChanges } from './RowChanges';
import { ShownRows } from './ShownRows';
import { writesOfRows } from './writesOfRows';

/** The items of a tab, in the order given, with everything that waits to be saved, and the names of all attributes. */
export function useShownRows(tab: TabRecord, items: ItemList): { rows: ShownRows; attributeNames: readonly string[] } {
  const { tablePath, schema, rowsRequest, attributesList } = tab;
  const enqueued = useStoreSelector(ItemOperationsContext, state => state.enqueued);
  // A page that comes changes none of this, so that thousands of writes are not gone through for each one.
  const writes = useMemo(
    () => writesOfRows({ tablePath, schema, rowsRequest }, enqueued),
    [tablePath, schema, rowsRequest, enqueued],
  );
  const changes = useMemo(() => new RowChanges(writes, keyAttributeNames(schema)), [writes, schema]);
  const rows = useMemo(() => new ShownRows(items, changes), [items, changes]);
  const names = useMemo(
    () => [...new Set([...(attributesList ?? []), ...writes.flatMap(writtenNames)])],
    [attributesList, writes],
  );
  // Another list of the same names would draw every cell again.
  return { rows, attributeNames: useSameList(names) };
}

function writtenNames(write: ItemOperation): string[] {
  return Object.keys(
    write.operationType === 'UPDATE' ? pendingImageOf(write, write.params.Key) : pendingImageOf(write),
  );
}
