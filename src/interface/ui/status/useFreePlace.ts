import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';

/** Above the bar at the lower edge, whose buttons stay in reach. */
const BAR = 44;
/** Above the last row of a dialog that fills the window. */
const FOOTER = 120;
const EDGE = 16;

/** In the order in which they are wanted. */
const PLACES = [
  { right: EDGE, bottom: BAR },
  { right: EDGE, bottom: FOOTER },
  { left: EDGE, bottom: BAR },
  { left: EDGE, bottom: FOOTER },
  { right: EDGE, top: EDGE },
  { left: EDGE, top: EDGE },
] as const satisfies CSSProperties[];

type Place = (typeof PLACES)[number];

/** A dialog that is just opening is a little smaller than it will be. */
const MARGIN = 8;

/** The place in the window where the element covers no button and no message of an open dialog, or of a failure. */
export function useFreePlace(element: RefObject<HTMLElement | null>): Place {
  const [place, setPlace] = useState<Place>(PLACES[0]);
  const follow = useEffectEvent(() => setPlace(findFreePlace(element.current!.getBoundingClientRect())));
  // Its size changes with what is drawn in it.
  useLayoutEffect(() => follow());
  useEffect(() => {
    const life = new AbortController();
    const listener = () => follow();
    // Every dialog takes the focus when it opens, and gives it back.
    document.addEventListener('focusin', listener, { signal: life.signal });
    addEventListener('resize', listener, { signal: life.signal });
    return () => life.abort();
  }, []);
  return place;
}

function findFreePlace({ width, height }: DOMRect): Place {
  if (height === 0) return PLACES[0];
  const controls = document.querySelectorAll(
    '[role=dialog] :is(button, a[href], input, select, [role=alert]):not([data-exiting] *), [role=alert] button',
  );
  const areas = Array.from(controls, control => control.getBoundingClientRect());
  const covered = PLACES.map(place => {
    const left = 'left' in place ? place.left : innerWidth - place.right - width;
    const top = 'top' in place ? place.top : innerHeight - place.bottom - height;
    return areas.filter(
      area =>
        area.width > 0 &&
        area.right + MARGIN > left &&
        area.left - MARGIN < left + width &&
        area.bottom + MARGIN > top &&
        area.top - MARGIN < top + height,
    ).length;
  });
  return PLACES[covered.indexOf(Math.min(...covered))]!;
}
