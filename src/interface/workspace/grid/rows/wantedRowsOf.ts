import { lastReadOf, type TabRecord } from '../../../state/tabs';

/** The same text as long as a tab shows the same rows, however often and in whatever portions they are read. */
export function wantedRowsOf({ tablePath, rowsRequest }: Pick<TabRecord, 'tablePath' | 'rowsRequest'>): string {
  const { operationType, params, sql } = rowsRequest ?? {};
  const isForward = operationType !== 'QUERY' || params?.ScanIndexForward !== false;
  const anyWay = { Limit: undefined, ReturnConsumedCapacity: undefined, ScanIndexForward: undefined };
  return JSON.stringify([tablePath, sql, { ...params, ...anyWay }, isForward]);
}

/** Whether the tab still shows the rows of another query than the one that is being answered. */
export function isAwaitingOtherRows(tab: TabRecord): boolean {
  return tab.isDataLoading && wantedRowsOf({ ...tab, rowsRequest: lastReadOf(tab) }) !== wantedRowsOf(tab);
}
