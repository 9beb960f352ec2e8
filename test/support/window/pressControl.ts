/** The codes of the real keys on X11: the browser knows its own shortcuts by nothing else. */
const KEY_CODES = { b: 56, d: 40, h: 43, q: 24, r: 27, s: 39, t: 28, w: 25 };

interface KeyEvent {
  type: 'rawKeyDown' | 'keyUp';
  key: string;
  code: string;
  windowsVirtualKeyCode: number;
  nativeVirtualKeyCode: number;
  modifiers: number;
}

/** Presses Control with a letter as a keyboard does, so that the browser acts on it when the page lets it. */
export async function pressControl(
  session: { send(method: 'Input.dispatchKeyEvent', event: KeyEvent): Promise<unknown> },
  key: keyof typeof KEY_CODES,
): Promise<void> {
  const event = {
    key,
    code: `Key${key.toUpperCase()}`,
    windowsVirtualKeyCode: key.toUpperCase().charCodeAt(0),
    nativeVirtualKeyCode: KEY_CODES[key],
    modifiers: 2,
  };
  await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...event });
  // The window may be gone with the first half.
  await session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...event }).catch(() => {});
}
