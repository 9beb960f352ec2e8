import { parseTablePath } from '../../../shared/text/tablePath';
import { refetchTables } from '../../state/tabs';
import { listenIpc } from '../../utils/listenIpc';
import { noticeUnseenWork } from '../noticeUnseenWork';
import type { PendingServices } from '../pending/PendingServices';
import { isOwnUpdate, isUpdateInView } from './runBulkUpdate';

/** The tables of the updates that run, by the ids of these. */
const running = new Map<string, string>();

export const isBeingUpdated = (tablePath: string) => [...running.values()].includes(tablePath);

/** Tells of updates that nobody watches, as their dialog was closed or their page loaded anew. */
export function followLeftUpdates({ channel, tabs }: Pick<PendingServices, 'channel' | 'tabs'>): () => void {
  const notices = new Map<string, () => void>();
  const stopListening = listenIpc(channel, 'BULK_UPDATE_PROGRESS', (_event, { requestId, tablePath, phase }) => {
    if (phase === 'done') {
      running.delete(requestId);
      notices.get(requestId)?.();
      notices.delete(requestId);
      if (!isOwnUpdate(requestId)) refetchTables(tabs, [tablePath]);
      return;
    }
    running.set(requestId, tablePath);
    if (!isUpdateInView(requestId) && !notices.has(requestId)) {
      // The update itself tells how it ended.
      const cancel = () => channel.invoke('BULK_UPDATE_REQUEST', { action: 'cancel', requestId }).catch(() => {});
      const work = `A bulk edit of ${parseTablePath(tablePath).tableName}`;
      // Who has closed the dialog may think that this has stopped it.
      notices.set(requestId, noticeUnseenWork(work, cancel, 0));
    }
  });
  return () => {
    for (const dismiss of notices.values()) dismiss();
    running.clear();
    stopListening();
  };
}
