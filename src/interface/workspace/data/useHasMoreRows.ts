import { useEffect, useRef } from 'react';
import type { TabRecord } from '../../state/tabs';
import { wantedRowsOf } from '../grid/rows/wantedRowsOf';
import { hasMoreItems } from './hasMoreItems';

/**
 * Whether the table, or what was asked of it, has more items than those that the tab shows. While they are read again, the
 * earlier ones stay in view.
 */
export function useHasMoreRows(tab: TabRecord): boolean {
  const lastRead = useRef({ rows: '', hasMore: true });
  const rows = wantedRowsOf(tab);
  const isFetching = tab.isDataLoading || tab.isStreaming === true;
  const isReadAgain = isFetching && lastRead.current.rows === rows;
  const hasMore = isReadAgain ? lastRead.current.hasMore : isFetching || hasMoreItems(tab);
  useEffect(() => {
    if (!isFetching) lastRead.current = { rows, hasMore };
  }, [isFetching, rows, hasMore]);
  return hasMore;
}
