import { useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react';
import type { TabRecord } from '../../state/tabs';
import { wantedRowsOf } from './rows/wantedRowsOf';

/** Rows that are read again stay where they are. Before others are drawn, the function shows their beginning. */
export function useStartOfRows({ tablePath, rowsRequest }: TabRecord, showStart: () => void): void {
  const wanted = useMemo(() => wantedRowsOf({ tablePath, rowsRequest }), [tablePath, rowsRequest]);
  const shown = useRef(wanted);
  const start = useEffectEvent(showStart);
  useLayoutEffect(() => {
    if (wanted !== shown.current) start();
    shown.current = wanted;
  }, [wanted]);
}
