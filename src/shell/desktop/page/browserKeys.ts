import { type KeyPress, keyName } from '../../../shared/text/pressedKeys';

/** F2 and F8 do nothing in a browser; the others are the menu, full screen and the developer tools. */
const FUNCTION_KEYS = new Set(['f2', 'f8', 'f10', 'f11', 'f12']);
/** The clipboard, Select All, Undo, Redo and zoom; on macOS "m" and "`" are for the system's windows. */
const CONTROL_KEYS = new Set(['a', 'c', 'v', 'x', 'z', 'y', '+', '=', '-', '_', '0', ' ', 'm', '`']);
/** Zoom, Redo, pasting without a format and, on macOS, the window before. */
const CONTROL_SHIFT_KEYS = new Set(['+', '=', '-', '_', 'z', 'v', '~']);
/** With Control and Shift, or Command and Option, they open the developer tools. */
const DEVELOPER_KEYS = new Set(['c', 'i', 'j']);

/**
 * Whether the browser may do what it does with these keys. Each browser has shortcuts of its own, and more with every
 * release, so this names what a program's window needs. All others do nothing but what the page does with them.
 */
export function isLeftToBrowser(press: KeyPress, isMac: boolean): boolean {
  const { ctrlKey, metaKey, shiftKey, altKey } = press;
  const key = keyName(press);
  if (/^f\d+$/.test(key)) return FUNCTION_KEYS.has(key) || (key === 'f4' && altKey);
  if (/^(browser|launch)/.test(key)) return false;
  if (isMac) {
    // Control and Command together are the system's; Y lists the pages that were visited.
    if (!metaKey || ctrlKey) return true;
    return altKey ? DEVELOPER_KEYS.has(key) : key !== 'y' && isWantedWithControl(press);
  }
  // Both together are AltGr, which writes a character.
  if (ctrlKey) return altKey || (shiftKey && DEVELOPER_KEYS.has(key)) || isWantedWithControl(press);
  if (altKey) return isWantedWithAlt(press);
  return !(shiftKey && key === 'escape');
}

function isWantedWithControl(press: KeyPress): boolean {
  const key = keyName(press);
  if (key.length === 1) {
    const isZoomReset = press.code === 'Digit0' && !press.shiftKey;
    return isZoomReset || (press.shiftKey ? CONTROL_SHIFT_KEYS : CONTROL_KEYS).has(key);
  }
  // The others move in texts and lists.
  return key !== 'tab' && !(press.shiftKey && ['delete', 'backspace'].includes(key));
}

function isWantedWithAlt(press: KeyPress): boolean {
  const key = keyName(press);
  // The number pad writes characters by their numbers.
  if (key.length === 1) return key === ' ' || press.code.startsWith('Numpad');
  return !['arrowleft', 'arrowright', 'home'].includes(key);
}
