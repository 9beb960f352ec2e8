import type { Accelerator } from '../types';
import { findAccelerator, isLeftToBrowser, isRedoKey } from './acceleratorKeys';
import { isTextField } from './isTextField';

/** Reports accelerators, and keeps the browser from acting on keys of its own. */
export function watchKeys(accelerators: () => readonly Accelerator[], onPress: (id: string) => void): void {
  const isMac = navigator.platform.startsWith('Mac');
  const press = (event: KeyboardEvent) => {
    const isForText = isRedoKey(event, isMac) && isTextField(event.composedPath()[0]);
    const accelerator = isForText ? undefined : findAccelerator(accelerators(), event);
    if (accelerator) {
      event.stopPropagation();
      onPress(accelerator.id);
    }
    if (accelerator || !isLeftToBrowser(event, isMac)) event.preventDefault();
  };
  // Before the page: an editor there may use the same keys, or keep the event to itself and so let the browser act.
  window.addEventListener('keydown', press, { capture: true });
}
