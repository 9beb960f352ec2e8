import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';

/** Above the bar at the lower edge, whose buttons stay in reach. */
const BAR = 44;
const EDGE = 16;

/** In the order in which they are wanted. */
const CORNERS = [
  { right: EDGE, bottom: BAR },
  { left: EDGE, bottom: BAR },
  { right: EDGE, top: EDGE },
  { left: EDGE, top: EDGE },
] as const satisfies CSSProperties[];

type Corner = (typeof CORNERS)[number];

/** A dialog that is just opening is a little smaller than it will be. */
const MARGIN = 8;

/** The corner of the window in which the element covers nothing that an open dialog offers. */
export function useFreeCorner(element: RefObject<HTMLElement | null>): Corner {
  const [corner, setCorner] = useState<Corner>(CORNERS[0]);
  const place = useEffectEvent(() => setCorner(findFreeCorner(element.current!.getBoundingClientRect())));
  // Its size changes with what is drawn in it.
  useLayoutEffect(() => place());
  useEffect(() => {
    const life = new AbortController();
    const follow = () => place();
    // Every dialog takes the focus when it opens, and gives it back.
    document.addEventListener('focusin', follow, { signal: life.signal });
    addEventListener('resize', follow, { signal: life.signal });
    return () => life.abort();
  }, []);
  return corner;
}

function findFreeCorner({ width, height }: DOMRect): Corner {
  if (height === 0) return CORNERS[0];
  const controls = document.querySelectorAll('[role=dialog] :is(button, a[href], input, select):not([data-exiting] *)');
  const areas = Array.from(controls, control => control.getBoundingClientRect());
  const covered = CORNERS.map(corner => {
    const left = 'left' in corner ? corner.left : innerWidth - corner.right - width;
    const top = 'top' in corner ? corner.top : innerHeight - corner.bottom - height;
    return areas.filter(
      area =>
        area.width > 0 &&
        area.right + MARGIN > left &&
        area.left - MARGIN < left + width &&
        area.bottom + MARGIN > top &&
        area.top - MARGIN < top + height,
    ).length;
  });
  return CORNERS[covered.indexOf(Math.min(...covered))]!;
}
