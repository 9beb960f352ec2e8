/** What follows the `mousedown` of a press. */
const REST_OF_PRESS = ['pointerup', 'mouseup', 'click', 'dblclick'] as const;

/**
 * The second press of a double click means what the first one has hit. When that is gone, as a dialog that was closed by
 * it, the press would go to whatever has come to its place.
 */
export function refuseStrayPresses(): void {
  let pressed: EventTarget | null = null;
  let isStray = false;
  function refuse(event: Event): void {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  function press(event: MouseEvent): void {
    isStray = event.detail > 1 && pressed instanceof Element && isGone(pressed);
    if (event.detail <= 1) pressed = event.target;
    if (!isStray) return;
    refuse(event);
    // Some controls have begun to act by now.
    event.target?.dispatchEvent(
      new PointerEvent('pointercancel', { bubbles: true, pointerId: 1, pointerType: 'mouse' }),
    );
  }
  addEventListener('mousedown', press, true);
  for (const type of REST_OF_PRESS) {
    // The keyboard's clicks have no detail.
    addEventListener(type, event => isStray && (type !== 'click' || event.detail > 0) && refuse(event), true);
  }
}

/** A hidden element has no boxes. A dialog that fades away lets presses through. */
function isGone(element: Element): boolean {
  return element.getClientRects().length === 0 || element.closest('[data-exiting], [inert]') !== null;
}
