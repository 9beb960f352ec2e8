import { isDialogOpen } from '../../utils/isDialogOpen';

/** Lets the keyboard go on in what the selected tab shows, unless a dialog wants it first. */
export function focusSelectedTab(): void {
  if (!isDialogOpen()) findInTab('> main')?.focus();
}

/** The same for the rows of the tab, where it has any. */
export function focusRows(): void {
  const cell = isDialogOpen() ? null : findInTab('[role="gridcell"][data-active]');
  if (cell) cell.focus({ preventScroll: true });
  else focusSelectedTab();
}

function findInTab(selector: string): HTMLElement | null {
  return document.querySelector<HTMLElement>(`[role="tabpanel"]:not([hidden]) ${selector}`);
}
