/** Loads the page anew. The user knows already that unsaved changes go with it, and is not asked once more. */
export function reloadPage(): void {
  addEventListener('beforeunload', event => event.stopImmediatePropagation(), { capture: true });
  location.reload();
}
