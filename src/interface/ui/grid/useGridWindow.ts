import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { afterNextFrame } from '../../utils/afterNextFrame';
import { EXTRA_ROWS, type GridShape, type GridWindow, isSameWindow, type View, viewOf, windowOf } from './gridWindow';

/** Where the last grid stood. A new one mostly takes its place, and is drawn without asking for its size. */
let lastView: View | undefined;

/** Follows the part of the grid that can be seen. */
export function useGridWindow(
  scroller: RefObject<HTMLElement | null>,
  content: Omit<GridShape, 'extraRows'>,
): GridWindow {
  // The user waits for the first frame of a grid, which does without the rows that nobody sees.
  const [extraRows, setExtraRows] = useState(lastView ? 0 : EXTRA_ROWS);
  useEffect(() => afterNextFrame(() => setExtraRows(EXTRA_ROWS)), []);
  const shape = { ...content, extraRows };
  const [view, setView] = useState<View>(() => ({ height: 0, width: 0, ...lastView, top: 0, left: 0 }));
  const shown = windowOf(view, shape);
  const newest = useRef({ view, shape, shown });
  useLayoutEffect(() => {
    const { view } = newest.current;
    newest.current = { view, shape, shown };
    // While a few rows or columns were all there was, nobody noticed that the grid had grown or moved.
    if (!isSameWindow(windowOf(view, shape), shown)) setView(view);
  });

  useLayoutEffect(() => {
    const element = scroller.current!;
    function follow(draw: (change: () => void) => void): void {
      const { shape, shown } = newest.current;
      const next = viewOf(element);
      newest.current.view = next;
      if (next.height > 0) lastView = next;
      if (!isSameWindow(windowOf(next, shape), shown)) draw(() => setView(next));
    }
    // Drawn any later, the new rows would miss the frame that shows their place.
    const followAtOnce = () => follow(flushSync);
    // It also reports the size that a new grid begins with, before that is painted.
    const sizes = new ResizeObserver(followAtOnce);
    if (!lastView) follow(change => change());
    element.addEventListener('scroll', followAtOnce, { passive: true });
    sizes.observe(element);
    return () => {
      element.removeEventListener('scroll', followAtOnce);
      sizes.disconnect();
    };
  }, [scroller]);

  return shown;
}
