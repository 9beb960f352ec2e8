import { useCallback, useLayoutEffect, useRef } from 'react';

/** Milliseconds that somebody needs to see that something else has come to the place they aim at. */
const REACTION_TIME = 500;

/** Whether this happened so lately that a press may be aimed at what was there before. Takes what `performance.now` gave. */
export function isJustNow(time: number | undefined, duration = REACTION_TIME): boolean {
  return time !== undefined && performance.now() - time < duration;
}

/** Tells whether the value has changed just now. */
export function useHasJustChanged(value: unknown, duration?: number): () => boolean {
  const last = useRef<{ value: unknown; changedAt?: number }>({ value });
  useLayoutEffect(() => {
    if (last.current.value !== value) last.current = { value, changedAt: performance.now() };
  }, [value]);
  return useCallback(() => isJustNow(last.current.changedAt, duration), [duration]);
}
