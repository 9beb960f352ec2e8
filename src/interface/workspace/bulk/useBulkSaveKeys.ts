import { type RefObject, useContext, useEffect, useRef } from 'react';
import { notifyInfo, withdrawNotice } from '../../state/Notifications';
import { ItemOperationsContext } from '../../state/operations';
import { isInTopDialog } from '../../utils/isDialogOpen';
import { useSaveKeys } from '../editor/useSaveKeys';

interface BulkSaveOptions {
  tablePath: string;
  /** What the button is called that applies the edit; nothing while there is no edit to apply. */
  applyLabel: string | undefined;
}

/**
 * The keys that save changes: they save those that the dialog wants out of the way. The edit itself takes its button, since
 * it may change thousands of items. Gives the ref of an element in the dialog.
 */
export function useBulkSaveKeys({ tablePath, applyLabel }: BulkSaveOptions): RefObject<HTMLDivElement | null> {
  const content = useRef<HTMLDivElement>(null);
  const queue = useContext(ItemOperationsContext.storeContext);
  const howToApply = applyLabel && `Press "${applyLabel}" to save this bulk edit.`;
  useSaveKeys(
    () => isInTopDialog(content.current),
    () => {
      const isWaiting = queue.getState().enqueued.some(write => write.tablePath === tablePath && !write.isLoading);
      if (isWaiting) queue.dispatch({ type: 'EXECUTE_ALL', tablePath });
      else if (howToApply) notifyInfo(howToApply);
    },
  );
  useEffect(() => (howToApply ? () => withdrawNotice('info', howToApply) : undefined), [howToApply]);
  return content;
}
