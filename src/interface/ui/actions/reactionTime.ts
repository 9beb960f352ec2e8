import { useCallback, useLayoutEffect, useRef } from 'react';

/** Milliseconds that somebody needs to see that something else has come to the place they aim at. */
export const REACTION_TIME = 500;

/** Tells whether the value has changed so lately that a press may be aimed at what was there before. */
export function useHasJustChanged(value: unknown): () => boolean {
  const last = useRef({ value, changedAt: Number.NEGATIVE_INFINITY });
  useLayoutEffect(() => {
    if (last.current.value !== value) last.current = { value, changedAt: performance.now() };
  }, [value]);
  return useCallback(() => performance.now() - last.current.changedAt < REACTION_TIME, []);
}
