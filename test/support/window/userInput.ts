/*
 * Turns short descriptions of keys and mouse actions into input events, sent through the session
 * of a page. Each event is awaited before the next is sent, which keeps them in the order of the
 * arguments.
 */
import type { ShellPage } from '../../../src/shell/desktop/types';

const MODIFIERS = { Alt: 1, Control: 2, Meta: 4, Shift: 8 };
/**
 * A named key must stand here, or pressKeys takes the code of its first letter: Tab would get 84,
 * that of T.
 */
const KEY_CODES: Record<string, number> = {
  Enter: 13,
  Escape: 27,
  ' ': 32,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  F10: 121,
};

/** Presses and releases keys one after another, such as "Alt", "x" or "Control+Shift+T". */
export async function pressKeys(page: ShellPage, ...presses: string[]): Promise<void> {
  const session = await page.session();
  for (const press of presses) {
    const names = press.split('+');
    const key = names.pop() ?? '';
    // Modifiers are sent only as a sum of bits, without key events of their own: "Control+Shift+T"
    // gives 2 + 8 = 10.
    const modifiers = names.reduce((sum, name) => sum + MODIFIERS[name as keyof typeof MODIFIERS], 0);
    const isLetter = key.length === 1;
    const event = {
      key,
      code: isLetter ? `Key${key.toUpperCase()}` : key,
      modifiers,
      windowsVirtualKeyCode: KEY_CODES[key] ?? key.toUpperCase().charCodeAt(0),
    };
    // The text is what types the character; with a modifier the press must stay a shortcut.
    const text = isLetter && modifiers === 0 ? { text: key } : {};
    await session.send('Input.dispatchKeyEvent', { type: 'keyDown', ...event, ...text });
    await session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...event });
  }
}

export type MouseAction = 'move' | 'press' | 'release';

/** Moves the mouse to a place in the page and uses its left button there. */
export async function moveMouse(page: ShellPage, x: number, y: number, ...actions: MouseAction[]): Promise<void> {
  const session = await page.session();
  for (const action of actions) {
    const type = ({ move: 'mouseMoved', press: 'mousePressed', release: 'mouseReleased' } as const)[action];
    const button = action === 'move' ? 'none' : 'left';
    await session.send('Input.dispatchMouseEvent', { type, x, y, button, clickCount: action === 'move' ? 0 : 1 });
  }
}
