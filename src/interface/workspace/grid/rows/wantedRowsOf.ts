import { lastReadOf, type TabRecord } from '../../../state/tabs';
import { requestedItems } from '../../rowSource';

/** The same text as long as a tab shows the same rows, however often and in whatever portions they are read. */
export function wantedRowsOf({ tablePath, rowsRequest }: Pick<TabRecord, 'tablePath' | 'rowsRequest'>): string {
  const isBackward = rowsRequest?.operationType === 'QUERY' && rowsRequest.params?.ScanIndexForward === false;
  return JSON.stringify([tablePath, requestedItems(rowsRequest), isBackward]);
}

/** Whether the tab still shows the rows of another query than the one that is being answered. */
export function isAwaitingOtherRows(tab: TabRecord): boolean {
  return tab.isDataLoading && wantedRowsOf({ ...tab, rowsRequest: lastReadOf(tab) }) !== wantedRowsOf(tab);
}
