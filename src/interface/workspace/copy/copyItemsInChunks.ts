import type { CopyItemsRequest, CopyItemsResult } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { platform } from '../../platform';
import { safeErrorMessage } from '../../platform/safeErrors';
import { doTableWork } from '../../state/tableWork';

const MAX_ITEMS = 100;

/** In characters of JSON: a message of a browser may hold 16 MB, and its text takes several times as much. */
const MAX_LENGTH = 2_000_000;

type CopyRequest = Extract<CopyItemsRequest, { action: 'copy' }>;

const NOTHING_COPIED: CopyItemsResult = { copied: 0, skipped: 0, failed: [], durationMs: 0 };

/** Copies items a part at a time, until one part fails as a whole. Never fails itself. */
export function copyItemsInChunks(
  { items, ...request }: CopyRequest,
  onProgress: (done: number) => void,
): Promise<CopyItemsResult> {
  return doTableWork('copy', request.targetTablePath, async () => {
    let total = NOTHING_COPIED;
    let done = 0;
    for (const chunk of chunksOf(items)) {
      total = mergeCopyResults(total, await invokeCopyItems({ ...request, items: chunk }), done);
      done += chunk.length;
      onProgress(done);
      if (total.error) break;
    }
    return total;
  });
}

async function invokeCopyItems(request: CopyRequest): Promise<CopyItemsResult> {
  try {
    return (await platform.channelClient.invoke('COPY_ITEMS_REQUEST', request)) as CopyItemsResult;
  } catch (failure) {
    const error = { code: 'NO_ANSWER', message: safeErrorMessage(failure) };
    const failed = request.items.map((_item, index) => ({ index, key: {}, error, isUnanswered: true as const }));
    return { ...NOTHING_COPIED, failed, error };
  }
}

/** The failures of the part get their places among all items. */
export function mergeCopyResults(total: CopyItemsResult, part: CopyItemsResult, offset: number): CopyItemsResult {
  const failed = part.failed.map(failure => ({ ...failure, index: failure.index + offset }));
  return {
    copied: total.copied + part.copied,
    skipped: total.skipped + part.skipped,
    failed: [...total.failed, ...failed],
    durationMs: total.durationMs + part.durationMs,
    error: total.error ?? part.error,
  };
}

export function* chunksOf(items: readonly Item[]): Generator<Item[]> {
  let chunk: Item[] = [];
  let length = 0;
  for (const item of items) {
    const itemLength = JSON.stringify(item).length;
    if (chunk.length === MAX_ITEMS || (chunk.length > 0 && length + itemLength > MAX_LENGTH)) {
      yield chunk;
      chunk = [];
      length = 0;
    }
    chunk.push(item);
    length += itemLength;
  }
  if (chunk.length > 0) yield chunk;
}
