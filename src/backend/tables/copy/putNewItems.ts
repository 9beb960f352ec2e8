import pLimit from 'p-limit';
import { attributeValuesEqual } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { storedItemOf } from '../conflictReport/decodeStoredItem';
import { OrderedTasks } from '../items/OrderedTasks';
import { sendInDoubt } from '../items/sendInDoubt';
import { retryWithBackoff } from '../retry';
import type { Candidate, CopyCounts } from './CopyCounts';
import type { CopyOptions } from './copyItems';
import { isConditionFailure } from './toItemError';

/** Writes each item unless the table has one with its key. Of several with the same key, the first is written. */
export async function putNewItems(
  table: DynamoTable,
  candidates: readonly Candidate[],
  counts: CopyCounts,
  { retry, concurrency = 8 }: CopyOptions,
): Promise<void> {
  const [partitionKey = ''] = Object.keys(candidates[0]?.key ?? {});
  async function put(candidate: Candidate): Promise<void> {
    if (counts.obstacle) return;
    const putNew = () =>
      table.put({
        TableName: table.tableName,
        Item: candidate.item,
        ConditionExpression: 'attribute_not_exists(#pk)',
        ExpressionAttributeNames: { '#pk': partitionKey },
      });
    try {
      await retryWithBackoff(() => sendInDoubt([candidate], putNew), retry);
      counts.addCopied();
    } catch (failure) {
      if (!isConditionFailure(failure)) counts.addFailure(failure, candidate);
      // An earlier attempt got no answer, and yet was carried out.
      else if (candidate.isInDoubt && attributeValuesEqual(storedItemOf(failure), candidate.item)) counts.addCopied();
      else counts.addSkipped();
    }
  }
  const writes = new OrderedTasks();
  const limit = pLimit(concurrency);
  await Promise.all(candidates.map(candidate => writes.run([candidate.identity], () => limit(put, candidate))));
}
