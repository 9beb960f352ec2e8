import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';

/** Above the bar at the lower edge, whose buttons stay in reach. */
const BAR = 44;
/** Above the last row of a dialog that fills the window. */
const FOOTER = 120;
const EDGE = 16;

/** Beside a dialog, longer words would be broken in one that is narrower. */
const NARROWEST = 220;
const WIDEST = 380;

/** In pixels; the distances are those from the edges of the window. */
type Place = Partial<Record<'left' | 'right' | 'top' | 'bottom' | 'width', number>>;

/** In the order in which they are wanted. */
const PLACES = [
  { right: EDGE, bottom: BAR },
  { right: EDGE, bottom: FOOTER },
  { left: EDGE, bottom: BAR },
  { left: EDGE, bottom: FOOTER },
  { right: EDGE, top: EDGE },
  { left: EDGE, top: EDGE },
] as const satisfies Place[];

/** A dialog that is just opening is a little smaller than it will be. */
const MARGIN = 8;

/**
 * The place in the window where the element covers no button and no message of an open dialog or a failure, no entry of
 * a menu, and not the button that is being pressed. It covers nothing of a dialog that has room beside it.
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
  const size = element.getBoundingClientRect();
  const controls = document.querySelectorAll(
    '[role=dialog] :is(button, a[href], input, select, [role=alert]):not([data-exiting] *), [role=alert] button, [role=menuitem], button:focus',
  );
  // Its own buttons go wherever it goes: it would flee from them for ever.
  const others = Array.from(controls).filter(control => !element.contains(control));
  // Far down in a long list, each would have to be laid out first.
  const drawn = others.filter(control => control.checkVisibility({ contentVisibilityAuto: true }));
  const areas = drawn.map(control => control.getBoundingClientRect());
  const dialog = Array.from(document.querySelectorAll<HTMLElement>('[role=dialog]:not([data-exiting] *)')).at(-1);
  const places = [...PLACES, ...(dialog ? placesBeside(dialog) : [])];
  const costOf = (place: Place) => {
    const isCovered = coveredAt(place, size);
    const isOnDialog = dialog !== undefined && isCovered(dialog.getBoundingClientRect());
    return 2 * areas.filter(isCovered).length + Number(isOnDialog);
  };
  const costs = places.map(costOf);
  const least = Math.min(...costs);
  return dialog && costOf(current) === least ? current : places[costs.indexOf(least)]!;
}

function placesBeside(dialog: HTMLElement): Place[] {
  const { left, right } = dialog.getBoundingClientRect();
  // It grows while it opens.
  const growth = (dialog.offsetWidth - (right - left)) / 2;
  const widthIn = (room: number) => Math.min(WIDEST, Math.floor(room - growth) - 2 * EDGE);
  return [
    { right: EDGE, bottom: BAR, width: widthIn(innerWidth - right) },
    { left: EDGE, bottom: BAR, width: widthIn(left) },
  ].filter(({ width }) => width >= NARROWEST);
}

/** Tells of any area whether something of the size covers it in the place. */
function coveredAt(place: Place, size: DOMRect): (area: DOMRect) => boolean {
  const width = place.width ?? Math.min(WIDEST, innerWidth - 2 * EDGE);
  // The narrower, the higher.
  const height = (size.height * size.width) / width;
  const left = place.left === undefined ? innerWidth - (place.right ?? 0) - width : place.left;
  const top = place.top === undefined ? innerHeight - (place.bottom ?? 0) - height : place.top;
  return area =>
    area.width > 0 &&
    area.right + MARGIN > left &&
    area.left - MARGIN < left + width &&
    area.bottom + MARGIN > top &&
    area.top - MARGIN < top + height;
}
