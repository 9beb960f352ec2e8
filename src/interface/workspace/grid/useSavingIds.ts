import { useMemo } from 'react';
import { ItemOperationsContext } from '../../state/operations';
import { useStoreSelector } from '../../utils/createReducerContext';

/** The ids of the table's writes that are on their way. */
export function useSavingIds(tablePath: string): ReadonlySet<string> {
  const enqueued = useStoreSelector(ItemOperationsContext, state => state.enqueued);
  return useMemo(() => {
    const saving = enqueued.filter(write => write.isLoading && write.tablePath === tablePath);
    return new Set(saving.map(({ id }) => id));
  }, [enqueued, tablePath]);
}
