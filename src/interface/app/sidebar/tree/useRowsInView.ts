import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import type { RefObject } from 'react';

/** In pixels. */
export const ROW_HEIGHT = 26;

export interface RowsInViewOptions<Row> {
  scrollArea: RefObject<HTMLElement | null>;
  rows: readonly Row[];
  /** Stays in the document when it is scrolled away, so that the keyboard goes on from it. */
  activeIndex: number;
}

/** The rows to draw now, with their places among all, and the height of all of them. */
export function useRowsInView<Row>({ scrollArea, rows, activeIndex }: RowsInViewOptions<Row>) {
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollArea.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 12,
    rangeExtractor: (range: Range) =>
      [...new Set([...defaultRangeExtractor(range), activeIndex])].toSorted((a, b) => a - b),
  });
  const rowsInView = virtualizer.getVirtualItems().flatMap(({ index }) => {
    const row = rows[index];
    return row ? [{ row, index }] : [];
  });
  return { height: rows.length * ROW_HEIGHT, rowsInView };
}
