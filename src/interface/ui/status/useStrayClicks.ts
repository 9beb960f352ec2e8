import { type MouseEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { isJustNow } from '../actions/reactionTime';
import type { ShownToast } from './toastStore';

interface Arrival {
  at: number;
  /** Where the pointer was. */
  pointer: Pick<globalThis.MouseEvent, 'clientX' | 'clientY'>;
  /** Otherwise a toast has only moved there. */
  isNew: boolean;
}

const CLOSE_BUTTON = '[aria-label="Close notification"]';

/**
 * Refuses clicks that were aimed at what was there before a toast came under the pointer, or another text into one. When
 * one goes, the others move. To close them one after the other does no harm.
 */
export function useStrayClicks(toasts: readonly ShownToast[]) {
  const pointer = useRef({ clientX: 0, clientY: 0 });
  useEffect(() => {
    const follow = ({ clientX, clientY }: globalThis.MouseEvent) => {
      pointer.current = { clientX, clientY };
    };
    addEventListener('mousemove', follow, true);
    return () => removeEventListener('mousemove', follow, true);
  }, []);

  const lastToasts = useRef(toasts);
  const arrival = useRef<Arrival>(undefined);
  useLayoutEffect(() => {
    const known = new Map(lastToasts.current.map(toast => [toast.id, toast]));
    // A text without buttons may count on all the time.
    const hasCome = (toast: ShownToast) =>
      known.get(toast.id) !== toast && (!known.has(toast.id) || typeof toast.content !== 'string');
    const hasLeft = lastToasts.current.some(({ id }) => toasts.every(toast => toast.id !== id));
    const isNew = toasts.some(hasCome);
    if (hasLeft || isNew) arrival.current = { at: performance.now(), pointer: pointer.current, isNew };
    lastToasts.current = toasts;
  }, [toasts]);

  return (event: MouseEvent) => {
    if (event.detail === 0 || !arrival.current || !isJustNow(arrival.current.at)) return;
    const isClosing = event.target instanceof Element && event.target.closest(CLOSE_BUTTON) !== null;
    if (isClosing && !arrival.current.isNew) return;
    // Only now the toasts surely have the place that was found for them.
    const { left, right, top, bottom } = event.currentTarget.getBoundingClientRect();
    const { clientX, clientY } = arrival.current.pointer;
    if (clientX > left && clientX < right && clientY > top && clientY < bottom) event.stopPropagation();
  };
}
