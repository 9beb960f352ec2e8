import { useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { useIpcListener } from '../../utils/useIpcListener';

/** Saves on the keys that save changes, as long as these mean the editor. */
export function useSaveKeys(isMeant: () => boolean, save: () => void): void {
  const newestSave = useRef(save);
  useLayoutEffect(() => {
    newestSave.current = save;
  });
  useIpcListener('UI/SAVE_CHANGES', () => {
    if (!isMeant()) return;
    const focused = document.activeElement;
    if (!(focused instanceof HTMLElement)) return save();
    // What is typed in an open entry is taken over first, as on the way to the button.
    flushSync(() => focused.blur());
    newestSave.current();
    if (focused.isConnected) focused.focus({ preventScroll: true });
  });
}
