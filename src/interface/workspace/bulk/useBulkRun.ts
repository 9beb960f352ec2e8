/*
 * Drives a bulk edit for a dialog and holds its state, which goes from idle to running to
 * finished. Starting sends the request through runBulkUpdate, whose progress feeds the state, the
 * item history and the listeners. At the end the listeners hear the outcome first, then the table
 * is reloaded and the user notified. The run does not depend on the dialog staying open; a ref
 * tells whether someone is still watching.
 */
import { useContext, useEffect, useRef, useState } from 'react';
import type { BulkUpdateProgress, BulkUpdateStart } from '../../../shared/protocol/tableTools';
import { parseTablePath } from '../../../shared/text/tablePath';
import { platform } from '../../platform';
import { keyAttributeNames, refetchTables, type TabRecord, TabsContext } from '../../state/tabs';
import { randomId } from '../../utils/randomId';
import type { NewHistoryEntry } from '../history/itemHistoryReducer';
import { useItemHistory } from '../history/useItemHistory';
import { notifyOutcome } from './bulkOutcome';
import { type BulkOutcome, runBulkUpdate } from './runBulkUpdate';

type Work =
  | { status: 'idle' }
  | { status: 'running'; progress: BulkUpdateProgress }
  | { status: 'finished'; result: BulkOutcome };

export interface BulkRun {
  work: Work;
  /** One that goes on with what the last one has left is undone together with it. */
  start: (
    request: Omit<BulkUpdateStart, 'action' | 'requestId' | 'tablePath'>,
    options: { isContinued: boolean },
  ) => Promise<void>;
  cancel: () => void;
}

interface RunListeners {
  onRecorded: (entries: readonly NewHistoryEntry[]) => void;
  onFinished: (outcome: BulkOutcome) => void;
}

/** Runs a bulk edit. Closing its dialog neither stops it nor loses what it did. */
export function useBulkRun(tab: TabRecord, isVisible: boolean, { onRecorded, onFinished }: RunListeners): BulkRun {
  const { tablePath, schema, place } = tab;
  const tabs = useContext(TabsContext.storeContext);
  const history = useItemHistory(tablePath);
  const [work, setWork] = useState<Work>({ status: 'idle' });
  // A ref, because a run that lasts over several renders would otherwise see the visibility from
  // the moment it started.
  const isWatched = useRef(isVisible);
  // The cleanup also runs on unmount, so a run that outlives its dialog counts as unwatched.
  useEffect(() => {
    isWatched.current = isVisible;
    return () => {
      isWatched.current = false;
    };
  }, [isVisible]);

  const batchId = useRef('');

  async function start(...[request, { isContinued }]: Parameters<BulkRun['start']>): Promise<void> {
    const requestId = `bulk-${randomId(2)}`;
    // A continued run has its own request id but keeps the batch id: after bulk-a, a continuation
    // bulk-b still records under batch bulk-a, which groups both for undo.
    if (!isContinued) batchId.current = requestId;
    // Fills the time until the first message. With 12 keys it shows 0 of 12 as updating; without
    // keys the total is unknown, so it starts at 0 as collecting.
    const nothingYet: BulkUpdateProgress = {
      requestId,
      tablePath,
      phase: request.keys ? 'updating' : 'collecting',
      done: 0,
      total: request.keys?.length ?? 0,
      updated: 0,
      failed: 0,
      skipped: 0,
      cancelled: false,
      changes: [],
    };
    setWork({ status: 'running', progress: nothingYet });
    const result = await runBulkUpdate({ ...request, action: 'update', requestId, tablePath } as BulkUpdateStart, {
      keyNames: keyAttributeNames(schema),
      place,
      batchId: batchId.current,
      record: entries => {
        history.record(entries);
        onRecorded(entries);
      },
      onProgress: progress => setWork({ status: 'running', progress }),
      isInView: () => isWatched.current,
    });
    setWork({ status: 'finished', result });
    // Must come before the reload: a listener such as finish in useBulkPreview notes which rows
    // were loaded before it.
    onFinished(result);
    // Skipped items count too, as they may be gone or changed in the table, and unanswered ones
    // may have been written.
    if (result.updated + result.skipped + result.unanswered > 0) refetchTables(tabs, [tablePath]);
    notifyOutcome(result, parseTablePath(tablePath).tableName, isWatched.current);
  }

  function cancel(): void {
    // Sends the request without touching the state, which stays running until the awaited update
    // returns.
    if (work.status !== 'running') return;
    const { requestId } = work.progress;
    // The update itself tells how it ended.
    platform.channelClient.invoke('BULK_UPDATE_REQUEST', { action: 'cancel', requestId }).catch(() => {});
  }

  return { work, start, cancel };
}
