/** What had the focus last in each layer of the page (a menu, a dialog, the page beneath), the newest last. */
const lastFocused = new Map<Element, HTMLElement>();

document.addEventListener('focusin', ({ target }) => {
  if (!(target instanceof HTMLElement)) return;
  const layer = target.closest('[role="menu"], [role="dialog"]') ?? document.body;
  lastFocused.delete(layer);
  lastFocused.set(layer, target);
  for (const known of lastFocused.keys()) if (!known.isConnected) lastFocused.delete(known);
});

/**
 * Where the focus is now, and where it goes when that is gone: the entry of a menu that opens a dialog leaves the page
 * with its menu.
 */
export function focusTrail(): HTMLElement[] {
  const isFocused = document.activeElement !== document.body;
  return isFocused ? [...lastFocused.values()].reverse() : [];
}

export function lastFocusedIn(container: HTMLElement): HTMLElement | undefined {
  return [...lastFocused.values()].find(element => container.contains(element));
}

export function returnFocus(trail: HTMLElement[]): void {
  if (focusFirstPossible(trail)) return;
  // A dialog that leaves the page altogether frees the rest of it a moment later.
  queueMicrotask(() => document.activeElement === document.body && focusFirstPossible(trail));
}

function focusFirstPossible(trail: HTMLElement[]): boolean {
  return trail.some(element => {
    element.focus();
    return document.activeElement === element;
  });
}
