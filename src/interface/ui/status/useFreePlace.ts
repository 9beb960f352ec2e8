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
  const controls = document.querySelectorAll(
    '[role=dialog] :is(button, a[href], input, select, [role=alert]):not([data-exiting] *), [role=alert] button, [role=menuitem], button:focus',
  );
  // Its own buttons go wherever it goes: it would flee from them for ever. Nobody can press what lies under a dialog.
  const others = Array.from(controls).filter(control => !element.contains(control) && !control.closest('[inert]'));
  // Far down in a long list, each would have to be laid out first.
  const drawn = others.filter(control => control.checkVisibility({ contentVisibilityAuto: true }));
  const areas = drawn.map(control => control.getBoundingClientRect());
  const dialog = Array.from(document.querySelectorAll<HTMLElement>('[role=dialog]:not([data-exiting] *)')).at(-1);
  const places = [...PLACES, ...(dialog ? placesBeside(dialog) : [])];
  const heightAt = measureHeights(element, places);
  const costs = places.map(place => {
    const taken = areaAt(place, heightAt(place));
    const isOnDialog = dialog !== undefined && overlap(taken, dialog.getBoundingClientRect());
    // What is cut off cannot be read at all.
    return (
      (taken.top < 0 || taken.bottom > innerHeight ? 1000 : 0) +
      2 * areas.filter(area => overlap(taken, area)).length +
      Number(isOnDialog)
    );
  });
  const least = Math.min(...costs);
  const now = places.findIndex(place => areSame(place, current));
  // The same object, or the element would be drawn again and look for its place for ever.
  return (dialog && costs[now] === least) || now === costs.indexOf(least) ? current : places[costs.indexOf(least)]!;
}

function areSame(a: Place, b: Place): boolean {
  return a.left === b.left && a.right === b.right && a.top === b.top && a.bottom === b.bottom && a.width === b.width;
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

/**
 * The narrower the element, the higher. An estimate would depend on the current place, and two places could each seem better
 * than the other for ever.
 */
function measureHeights(element: HTMLElement, places: readonly Place[]): (place: Place) => number {
  const { width: current } = element.style;
  const heights = new Map<number | undefined, number>();
  for (const { width } of places) {
    if (heights.has(width)) continue;
    element.style.width = width === undefined ? '' : `${width}px`;
    heights.set(width, element.getBoundingClientRect().height);
  }
  element.style.width = current;
  return ({ width }) => heights.get(width) ?? 0;
}

/** What the element takes of the window in a place. */
function areaAt(place: Place, height: number): DOMRect {
  const width = place.width ?? Math.min(WIDEST, innerWidth - 2 * EDGE);
  const left = place.left ?? innerWidth - (place.right ?? 0) - width;
  const top = place.top ?? innerHeight - (place.bottom ?? 0) - height;
  return new DOMRect(left, top, width, height);
}

function overlap(taken: DOMRect, area: DOMRect): boolean {
  return (
    area.width > 0 &&
    area.right + MARGIN > taken.left &&
    area.left - MARGIN < taken.right &&
    area.bottom + MARGIN > taken.top &&
    area.top - MARGIN < taken.bottom
  );
}
