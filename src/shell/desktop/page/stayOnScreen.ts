/** The part of the title bar that must be seen for the user to move the window. */
const GRIP = { width: 100, height: 30 };
/** Milliseconds until a page that does not know its size looks again. */
const PAUSE = 100;

/** The screen on which the window was left may be gone: moves a window that nobody can reach onto the one there is. */
export function stayOnScreen(): void {
  // On a busy machine a page may be loaded before it hears of its size, and would make the window as small as that.
  if (outerWidth === 0) {
    setTimeout(stayOnScreen, PAUSE);
    return;
  }
  const { availLeft, availTop, availWidth, availHeight } = screen as Screen & { availLeft: number; availTop: number };
  const isReachable =
    screenX + outerWidth >= availLeft + GRIP.width &&
    screenX <= availLeft + availWidth - GRIP.width &&
    screenY >= availTop &&
    screenY <= availTop + availHeight - GRIP.height;
  if (isReachable) return;
  const width = Math.min(outerWidth, availWidth);
  const height = Math.min(outerHeight, availHeight);
  resizeTo(width, height);
  moveTo(availLeft + (availWidth - width) / 2, availTop + (availHeight - height) / 2);
}
