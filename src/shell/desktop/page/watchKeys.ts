import { findPressed } from '../../../shared/text/pressedKeys';
import type { Accelerator } from '../types';
import { isLeftToBrowser } from './browserKeys';

/** Hands over accelerators, and keeps the browser from acting on keys of its own. */
export function watchKeys(accelerators: () => readonly Accelerator[], onPress: (pressed: Accelerator) => void): void {
  const isMac = navigator.platform.startsWith('Mac');
  const press = (event: KeyboardEvent) => {
    const accelerator = findPressed(accelerators(), event, isMac);
    if (accelerator) {
      event.stopPropagation();
      onPress(accelerator);
    }
    if (accelerator || !isLeftToBrowser(event, isMac)) event.preventDefault();
  };
  // Before the page: an editor there may use the same keys, or keep the event to itself and so let the browser act.
  window.addEventListener('keydown', press, { capture: true });
}
