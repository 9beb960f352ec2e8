/** Select All means what is being edited. Without that a browser would mark every word of the window. */
export function refuseSelectingPage(event: KeyboardEvent): void {
  const { target, key, ctrlKey, metaKey } = event;
  if (key.toLowerCase() !== 'a' || !(ctrlKey || metaKey)) return;
  const isEditable = target instanceof Element && target.closest('input, textarea, [contenteditable]') !== null;
  if (!isEditable) event.preventDefault();
}
