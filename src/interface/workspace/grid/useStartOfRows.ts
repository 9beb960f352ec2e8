import { type RefObject, useLayoutEffect, useMemo, useRef } from 'react';
import type { TabRecord } from '../../state/tabs';
import type { GridHandle } from '../../ui';
import { wantedRowsOf } from './rows/wantedRowsOf';

/** Rows that are read again stay where they are; others are read from their beginning. */
export function useStartOfRows({ tablePath, rowsRequest }: TabRecord, grid: RefObject<GridHandle | null>): void {
  const wanted = useMemo(() => wantedRowsOf({ tablePath, rowsRequest }), [tablePath, rowsRequest]);
  const shown = useRef(wanted);
  useLayoutEffect(() => {
    if (wanted !== shown.current) grid.current?.showFirstRow();
    shown.current = wanted;
  }, [wanted, grid]);
}
