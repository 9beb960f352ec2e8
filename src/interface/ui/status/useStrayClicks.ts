import { type MouseEvent, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { REACTION_TIME } from '../actions/reactionTime';
import type { ShownToast } from './toastStore';

/** Refuses clicks that were aimed at what was there before a toast came under the pointer, or another text into one. */
export function useStrayClicks(region: RefObject<HTMLElement | null>, toasts: readonly ShownToast[]) {
  const pointer = useRef({ clientX: 0, clientY: 0 });
  useEffect(() => {
    const follow = ({ clientX, clientY }: globalThis.MouseEvent) => {
      pointer.current = { clientX, clientY };
    };
    addEventListener('mousemove', follow, true);
    return () => removeEventListener('mousemove', follow, true);
  }, []);

  const last = useRef({ toasts, cameAt: Number.NEGATIVE_INFINITY });
  useLayoutEffect(() => {
    const known = new Map(last.current.toasts.map(toast => [toast.id, toast]));
    // A text without buttons may count on all the time.
    const hasCome = (toast: ShownToast) =>
      known.get(toast.id) !== toast && (!known.has(toast.id) || typeof toast.content !== 'string');
    const { left, right, top, bottom } = region.current!.getBoundingClientRect();
    const { clientX, clientY } = pointer.current;
    const isUnderPointer = clientX > left && clientX < right && clientY > top && clientY < bottom;
    const isStray = isUnderPointer && toasts.some(hasCome);
    last.current = { toasts, cameAt: isStray ? performance.now() : last.current.cameAt };
  }, [region, toasts]);

  return (event: MouseEvent) => {
    if (event.detail > 0 && performance.now() - last.current.cameAt < REACTION_TIME) event.stopPropagation();
  };
}
