import { useContext, useState } from 'react';
import type { ItemOperation } from '../../../shared/protocol/tables';
import { countOf } from '../../../shared/text/countOf';
import { parseTablePath } from '../../../shared/text/tablePath';
import { keyOfItem } from '../../../shared/values';
import { platform } from '../../platform';
import { notifyInfo, notifyWarning, withdrawNoticeWhen } from '../../state/Notifications';
import { ItemOperationsContext } from '../../state/operations';
import { getSelectedTab, keyAttributeNames, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useCommand } from '../../utils/useCommand';
import { formatKeyText } from '../../workspace';
import { focusRows } from '../tabs/focusSelectedTab';
import { tellWaitingChanges } from '../tabs/tellWaitingChanges';

const MAX_ITEMS = 10;
const BEING_SAVED = 'Changes are being saved. Discard what is left when that is done.';

export interface PendingChanges {
  /** Writes of the selected tab's table that wait, run or failed. An undo that runs is no change that could be saved. */
  count: number;
  /** Names the first of their items, one on each line: a filter may hide the rows. */
  items: string;
  /** Some of them are on their way to the table. */
  isSaving: boolean;
  /** With the value of a cell that is being edited. */
  save(): void;
  /** Asks first when there are several: the button stands beside the one that saves. */
  discard(): void;
  question: { isVisible: boolean; text: string; onKeep: () => void; onDiscard: () => void };
}

/** The changes of the selected table that are not saved, and the commands that save and discard them. */
export function usePendingChanges(): PendingChanges {
  const tabs = useContext(TabsContext.storeContext);
  const queue = useContext(ItemOperationsContext.storeContext);
  const tablePath = useStoreSelector(TabsContext, state => getSelectedTab(state)?.tablePath ?? '');
  const schema = useStoreSelector(TabsContext, state => getSelectedTab(state)?.schema);
  const enqueued = useStoreSelector(ItemOperationsContext, state => state.enqueued);
  const isPending = (write: ItemOperation) => write.tablePath === tablePath && !write.undoOf;
  const pending = enqueued.filter(isPending);
  const isSaving = pending.some(({ isLoading }) => isLoading);
  const [isAsking, setAsking] = useState(false);
  if (isAsking && (pending.length === 0 || isSaving)) setAsking(false);

  function save(): void {
    // A cell that was being edited has joined them since.
    if (queue.getState().enqueued.some(isPending)) queue.dispatch({ type: 'EXECUTE_ALL', tablePath });
    else tellWaitingChanges({ tabs, queue }, () => true, 'Nothing to save here. ');
  }
  function discard(): void {
    if (pending.length === 0) return;
    if (isSaving) {
      notifyInfo(BEING_SAVED);
      const isSaved = () => !queue.getState().enqueued.some(write => isPending(write) && write.isLoading);
      withdrawNoticeWhen(isSaved, 'info', BEING_SAVED);
      return;
    }
    if (pending.length === 1) {
      discardNow();
      return;
    }
    // The button may be gone when the question gives the keyboard back.
    focusRows();
    setAsking(true);
  }
  function discardNow(): void {
    setAsking(false);
    notifyWarning(`${countOf(pending.length, 'change')} discarded`);
    queue.dispatch({ type: 'DISCARD_MANY', ids: pending.map(({ id }) => id) });
  }
  // The cell that is being edited hears of it, too, and its value joins the changes first.
  useCommand('UI/SAVE_CHANGES', () => queueMicrotask(save));
  useCommand('UI/DISCARD_CHANGES', discard);

  return {
    count: pending.length,
    items: itemsText(pending, keyAttributeNames(schema)),
    isSaving,
    save: () => platform.channelClient.send('UI', 'UI/SAVE_CHANGES'),
    discard,
    question: {
      isVisible: isAsking,
      text: `${countOf(pending.length, 'change')} of ${parseTablePath(tablePath).tableName} would be lost.`,
      onKeep: () => setAsking(false),
      onDiscard: discardNow,
    },
  };
}

function itemsText(writes: readonly ItemOperation[], keyNames: readonly string[]): string {
  const lines = writes.slice(0, MAX_ITEMS).map(({ keyChange, params }) => {
    const item = keyChange?.oldKey ?? ('Item' in params ? params.Item : 'Key' in params ? params.Key : {});
    return formatKeyText(keyOfItem(item, keyNames));
  });
  const others = writes.length - lines.length;
  return [...lines, ...(others > 0 ? [`and ${countOf(others, 'other')}`] : [])].join('\n');
}
