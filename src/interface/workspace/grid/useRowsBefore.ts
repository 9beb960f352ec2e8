import { type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { Item } from '../../../shared/values';
import type { RowsRequest, TabRecord } from '../../state/tabs';
import type { GridHandle, GridRows } from '../../ui';

interface ShownRows {
  request: string | undefined;
  rows: GridRows<Item>;
  attributesList: TabRecord['attributesList'];
}

/**
 * What the same request has brought the last time, while it is read again page by page. Without it, everything behind
 * the first page would be gone for a moment, and with it the user's place. Other rows are read from their beginning.
 */
export function useRowsBefore(
  { rowsRequest, attributesList, isDataLoading, isStreaming }: TabRecord,
  rows: GridRows<Item>,
  grid: RefObject<GridHandle | null>,
): ShownRows | undefined {
  const request = useMemo(() => rowsRequest && wantedRowsOf(rowsRequest), [rowsRequest]);
  const isFetching = isDataLoading || isStreaming;
  const [last, setLast] = useState<ShownRows>();
  if (!isFetching && (last?.rows !== rows || last.request !== request)) setLast({ request, rows, attributesList });

  const shownRequest = useRef(request);
  useLayoutEffect(() => {
    if (request !== shownRequest.current) grid.current?.showFirstRow();
    shownRequest.current = request;
  }, [request, grid]);

  return isFetching && last?.request === request ? last : undefined;
}

/** The same text for requests that differ only in how their rows are sent. */
function wantedRowsOf({ operationType, params, sql }: RowsRequest): string {
  const isForward = operationType !== 'QUERY' || params?.ScanIndexForward !== false;
  const anyWay = { Limit: undefined, ReturnConsumedCapacity: undefined, ScanIndexForward: undefined };
  return JSON.stringify([sql, { ...params, ...anyWay }, isForward]);
}
