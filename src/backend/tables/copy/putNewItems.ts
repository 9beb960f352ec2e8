/*
 * Puts each candidate on its own, so that each can be copied, skipped or failed by itself. Writes
 * with the same identity are queued in order: the first may create the item, and the later ones
 * then find it and count as skipped. An obstacle in the shared counts keeps waiting puts from
 * starting.
 */
import pLimit from 'p-limit';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { OrderedTasks } from '../items/OrderedTasks';
import { putNewItem } from '../items/putNewItem';
import { retryWithBackoff } from '../retry';
import type { Candidate, CopyCounts } from './CopyCounts';
import type { CopyOptions } from './copyItems';

/** Writes each item unless the table has one with its key. Of several with the same key, the first is written. */
export async function putNewItems(
  table: DynamoTable,
  candidates: readonly Candidate[],
  counts: CopyCounts,
  { retry, concurrency = 8 }: CopyOptions,
): Promise<void> {
  // The first candidate speaks for all, as they were mapped to one schema. Without candidates no
  // put runs and the name stays unused.
  const [partitionKey = ''] = Object.keys(candidates[0]?.key ?? {});
  async function put(candidate: Candidate): Promise<void> {
    if (counts.obstacle) return;
    try {
      if (await retryWithBackoff(() => putNewItem(table, candidate, partitionKey), retry)) counts.addCopied();
      else counts.addSkipped();
    } catch (failure) {
      counts.addFailure(failure, candidate);
    }
  }
  const writes = new OrderedTasks();
  const limit = pLimit(concurrency);
  await Promise.all(candidates.map(candidate => writes.run([candidate.identity], () => limit(put, candidate))));
}
