import type { Accelerator } from '../types';

/** What of a keyboard event counts. */
export type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'altKey'>;

/** With Control, or Command on macOS, the browser reloads or closes the window or opens another one. */
const LOSING_KEYS = new Set(['r', 'w', 'n', 't', 'f4']);
/** With them it shows a page of its own or a dialog that has no use here. */
const IDLE_KEYS = new Set(['o', 'p', 'u', 'j', 'h']);

export function findAccelerator(accelerators: readonly Accelerator[], press: KeyPress): Accelerator | undefined {
  return accelerators.find(
    ({ key, control, meta, shift, alt }) =>
      control === press.ctrlKey &&
      meta === press.metaKey &&
      shift === press.shiftKey &&
      alt === press.altKey &&
      (key === press.code || key === keyName(press)),
  );
}

export type BrowserAction = 'loses page' | 'is useless' | 'none';

/** What the browser would do with these keys if nobody kept it from it. */
export function browserActionOf(press: KeyPress, isMac: boolean): BrowserAction {
  const key = keyName(press);
  if (key === 'f5') return 'loses page';
  // AltGr arrives as Control and Alt together and writes a character.
  if (!(isMac ? press.metaKey : press.ctrlKey) || press.altKey) return 'none';
  if (LOSING_KEYS.has(key)) return 'loses page';
  return IDLE_KEYS.has(key) ? 'is useless' : 'none';
}

/** On a keyboard without Latin letters, the letter that stands at the same place on one with them. */
function keyName({ key, code }: KeyPress): string {
  const isForeignLetter = key.length === 1 && key > '\u007f' && /^Key[A-Z]$/.test(code);
  return (isForeignLetter ? code.slice(3) : key).toLowerCase();
}
