import { useMemo } from 'react';
import { ItemOperationsContext } from '../../state/operations';
import { useStoreSelector } from '../../utils/createReducerContext';

/** The paths of the tables with writes that wait to be saved. */
export function useAffectedTables(): ReadonlySet<string> {
  const operations = useStoreSelector(ItemOperationsContext, state => state.enqueued);
  return useMemo(() => new Set(operations.flatMap(({ tablePath, undoOf }) => (undoOf ? [] : tablePath))), [operations]);
}
