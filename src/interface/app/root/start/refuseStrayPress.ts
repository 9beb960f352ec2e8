let pressed: EventTarget | null = null;

/**
 * The second press of a double click means what the first one has hit. When that is gone, as a dialog that was closed by
 * it, the press would open whatever lies behind.
 */
export function refuseStrayPress(event: MouseEvent): void {
  if (event.detail <= 1) {
    if (event.type === 'mousedown') pressed = event.target;
  } else if (pressed instanceof Node && !pressed.isConnected) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}
