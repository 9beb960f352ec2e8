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

/** Calls back when the page goes after the browser has asked, so that the user knows what goes with it. */
export function whenGivenUp(forget: () => void, signal: AbortSignal): void {
  let isAsked = false;
  const on = (names: readonly string[], listener: (event: Event) => void) => {
    for (const name of names) addEventListener(name, listener, { signal, capture: true });
  };
  // Others only ask whether there are changes. Whoever goes on working has stayed.
  on(['beforeunload'], ({ isTrusted }) => {
    isAsked ||= isTrusted;
  });
  on(['pointerdown', 'keydown'], () => {
    isAsked = false;
  });
  on(['pagehide'], () => isAsked && forget());
}
