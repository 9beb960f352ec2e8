/*
 * Shows one lasting toast for each running bulk update that this page does not follow, driven by
 * the progress messages on the channel. A map from request id to toast id ties the messages of one
 * update together: the first opens the toast, and the one with phase "done" closes it and reloads
 * the table. The returned function ends the listening.
 */
import { parseTablePath } from '../../../shared/text/tablePath';
import { refetchTables } from '../../state/tabs';
import { Button, dismissToast, showToast } from '../../ui';
import { listenIpc } from '../../utils/listenIpc';
import type { PendingServices } from '../pending/PendingServices';
import { isFollowed } from './runBulkUpdate';

/** Tells of updates whose page was closed or loaded anew, lets the user stop them, and shows what they have done. */
export function followLeftUpdates({ channel, tabs }: Pick<PendingServices, 'channel' | 'tabs'>): () => void {
  const toasts = new Map<string, string>();
  const stopListening = listenIpc(channel, 'BULK_UPDATE_PROGRESS', (_event, { requestId, tablePath, phase }) => {
    if (isFollowed(requestId)) return;
    if (phase === 'done') {
      dismissToast(toasts.get(requestId) ?? '');
      toasts.delete(requestId);
      refetchTables(tabs, [tablePath]);
    } else if (!toasts.has(requestId)) {
      // The update itself tells how it ended.
      const cancel = () => channel.invoke('BULK_UPDATE_REQUEST', { action: 'cancel', requestId }).catch(() => {});
      toasts.set(requestId, showRunning(parseTablePath(tablePath).tableName, cancel));
    }
  });
  // Takes the toasts away but cancels nothing: the updates themselves go on.
  return () => {
    for (const toast of toasts.values()) dismissToast(toast);
    stopListening();
  };
}

/**
 * The toast has no time limit, so it must be dismissed by its id. The button just asks for the
 * stop; the toast stays until "done" arrives.
 */
function showRunning(tableName: string, cancel: () => void): string {
  return showToast(
    <>
      {`A bulk edit of ${tableName} is still running, and may change what you edit there.`}
      <Button size="xs" className="mt-2 flex" onClick={cancel}>
        Stop it
      </Button>
    </>,
    { duration: Number.POSITIVE_INFINITY },
  );
}
