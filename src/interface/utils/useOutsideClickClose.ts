import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';

/**
 * Calls `onClose` on every click outside the popover, before any control handles it.
 * A click on the button that opens and closes the popover is left to that button: give it `btnRef`.
 */
export function useOutsideClickClose<P extends HTMLElement = HTMLDivElement, B extends HTMLElement = HTMLButtonElement>(
  onClose: () => void,
): { ref: RefObject<P | null>; btnRef: RefObject<B | null> } {
  const ref = useRef<P>(null);
  const btnRef = useRef<B>(null);
  const onClick = useEffectEvent(({ target }: MouseEvent) => {
    const isInside = [ref, btnRef].some(({ current }) => target instanceof Node && current?.contains(target));
    if (ref.current && !isInside) onClose();
  });

  useEffect(() => {
    const listener = (event: MouseEvent) => onClick(event);
    document.addEventListener('click', listener, true);
    return () => document.removeEventListener('click', listener, true);
  }, []);

  return { ref, btnRef };
}
