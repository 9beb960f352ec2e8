/**
 * Decides whether a key press may pause a stream. The selectors are matched with closest, so a
 * press on an icon inside a button counts as the button's own.
 */
const EDITABLE_OR_INTERACTIVE = [
  '[contenteditable]:not([contenteditable="false"])',
  'input, textarea, select, button, a, summary',
  ...[
    'button',
    'checkbox',
    'combobox',
    'link',
    'listbox',
    'menuitem',
    'menuitemcheckbox',
    'menuitemradio',
    'option',
    'radio',
    'slider',
    'spinbutton',
    'switch',
    'tab',
    'textbox',
  ].map(role => `[role="${role}"]`),
].join();

/** Whether the key press is the Space bar, and nothing on the page has another use for it. */
export function isPauseKey(event: KeyboardEvent): boolean {
  const { key, code, repeat, defaultPrevented, altKey, ctrlKey, metaKey, shiftKey, target } = event;
  // A key held down sends repeats, which must not count as further presses.
  if ((key !== ' ' && code !== 'Space') || repeat || defaultPrevented) return false;
  if (altKey || ctrlKey || metaKey || shiftKey) return false;
  if (target instanceof Element && target.closest(EDITABLE_OR_INTERACTIVE)) return false;
  // An open dialog blocks the key wherever the focus is.
  return !document.querySelector('[aria-modal="true"], [role="dialog"], dialog[open]');
}
