/** Loads the page anew. The user knows already that unsaved changes go with it, and is not asked once more. */
export function reloadPage(): void {
  addEventListener('beforeunload', event => event.stopImmediatePropagation(), { capture: true });
  location.reload();
}

/** Whether the page would ask before it closes. */
export function hasUnsavedChanges(): boolean {
  return !dispatchEvent(new Event('beforeunload', { cancelable: true }));
}
