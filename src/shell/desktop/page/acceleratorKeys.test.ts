/*
 * Checks with made-up key presses which accelerator is found and which keys the browser may act
 * on. The first table gives whole presses, because there the letter and its place on the keyboard
 * must be able to differ. The later two write keys as short texts, which `pressOf` turns into
 * presses, and expect opposite answers of `isLeftToBrowser`.
 */
import { expect, test } from 'vitest';
import type { Accelerator } from '../types';
import { findAccelerator, isLeftToBrowser, type KeyPress } from './acceleratorKeys';

const none = { ctrlKey: false, metaKey: false, shiftKey: false, altKey: false };
const control = { ...none, ctrlKey: true };
/**
 * Control and nothing else. `findAccelerator` compares all four modifiers, so one too many or too
 * few prevents a match.
 */
const plain = { control: true, meta: false, shift: false, alt: false };
const accelerators: Accelerator[] = [
  { id: 'new tab', key: 't', ...plain },
  { id: 'previous tab', key: 'BracketLeft', ...plain, shift: true },
  { id: 'next page', key: 'pagedown', ...plain },
];

test.each<{ press: KeyPress; finds: string | undefined; because: string }>([
  { press: { ...control, key: 't', code: 'KeyT' }, finds: 'new tab', because: 'the letter matches' },
  { press: { ...control, key: 'е', code: 'KeyT' }, finds: 'new tab', because: 'a Cyrillic keyboard has T there' },
  { press: { ...control, key: 'y', code: 'KeyT' }, finds: undefined, because: 'the letter counts, not its place' },
  {
    press: { ...control, shiftKey: true, key: '{', code: 'BracketLeft' },
    finds: 'previous tab',
    because: 'of the code',
  },
  { press: { ...control, key: 'PageDown', code: 'PageDown' }, finds: 'next page', because: 'names ignore case' },
  { press: { ...control, shiftKey: true, key: 'T', code: 'KeyT' }, finds: undefined, because: 'Shift is too much' },
  { press: { ...none, key: 't', code: 'KeyT' }, finds: undefined, because: 'Control is missing' },
])('$press.key finds $finds because $because', ({ press, finds }) => {
  expect(findAccelerator(accelerators, press)?.id).toBe(finds);
});

const modifiers = { Ctrl: 'ctrlKey', Cmd: 'metaKey', Shift: 'shiftKey', Alt: 'altKey' } as const;

/** Keys such as "Ctrl+Shift+t", on a keyboard with English letters. */
function pressOf(text: string): KeyPress {
  // A plus at the very end is the key and no separator: "Ctrl++" gives "Ctrl" and "+".
  const names = text.split(/\+(?!$)/);
  const key = names.pop()!;
  // A name that is not in `modifiers` sets no modifier and raises no error, so a misspelt one
  // would test the bare key.
  const held = names.map(name => [modifiers[name as keyof typeof modifiers], true]);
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
  // Collects the keys with the wrong answer, so a failure names them all.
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
