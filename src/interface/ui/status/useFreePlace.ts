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

/**
 * The place in the window where the element covers no button and no message of an open dialog or a failure, no entry of
 * a menu, and not the button that is being pressed.
 */
export function useFreePlace(element: RefObject<HTMLElement | null>): Place {
  const [place, setPlace] = useState<Place>(PLACES[0]);
  const follow = useEffectEvent(() => setPlace(findFreePlace(element.current!, place)));
  // Its size changes with what is drawn in it.
  useLayoutEffect(() => follow());
  useEffect(() => {
    const life = new AbortController();
    const sizes = new ResizeObserver(() => follow());
    const listener = () => {
      // A dialog may grow while it is open.
      for (const dialog of document.querySelectorAll('[role=dialog]')) sizes.observe(dialog);
      follow();
    };
    // Every dialog takes the focus when it opens, and gives it back.
    document.addEventListener('focusin', listener, { signal: life.signal });
    addEventListener('resize', listener, { signal: life.signal });
    return () => {
      life.abort();
      sizes.disconnect();
    };
  }, []);
  return place;
}

/**
 * Beside a dialog, it stays at the current place as long as no other is better: somebody may be about to press a button
 * there.
 */
function findFreePlace(element: HTMLElement, current: Place): Place {
  // To measure an empty element would lay out the whole page at every move of the focus.
  if (element.childElementCount === 0) return PLACES[0];
  const { width, height } = element.getBoundingClientRect();
  const controls = document.querySelectorAll(
    '[role=dialog] :is(button, a[href], input, select, [role=alert]):not([data-exiting] *), [role=alert] button, [role=menuitem], button:focus',
  );
  // Its own buttons go wherever it goes: it would flee from them for ever.
  const others = Array.from(controls).filter(control => !element.contains(control));
  // Far down in a long list, each would have to be laid out first.
  const drawn = others.filter(control => control.checkVisibility({ contentVisibilityAuto: true }));
  const areas = drawn.map(control => control.getBoundingClientRect());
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
  const least = Math.min(...covered);
  const isBesideDialog = drawn.some(control => control.closest('[role=dialog]'));
  const stays = isBesideDialog && covered[PLACES.indexOf(current)] === least;
  return stays ? current : PLACES[covered.indexOf(least)]!;
}
