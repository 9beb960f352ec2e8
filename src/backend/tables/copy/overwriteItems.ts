/*
 * Writes candidates in batches of distinct keys and falls back to single puts when a batch is
 * refused as a whole. The order of items with the same key is kept twice: inBatches puts them into
 * successive batches, and OrderedTasks gets the identities of each batch to run those that overlap
 * in turn. The batches share one CopyCounts, and an obstacle in it keeps waiting writes from
 * starting.
 */
import pLimit from 'p-limit';
import { isRetryableError } from '../../../shared/text/failureKind';
import { keyFingerprint, keyOfItem } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { OrderedTasks } from '../items/OrderedTasks';
import { sendInDoubt } from '../items/sendInDoubt';
import { retryWithBackoff } from '../retry';
import type { Candidate, CopyCounts } from './CopyCounts';
import type { CopyOptions } from './copyItems';

const BATCH_SIZE = 25;
const UNPROCESSED = 'UnprocessedItems';

/** Writes each item in the place of whatever has its key. Of several with the same key, the last one stays. */
export async function overwriteItems(
  table: DynamoTable,
  candidates: readonly Candidate[],
  counts: CopyCounts,
  { retry, concurrency = 4 }: CopyOptions,
): Promise<void> {
  const writes = new OrderedTasks();
  const limit = pLimit(concurrency);
  const write = async (batch: readonly Candidate[]) => {
    // Checked when the batch gets its slot and not when it is queued, so an obstacle met by an
    // earlier batch still stops it.
    if (!counts.obstacle) await writeBatch(table, batch, counts, retry);
  };
  // The limit is asked for inside the ordered task. A batch that waits for an earlier one with the
  // same key therefore takes no slot from batches that could run.
  await Promise.all(
    inBatches(candidates).map(batch =>
      writes.run(
        batch.map(({ identity }) => identity),
        () => limit(write, batch),
      ),
    ),
  );
}

/** DynamoDB refuses a batch that names a key twice, so later items with the same key come in later batches. */
function inBatches(candidates: readonly Candidate[]): Candidate[][] {
  // Keys A, A, B become the batches [A1, B] and [A2]; 30 different keys become 25 and 5. What is
  // left over keeps its order, so the last item with a key is also the last to be written. Each
  // round takes at least the first candidate left, which ends the loop.
  const batches: Candidate[][] = [];
  for (let left = candidates; left.length > 0; ) {
    const batch = new Map<string, Candidate>();
    const others: Candidate[] = [];
    for (const candidate of left) {
      if (batch.size < BATCH_SIZE && !batch.has(candidate.identity)) batch.set(candidate.identity, candidate);
      else others.push(candidate);
    }
    batches.push([...batch.values()]);
    left = others;
  }
  return batches;
}

async function writeBatch(
  table: DynamoTable,
  batch: readonly Candidate[],
  counts: CopyCounts,
  retry: CopyOptions['retry'],
): Promise<void> {
  const { tableName } = table;
  // Holds what is not yet written and shrinks with each attempt. A retry sends just the rest, and
  // the catch block below knows which items are still open.
  let pending = batch;
  const send = async (attempt: number) => {
    const writes = pending.map(({ item }) => ({ PutRequest: { Item: item } }));
    const { UnprocessedItems } = await sendInDoubt(pending, () =>
      table.batchWrite({ RequestItems: { [tableName]: writes } }),
    );
    // Unprocessed items come back whole, without their index or identity. Their fingerprint over
    // the key names finds the candidates again, and the names of the first candidate do for the
    // batch because all were mapped to the same schema.
    const keyNames = Object.keys(batch[0]?.key ?? {});
    const unprocessed = new Set(
      (UnprocessedItems[tableName] ?? []).map(({ PutRequest }) =>
        keyFingerprint(keyOfItem(PutRequest?.Item ?? {}, keyNames)),
      ),
    );
    const left = pending.filter(({ identity }) => unprocessed.has(identity));
    // Counted at once, so that a later failure cannot undo it: of 25 items sent with 3 returned,
    // 22 are copied and 3 stay pending.
    counts.addCopied(pending.length - left.length);
    pending = left;
    // The request itself succeeded, so it takes an error to make retryWithBackoff send the rest.
    if (left.length > 0) throw unprocessedError(attempt);
  };
  // When the retries end with a passing failure, it is entered for everything still pending.
  // Another refusal of several items is followed by single puts, one after the other, so that just
  // the items at fault fail.
  try {
    await retryWithBackoff(send, { ...retry, shouldRetry: isRetryable });
  } catch (failure) {
    // One item that cannot be stored makes DynamoDB refuse the others with it.
    if (isRetryable(failure) || pending.length === 1) counts.addFailure(failure, ...pending);
    else for (const candidate of pending) await putAlone(table, candidate, counts, retry);
  }
}

async function putAlone(
  table: DynamoTable,
  candidate: Candidate,
  counts: CopyCounts,
  retry: CopyOptions['retry'],
): Promise<void> {
  // An obstacle met by one single put also stops those after it. A candidate in doubt is still
  // entered as failed, with the obstacle as the reason.
  if (counts.obstacle) {
    if (candidate.isInDoubt) counts.addFailure(counts.obstacle, candidate);
    return;
  }
  try {
    const put = () => table.put({ TableName: table.tableName, Item: candidate.item });
    await retryWithBackoff(() => sendInDoubt([candidate], put), retry);
    counts.addCopied();
  } catch (failure) {
    counts.addFailure(failure, candidate);
  }
}

function unprocessedError(attempts: number): Error {
  const message = `DynamoDB did not process the item after ${attempts} attempts.`;
  return Object.assign(new Error(message), { code: UNPROCESSED });
}

function isRetryable(failure: unknown): boolean {
  return (failure as { code?: unknown }).code === UNPROCESSED || isRetryableError(failure);
}
