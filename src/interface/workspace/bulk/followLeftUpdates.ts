import { listenIpc } from '../../utils/listenIpc';
import type { PendingServices } from '../pending/PendingServices';
import { refetchLastQuery } from '../query/run/refetchLastQuery';
import { isFollowed } from './runBulkUpdate';

/** Notices the end of updates whose page was closed or loaded anew: only now it is known all that they did. */
export function followLeftUpdates({ channel, tabs }: Pick<PendingServices, 'channel' | 'tabs'>): () => void {
  return listenIpc(channel, 'BULK_UPDATE_PROGRESS', (_event, { requestId, tablePath, phase }) => {
    if (phase !== 'done' || isFollowed(requestId)) return;
    channel.send('RECENT_WRITES_REQUEST');
    for (const tab of tabs.getState().tabs) {
      if (tab.tablePath === tablePath && tab.data) refetchLastQuery(tab, tabs.dispatch);
    }
  });
}
