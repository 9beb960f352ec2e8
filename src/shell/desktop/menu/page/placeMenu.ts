/** Pixels that stay free between a menu and the window's edge, and between a menu and its button. */
const EDGE = 6;
const GAP = 4;
/** The inner edge of a menu: a submenu covers some of it, and starts so much higher than its entry. */
const PADDING = 5;

/** Puts a menu where it belongs: below its button or beside its entry, and always within the window. */
export function placeMenu(menu: HTMLElement, opener: DOMRect, side: 'below' | 'beside'): void {
  const { width, height } = menu.getBoundingClientRect();
  const right = opener.right + PADDING - GAP;
  const hasRoom = right + width <= innerWidth - EDGE;
  const left = side === 'below' ? opener.left : hasRoom ? right : opener.left - PADDING + GAP - width;
  const top = side === 'below' ? opener.bottom + GAP : opener.top - PADDING;
  menu.style.left = `${Math.max(EDGE, Math.min(left, innerWidth - EDGE - width))}px`;
  menu.style.top = `${Math.max(EDGE, Math.min(top, innerHeight - EDGE - height))}px`;
}
