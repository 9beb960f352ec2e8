import type { Accelerator } from '../types';
import { browserActionOf, findAccelerator } from './acceleratorKeys';

/** Reports accelerators that the page leaves alone, and keeps the browser from acting on keys of its own. */
export function watchKeys(accelerators: () => readonly Accelerator[], onPress: (id: string) => void): void {
  const isMac = navigator.platform.startsWith('Mac');
  const act = (event: KeyboardEvent) => {
    const accelerator = findAccelerator(accelerators(), event);
    if (accelerator) onPress(accelerator.id);
    if (accelerator || browserActionOf(event, isMac) !== 'none') event.preventDefault();
  };
  // Before the page, which might keep the event to itself and so let the browser act.
  const guard = (event: KeyboardEvent) => {
    if (browserActionOf(event, isMac) === 'loses page') act(event);
  };
  window.addEventListener('keydown', guard, { capture: true });
  window.addEventListener('keydown', event => {
    if (!event.defaultPrevented) act(event);
  });
}
