/*
 * Draws a virtual list whose rows are empty boxes, placed by their offset in a container as tall
 * as the whole list. It takes the same props as the full table, so the page can show either, and
 * hands out a function that makes the list longer.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { useEffect, useRef, useState } from 'react';
import type { FullTableProps } from './FullTable';

/** The least that a list of that length can draw: rows with nothing in them. */
export function EmptyList({ rowCount, onReady }: FullTableProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const [count, setCount] = useState(rowCount);
  // Rows are never measured, so the estimate is their height: 100,000 rows make 2,600,000 pixels.
  const rows = useVirtualizer({ count, getScrollElement: () => scroller.current, estimateSize: () => 26 });
  useEffect(() => {
    // Adding to the current count, not the one of this render, keeps pages that arrive before the
    // next render.
    onReady(itemCount => setCount(count => count + itemCount));
  }, [onReady]);
  return (
    <div ref={scroller} data-scrolls className="min-h-0 flex-1 overflow-auto">
      <div className="relative" style={{ height: rows.getTotalSize(), width: 44_000 }}>
        {rows.getVirtualItems().map(({ key, start, size }) => (
          <div key={key} className="absolute w-full border-line border-b" style={{ top: start, height: size }} />
        ))}
      </div>
    </div>
  );
}
