import { refetchTables } from '../../state/tabs';
import { listenIpc } from '../../utils/listenIpc';
import type { PendingServices } from '../pending/PendingServices';
import { isFollowed } from './runBulkUpdate';

/** Shows what updates have done whose page was closed or loaded anew, when they end. */
export function followLeftUpdates({ channel, tabs }: Pick<PendingServices, 'channel' | 'tabs'>): () => void {
  return listenIpc(channel, 'BULK_UPDATE_PROGRESS', (_event, { requestId, tablePath, phase }) => {
    if (phase === 'done' && !isFollowed(requestId)) refetchTables(tabs, [tablePath]);
  });
}
