/** The browser takes back the last change of the whole page, also in a field where the user no longer is. */
export function refuseDistantUndo(event: InputEvent): void {
  if (event.inputType.startsWith('history') && event.target !== document.activeElement) event.preventDefault();
}
