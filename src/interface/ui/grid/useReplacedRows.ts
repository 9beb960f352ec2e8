import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { isJustNow } from '../actions/reactionTime';
import type { GridWindow } from './gridWindow';
import type { GridRows } from './types';

/**
 * Knows the places in view that have got another row so lately that a click may be aimed at the one before.
 * Rows that come to an empty place count at once.
 */
export function useReplacedRows(
  scroller: RefObject<HTMLElement | null>,
  rowKeys: GridRows<string> | undefined,
  { firstRow, endRow }: Pick<GridWindow, 'firstRow' | 'endRow'>,
) {
  const lastKeys = useRef(rowKeys);
  const replacedAt = useRef(new Map<number, number>());
  const acceptedAt = useRef<number>(undefined);
  useLayoutEffect(() => {
    const before = lastKeys.current;
    lastKeys.current = rowKeys;
    if (!before || !rowKeys || before === rowKeys) return;
    for (let index = firstRow; index < endRow; index++) {
      const key = before.at(index);
      if (key !== undefined && key !== rowKeys.at(index)) replacedAt.current.set(index, performance.now());
    }
  }, [rowKeys, firstRow, endRow]);

  // What comes to stand over the grid moves all rows, and takes their room.
  const gridMovedAt = useRef<number>(undefined);
  useEffect(() => {
    const element = scroller.current!;
    let top: number | undefined;
    let formerTop: number | undefined;
    const sizes = new ResizeObserver(() => {
      // One that comes back from behind another tab has moved under nobody's pointer.
      const next = element.clientHeight > 0 ? element.getBoundingClientRect().top : undefined;
      if (next === top) return;
      if (isJustNow(acceptedAt.current)) {
        top = next;
        return;
      }
      // Nobody has aimed at the rows where they stood for an instant, as when a query begins and ends.
      const isBack = next === formerTop && isJustNow(gridMovedAt.current);
      if (top !== undefined && next !== undefined) gridMovedAt.current = isBack ? undefined : performance.now();
      formerTop = top;
      top = next;
    });
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [scroller]);

  return {
    isReplaced: (rowIndex: number) => isJustNow(gridMovedAt.current) || isJustNow(replacedAt.current.get(rowIndex)),
    /** The user has asked for the rows that have come now, and for what comes over them. */
    acceptAll: () => {
      replacedAt.current.clear();
      gridMovedAt.current = undefined;
      acceptedAt.current = performance.now();
    },
    /** The user knows what is there now. */
    accept: (rowIndex = -1) => {
      replacedAt.current.delete(rowIndex);
    },
  };
}
