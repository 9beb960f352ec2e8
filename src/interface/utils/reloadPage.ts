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
