import type {
  BulkUpdateChange,
  BulkUpdateProgress,
  BulkUpdateResult,
  BulkUpdateStart,
} from '../../../shared/protocol/tableTools';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import { platform } from '../../platform';
import { safeErrorMessage } from '../../platform/safeErrors';
import type { TabRecord } from '../../state/tabs';
import { keepPageWhile } from '../../utils/keepPage';
import { listenIpc } from '../../utils/listenIpc';
import { historyEntriesFromOperation } from '../history/historyEntriesFromOperation';
import { changesNothing, type NewHistoryEntry } from '../history/itemHistoryReducer';

export interface BulkOutcome extends BulkUpdateResult {
  /** How many of the updated items were already as the edit leaves them. */
  unchanged: number;
  /** How many of them did not exist any more. */
  created: number;
  /** Keys of the items that are as they were and can be sent again. */
  left: readonly Item[];
}

interface RunOptions extends Pick<TabRecord, 'place'> {
  keyNames: readonly string[];
  /** Of its entries in the history. */
  batchId: string;
  /** Told of the updated items as they come, so that what cuts the update off leaves them in the history. */
  record: (entries: readonly NewHistoryEntry[]) => void;
  onProgress: (progress: BulkUpdateProgress) => void;
  /** Whether the user sees how the update goes. */
  isInView: () => boolean;
}

/** The updates that this page sent and whose end it awaits. */
const running = new Map<string, Pick<RunOptions, 'isInView'>>();

export const isOwnUpdate = (requestId: string) => running.has(requestId);
export const isUpdateInView = (requestId: string) => running.get(requestId)?.isInView() ?? false;

/** Sends a bulk update and follows it to its end, whatever becomes of the dialog. Never fails. */
export async function runBulkUpdate(
  request: BulkUpdateStart,
  { keyNames, place, batchId, record, onProgress, isInView }: RunOptions,
): Promise<BulkOutcome> {
  const { channelClient } = platform;
  running.set(request.requestId, { isInView });
  let last: Pick<BulkUpdateProgress, 'total' | 'updated' | 'failed' | 'skipped'> = {
    total: 0,
    updated: 0,
    failed: 0,
    skipped: 0,
  };
  const left: Item[] = [];
  let unchanged = 0;
  let created = 0;
  const stopListening = listenIpc(channelClient, 'BULK_UPDATE_PROGRESS', (_event, progress) => {
    if (progress.requestId !== request.requestId) return;
    last = progress;
    for (const key of progress.left ?? []) left.push(key);
    const entries = progress.changes.flatMap(change =>
      entriesOfChange(request, change, keyNames).map(entry => ({ ...entry, batchId, ...(place && { place }) })),
    );
    unchanged += entries.filter(changesNothing).length;
    created += entries.filter(({ before }) => !before).length;
    record(entries);
    onProgress(progress);
  });
  try {
    const answer = keepPageWhile(() => channelClient.invoke('BULK_UPDATE_REQUEST', request));
    return { ...((await answer) as BulkUpdateResult), unchanged, created, left };
  } catch (failure) {
    const { total, updated, failed, skipped } = last;
    const error = { code: 'IPC_ERROR', message: safeErrorMessage(failure) };
    const { requestId } = request;
    const counts = { total, updated, failed, skipped, unanswered: 0 };
    return { requestId, ...counts, unchanged, created, failures: [], cancelled: false, durationMs: 0, error, left: [] };
  } finally {
    running.delete(request.requestId);
    stopListening();
  }
}

function entriesOfChange(
  request: BulkUpdateStart,
  { id, key, before }: BulkUpdateChange,
  keyNames: readonly string[],
): NewHistoryEntry[] {
  const { tablePath, requestId, UpdateExpression, ExpressionAttributeNames, ExpressionAttributeValues } = request;
  const { tableName: TableName } = parseTablePath(tablePath);
  const write = {
    tablePath,
    id,
    source: 'bulk',
    operationType: 'UPDATE',
    params: { TableName, Key: key, UpdateExpression, ExpressionAttributeNames, ExpressionAttributeValues },
    result: { Attributes: before },
  } as const;
  return historyEntriesFromOperation(write, keyNames, requestId).map(entry => ({ ...entry, id }));
}
