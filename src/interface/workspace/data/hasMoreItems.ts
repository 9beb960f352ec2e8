import type { TabRecord } from '../../state/tabs';

/** Whether the table, or what was asked of it, has more items than those that were read. */
export function hasMoreItems({ lastEvaluatedKey, sqlNextToken, lastParamsUsed, stats }: TabRecord): boolean {
  if (lastEvaluatedKey ?? sqlNextToken) return true;
  // Another way of filtering forgets how to read on. The rows are as incomplete as before.
  return !lastParamsUsed && stats?.stopReason !== undefined && stats.stopReason !== 'complete';
}
