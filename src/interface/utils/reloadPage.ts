/** The user knows that unsaved changes go with the page. The program raises it too. */
export const CHANGES_GIVEN_UP = 'changesgivenup';

/** Loads the page anew. The user knows already that unsaved changes go with it, and is not asked once more. */
export function reloadPage(): void {
  addEventListener('beforeunload', event => event.stopImmediatePropagation(), { capture: true });
  dispatchEvent(new Event(CHANGES_GIVEN_UP));
  location.reload();
}

/** Whether the page would ask before it closes. */
export function hasUnsavedChanges(): boolean {
  return !dispatchEvent(new Event('beforeunload', { cancelable: true }));
}

/** In milliseconds: so long a page lives at most when the user has let it go. */
const LAST_MOMENTS = 2000;

/** Calls back when the page goes after the browser has asked, so that the user knows what goes with it. */
export function whenGivenUp(forget: () => void, signal: AbortSignal): void {
  let isAsked = false;
  const on = (names: readonly string[], listener: (event: Event) => void) => {
    for (const name of names) addEventListener(name, listener, { signal, capture: true });
  };
  const stay = () => {
    isAsked = false;
  };
  on(['beforeunload'], ({ isTrusted }) => {
    // Others only ask whether there are changes.
    if (!isTrusted) return;
    isAsked = true;
    // No timer ends before the question is answered.
    setTimeout(() => setTimeout(stay, LAST_MOMENTS));
  });
  on(['pointerdown', 'keydown'], stay);
  on(['pagehide'], () => isAsked && forget());
}
