import { useMemo, useState } from 'react';
import type { ItemOperation } from '../../../../shared/protocol/tables';
import { ItemOperationsContext } from '../../../state/operations';
import { type ItemList, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { pendingImageOf } from '../pendingImageOf';
import { ShownRows } from './ShownRows';
import { writesOfRows } from './writesOfRows';

/** The items of a tab, in the order given, with everything that waits to be saved, and the names of all attributes. */
export function useShownRows(tab: TabRecord, items: ItemList): { rows: ShownRows; attributeNames: readonly string[] } {
  const enqueued = useStoreSelector(ItemOperationsContext, state => state.enqueued);
  const writes = useMemo(() => writesOfRows(tab, enqueued), [tab, enqueued]);
  const rows = useMemo(() => new ShownRows(items, writes, keyAttributeNames(tab.schema)), [items, writes, tab.schema]);
  const names = useMemo(
    () => [...new Set([...(tab.attributesList ?? []), ...writes.flatMap(writtenNames)])],
    [tab.attributesList, writes],
  );
  return { rows, attributeNames: useSameNames(names) };
}

/** Another list of the same names would draw every cell again. */
function useSameNames(names: readonly string[]): readonly string[] {
  const [known, setKnown] = useState(names);
  const isSame = names.length === known.length && names.every((name, index) => name === known[index]);
  if (!isSame) setKnown(names);
  return isSame ? known : names;
}

function writtenNames(write: ItemOperation): string[] {
  return Object.keys(
    write.operationType === 'UPDATE' ? pendingImageOf(write, write.params.Key) : pendingImageOf(write),
  );
}
