import { useContext } from 'react';
import { countOf } from '../../../shared/text/countOf';
import { parseTablePath } from '../../../shared/text/tablePath';
import { platform } from '../../platform';
import { notifyInfo, notifyWarning } from '../../state/Notifications';
import { ItemOperationsContext } from '../../state/operations';
import { getSelectedTab, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useCommand } from '../../utils/useCommand';

export interface PendingChanges {
  /** Writes of the selected tab's table that wait, run or failed. An undo that runs is no change that could be saved. */
  count: number;
  /** Some of them are on their way to the table. */
  isSaving: boolean;
  /** With the value of a cell that is being edited. */
  save(): void;
  discard(): void;
}

/** The changes of the selected table that are not saved, and the commands that save and discard them. */
export function usePendingChanges(): PendingChanges {
  const queue = useContext(ItemOperationsContext.storeContext);
  const tablePath = useStoreSelector(TabsContext, state => getSelectedTab(state)?.tablePath ?? '');
  const enqueued = useStoreSelector(ItemOperationsContext, state => state.enqueued);
  const pending = enqueued.filter(operation => operation.tablePath === tablePath && !operation.undoOf);
  const isSaving = pending.some(({ isLoading }) => isLoading);

  function save(): void {
    // A cell that was being edited has joined them since.
    const waiting = queue.getState().enqueued.filter(({ undoOf }) => !undoOf);
    queue.dispatch({ type: 'EXECUTE_ALL', tablePath });
    const others = waiting.filter(({ isLoading }) => !isLoading);
    if (others.length === 0 || waiting.some(write => write.tablePath === tablePath)) return;
    const names = new Set(others.map(write => parseTablePath(write.tablePath).tableName));
    notifyInfo(`Nothing to save here. Changes of ${[...names].join(', ')} still wait: open that table to save them.`);
  }
  function discard(): void {
    if (pending.length === 0) return;
    if (isSaving) {
      notifyInfo('Changes are being saved. Discard what is left when that is done.');
      return;
    }
    notifyWarning(`${countOf(pending.length, 'change')} discarded`);
    queue.dispatch({ type: 'DISCARD_MANY', ids: pending.map(({ id }) => id) });
  }
  // The cell that is being edited hears of it, too, and its value joins the changes first.
  useCommand('UI/SAVE_CHANGES', () => queueMicrotask(save));
  useCommand('UI/DISCARD_CHANGES', discard);

  return { count: pending.length, isSaving, save: () => platform.channelClient.send('UI', 'UI/SAVE_CHANGES'), discard };
}
