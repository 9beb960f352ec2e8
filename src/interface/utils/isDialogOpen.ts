/** Whether a dialog waits for the user; one that fades away does not. */
export function isDialogOpen(): boolean {
  const dialogs = document.querySelectorAll('[role="dialog"][aria-modal="true"]');
  return [...dialogs].some(dialog => !dialog.closest('[inert]'));
}
