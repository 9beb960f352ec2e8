/*
 * Takes changes out of the queue and shows a toast whose button returns them. The state right
 * after the discard serves as a marker: once the queue holds another state object, the offer ends.
 */
import type { ItemOperation } from '../../../shared/protocol/tables';
import { countOf } from '../../../shared/text/countOf';
import type { ItemOperationsAction, ItemOperationsState } from '../../state/operations';
import { Button, dismissToast, dismissToastWhen, firstClick, showToast } from '../../ui';
import type { Store } from '../../utils/createStore';

const ID = 'discarded changes';

/** Discards changes that wait, and offers them back as long as no other change was made: the button is easily hit. */
export function discardChanges(
  queue: Store<ItemOperationsState, ItemOperationsAction>,
  changes: readonly ItemOperation[],
): void {
  queue.dispatch({ type: 'DISCARD_MANY', ids: changes.map(({ id }) => id) });
  // Must be read after the dispatch. The earlier state would no longer match, and the offer would
  // end at once.
  const left = queue.getState();
  const bringBack = () => {
    dismissToast(ID);
    // With no ids nothing more is discarded; the action only hands the changes back.
    if (queue.getState() === left) queue.dispatch({ type: 'DISCARD_MANY', ids: [], returning: changes });
  };
  showToast(
    <>
      {`${countOf(changes.length, 'change')} discarded`}
      <Button size="xs" className="mt-2 flex" onClick={firstClick(bringBack)}>
        {changes.length === 1 ? 'Bring it back' : 'Bring them back'}
      </Button>
    </>,
    { id: ID, kind: 'warning' },
  );
  dismissToastWhen(() => queue.getState() !== left, ID);
}
