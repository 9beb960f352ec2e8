import { type MouseEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { isJustNow } from '../actions/reactionTime';
import type { ShownToast } from './toastStore';

interface Arrival {
  at: number;
  /** Where the pointer was. */
  pointer: Pick<globalThis.MouseEvent, 'clientX' | 'clientY'>;
}

/** Refuses clicks that were aimed at what was there before a toast came under the pointer, or another text into one. */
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
    if (toasts.some(hasCome)) arrival.current = { at: performance.now(), pointer: pointer.current };
    lastToasts.current = toasts;
  }, [toasts]);

  return (event: MouseEvent) => {
    if (event.detail === 0 || !arrival.current || !isJustNow(arrival.current.at)) return;
    // Only now the toasts surely have the place that was found for them.
    const { left, right, top, bottom } = event.currentTarget.getBoundingClientRect();
    const { clientX, clientY } = arrival.current.pointer;
    if (clientX > left && clientX < right && clientY > top && clientY < bottom) event.stopPropagation();
  };
}
