import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { type RefObject, useCallback, useState } from 'react';
import { flushSync } from 'react-dom';
import type { FormRow } from './formRows';

/** In pixels. Long texts and open entries make a row higher. */
const ROW_HEIGHT = 28;

interface FormRows {
  rows: readonly FormRow[];
  /** Of the row that is being edited. */
  openId: string | undefined;
}

/** The rows to draw now. One of them is active: the one that has the focus, or had it last. */
export function useFormRowsInView(scrollArea: RefObject<HTMLElement | null>, { rows, openId }: FormRows) {
  const [lastActive, setActive] = useState(0);
  const activeIndex = Math.min(lastActive, rows.length - 1);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollArea.current,
    getItemKey: index => rows[index]?.id ?? index,
    estimateSize: () => ROW_HEIGHT,
    overscan: 12,
    // The first rows are there at once: one of them gets the focus when a dialog opens.
    initialRect: { width: 0, height: ROW_HEIGHT },
    // These stay when they are scrolled away, and with them the focus and what is typed there.
    rangeExtractor: (range: Range) => {
      const openIndex = rows.findIndex(({ id }) => id === openId);
      const indexes = new Set([...defaultRangeExtractor(range), activeIndex, openIndex]);
      return [...indexes].filter(index => index >= 0).toSorted((a, b) => a - b);
    },
  });

  /** Moves the focus to a row, or to the nearest that there is. */
  const moveTo = useCallback(
    (wanted: number) => {
      const index = Math.max(0, Math.min(wanted, virtualizer.options.count - 1));
      flushSync(() => setActive(index));
      virtualizer.scrollToIndex(index);
      scrollArea.current?.querySelector<HTMLElement>(`[data-index="${index}"]`)?.focus({ preventScroll: true });
    },
    [virtualizer, scrollArea],
  );

  return {
    activeIndex,
    setActive,
    moveTo,
    height: virtualizer.getTotalSize(),
    measureRow: virtualizer.measureElement,
    rowsInView: virtualizer.getVirtualItems().flatMap(({ index, start }) => {
      const row = rows[index];
      return row ? [{ row, index, top: start }] : [];
    }),
  };
}
