import { isDialogOpen } from '../../utils/isDialogOpen';

/** Lets the keyboard go on in what the selected tab shows, unless a dialog wants it first. */
export function focusSelectedTab(): void {
  if (!isDialogOpen()) document.querySelector<HTMLElement>('[role="tabpanel"]:not([hidden]) > main')?.focus();
}
