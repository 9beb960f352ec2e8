/** Whether a dialog waits for the user; one that fades away does not. */
export function isDialogOpen(): boolean {
  return openDialogs().length > 0;
}

/** Whether the element stands in the dialog that lies over all others. */
export function isInTopDialog(element: Element | null): boolean {
  return openDialogs().at(-1)?.contains(element) ?? false;
}

/** In the order in which they lie over each other. */
function openDialogs(): Element[] {
  const dialogs = document.querySelectorAll('[role="dialog"][aria-modal="true"]');
  return [...dialogs].filter(dialog => !dialog.closest('[inert]'));
}
