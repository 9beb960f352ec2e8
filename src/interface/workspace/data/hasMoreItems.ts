import type { TabRecord } from '../../state/tabs';

/** Whether the table, or what was asked of it, has more items than those that were read. */
export function hasMoreItems(tab: TabRecord): boolean {
  // Another request, or another way of filtering, forgets how to read on. The rows are as incomplete as before.
  return canReadOn(tab) || (tab.hasMore ?? false);
}

export function canReadOn({ lastEvaluatedKey, sqlNextToken, lastParamsUsed }: TabRecord): boolean {
  return lastParamsUsed !== undefined && (lastEvaluatedKey ?? sqlNextToken) !== undefined;
}
