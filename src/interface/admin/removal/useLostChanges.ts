import { useContext } from 'react';
import type { ItemOperation } from '../../../shared/protocol/tables';
import { countOf } from '../../../shared/text/countOf';
import { ItemOperationsContext } from '../../state/operations';
import { useStoreSelector } from '../../utils/createReducerContext';

/**
 * The changes that wait for items of a table which is about to lose them. They must end with these items: others with
 * the same keys may come later.
 */
export function useLostChanges(tablePath: string, { withNewItems }: { withNewItems: boolean }) {
  const queue = useContext(ItemOperationsContext.storeContext);
  const isLost = (write: ItemOperation) =>
    write.tablePath === tablePath && !write.isLoading && (withNewItems || !write.isInsert);
  const count = useStoreSelector(ItemOperationsContext, ({ enqueued }) => enqueued.filter(isLost).length);

  function discard(): void {
    const lost = queue.getState().enqueued.filter(isLost);
    if (lost.length > 0) queue.dispatch({ type: 'DISCARD_MANY', ids: lost.map(({ id }) => id) });
  }
  return {
    /** For the warning; empty when there are none. */
    text: count > 0 ? ` ${countOf(count, 'unsaved change')} will be lost as well.` : '',
    discard,
  };
}
