/*
 * Checks `isLeftToBrowser` against two lists of keys, those the browser may act on and those it
 * must not. `pressOf` turns each short text into a key press, and a row counts for macOS only
 * where it says so. A key that changes sides has to move from one table to the other.
 */
import { expect, test } from 'vitest';
import type { KeyPress } from '../../../shared/text/pressedKeys';
import { isLeftToBrowser } from './browserKeys';

const none = { ctrlKey: false, metaKey: false, shiftKey: false, altKey: false };
const modifiers = { Ctrl: 'ctrlKey', Cmd: 'metaKey', Shift: 'shiftKey', Alt: 'altKey' } as const;

/** Keys such as "Ctrl+Shift+t", on a keyboard with English letters. */
function pressOf(text: string): KeyPress {
  const names = text.split(/\+(?!$)/);
  const key = names.pop()!;
  const held = names.map(name => [modifiers[name as keyof typeof modifiers], true]);
  // Only the letters a to z get a real code; "0" keeps the code "0" instead of Digit0, so Ctrl+0
  // passes by its character.
  return { ...none, ...Object.fromEntries(held), key, code: /^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : key };
}

test.each<{ keys: string; isMac?: boolean; because: string }>([
  {
    keys: 'a A é Shift+End Tab Enter Escape F2 F11 F12 Ctrl+Shift+I Alt Alt+F4 Alt+ArrowDown',
    because: 'no page comes of them',
  },
  {
    keys: 'Ctrl+c Ctrl+v Ctrl+Shift+V Ctrl+z Ctrl+y Ctrl+Shift+Z Ctrl+ArrowLeft Ctrl+Backspace',
    because: 'texts need them',
  },
  { keys: 'Ctrl++ Ctrl+= Ctrl+- Ctrl+0 Ctrl+Shift++', because: 'they zoom' },
  { keys: 'Ctrl+Alt+q Ctrl+Alt+n', because: 'AltGr writes' },
  { keys: 'Ctrl+n Ctrl+f Alt+l Cmd+Alt+i Cmd+Ctrl+f Cmd+ArrowLeft', isMac: true, because: 'macOS has its own' },
])('$keys are left to the browser because $because', ({ keys, isMac = false }) => {
  expect(keys.split(' ').filter(text => !isLeftToBrowser(pressOf(text), isMac))).toEqual([]);
});

test.each<{ keys: string; isMac?: boolean; because: string }>([
  { keys: 'F5 Ctrl+r Ctrl+Shift+R Ctrl+w Ctrl+F4 Alt+ArrowLeft BrowserBack', because: 'the page would be lost' },
  {
    keys: 'F1 F3 F6 F7 Ctrl+f Ctrl+g Ctrl+p Ctrl+s Ctrl+u Ctrl+j Ctrl+h Ctrl+l Alt+d Alt+f',
    because: 'of their dialogs',
  },
  { keys: 'Ctrl+Shift+Delete Ctrl+Shift+N Ctrl+Shift+O Ctrl+Shift+T Shift+Escape', because: 'they open windows' },
  { keys: 'Cmd+n Cmd+w Cmd+Alt+u Cmd+Shift+Backspace Cmd+y Cmd+Shift+J', isMac: true, because: 'it is the same there' },
])('$keys are kept from the browser because $because', ({ keys, isMac = false }) => {
  expect(keys.split(' ').filter(text => isLeftToBrowser(pressOf(text), isMac))).toEqual([]);
});
