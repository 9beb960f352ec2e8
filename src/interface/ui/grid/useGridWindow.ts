import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { type GridShape, type GridWindow, isSameWindow, type View, viewOf, windowOf } from './gridWindow';

/** Follows the part of the grid that can be seen. */
export function useGridWindow(scroller: RefObject<HTMLElement | null>, shape: GridShape): GridWindow {
  const [view, setView] = useState<View>({ top: 0, left: 0, height: 0, width: 0 });
  const shown = windowOf(view, shape);
  const newest = useRef({ shape, shown });
  useLayoutEffect(() => {
    newest.current = { shape, shown };
  });

  useLayoutEffect(() => {
    const element = scroller.current!;
    function follow(draw: (change: () => void) => void): void {
      const { shape, shown } = newest.current;
      const next = viewOf(element);
      if (!isSameWindow(windowOf(next, shape), shown)) draw(() => setView(next));
    }
    // Drawn any later, the new rows would miss the frame that shows their place.
    const onScroll = () => follow(flushSync);
    const sizes = new ResizeObserver(() => follow(change => change()));
    follow(change => change());
    element.addEventListener('scroll', onScroll, { passive: true });
    sizes.observe(element);
    return () => {
      element.removeEventListener('scroll', onScroll);
      sizes.disconnect();
    };
  }, [scroller]);

  return shown;
}
