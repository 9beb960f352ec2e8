import { type RefObject, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import type { HorizontalPart } from './types';

/** The part of the grid that is drawn: a little more than can be seen, so that the arrow keys find the next field. */
export interface VisiblePart extends HorizontalPart {
  readonly firstRow: number;
  readonly endRow: number;
}

const EXTRA_ROWS = 3;
const COLUMN_STEP = 200;

export function useVisiblePart(scroller: RefObject<HTMLElement | null>, rowHeight: number): VisiblePart {
  const [part, setPart] = useState<VisiblePart>({ firstRow: 0, endRow: 40, left: 0, right: 2000 });

  useLayoutEffect(() => {
    const element = scroller.current!;
    const follow = (draw: (change: () => void) => void) => {
      const next = visiblePartOf(element, rowHeight);
      draw(() => setPart(part => (isSamePart(part, next) ? part : next)));
    };
    // Drawn any later, the new rows would miss the frame that shows their place.
    const followAtOnce = () => follow(flushSync);
    const sizes = new ResizeObserver(followAtOnce);
    follow(change => change());
    element.addEventListener('scroll', followAtOnce, { passive: true });
    sizes.observe(element);
    return () => {
      element.removeEventListener('scroll', followAtOnce);
      sizes.disconnect();
    };
  }, [scroller, rowHeight]);

  return part;
}

function visiblePartOf(
  { scrollTop, scrollLeft, clientHeight, clientWidth }: HTMLElement,
  rowHeight: number,
): VisiblePart {
  return {
    firstRow: Math.max(0, Math.floor(scrollTop / rowHeight) - EXTRA_ROWS),
    endRow: Math.ceil((scrollTop + clientHeight) / rowHeight) + EXTRA_ROWS,
    left: (Math.floor(scrollLeft / COLUMN_STEP) - 1) * COLUMN_STEP,
    right: (Math.ceil((scrollLeft + clientWidth) / COLUMN_STEP) + 1) * COLUMN_STEP,
  };
}

function isSamePart(a: VisiblePart, b: VisiblePart): boolean {
  return a.firstRow === b.firstRow && a.endRow === b.endRow && a.left === b.left && a.right === b.right;
}
