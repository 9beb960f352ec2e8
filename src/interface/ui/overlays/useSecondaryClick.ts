import { useEffect } from 'react';
import { flushSync } from 'react-dom';

/** While a menu is open, a secondary click elsewhere closes it and then counts for whatever lies beneath. */
export function useSecondaryClick(isOpen: boolean, close: () => void) {
  useEffect(() => {
    if (!isOpen) return;
    const onContextMenu = (event: MouseEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      if (event.target instanceof Element && event.target.closest('[data-uui-menu]')) return;
      flushSync(close);
      // In the next frame the focus is back where it was before the menu.
      requestAnimationFrame(() => repeatBeneath(event));
    };
    document.addEventListener('contextmenu', onContextMenu, true);
    return () => document.removeEventListener('contextmenu', onContextMenu, true);
  }, [isOpen, close]);
}

function repeatBeneath({ clientX, clientY, button }: MouseEvent) {
  const repeated = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY, button });
  document.elementFromPoint(clientX, clientY)?.dispatchEvent(repeated);
}
