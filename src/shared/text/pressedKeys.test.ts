/*
 * Checks which accelerator a key press finds, across keyboard layouts and modifier keys. An
 * accelerator may name either the character or the physical key, but all four modifiers must agree
 * exactly.
 */
import { expect, test } from 'vitest';
import { findAccelerator, type KeyPress } from './pressedKeys';

const none = { ctrlKey: false, metaKey: false, shiftKey: false, altKey: false };
const control = { ...none, ctrlKey: true };
const plain = { control: true, meta: false, shift: false, alt: false };
/**
 * `BracketLeft` is a physical key code and is compared as it stands; `pagedown` is in lower case
 * because `keyName` lowers what was pressed.
 */
const accelerators = [
  { id: 'new tab', key: 't', ...plain },
  { id: 'previous tab', key: 'BracketLeft', ...plain, shift: true },
  { id: 'next page', key: 'pagedown', ...plain },
];

// The Cyrillic letter lies beyond ASCII, so its code `KeyT` gives "t". The Latin "y" on the same
// key keeps its own meaning. With Shift, the bracket key types "{", so only its code can match.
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
