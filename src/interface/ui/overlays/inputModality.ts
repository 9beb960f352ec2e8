let lastInput: 'keyboard' | 'pointer' = 'pointer';

const pointerEvents = ['pointerdown', 'pointermove', 'mousedown', 'mousemove', 'touchstart'];

// In the capture phase, so that the answer is up to date before any control handles the event.
document.addEventListener('keydown', () => (lastInput = 'keyboard'), true);
for (const type of pointerEvents) document.addEventListener(type, () => (lastInput = 'pointer'), true);

/** Whether the user's most recent input was a key press. */
export function isKeyboardInput(): boolean {
  return lastInput === 'keyboard';
}
