import { type RefObject, useEffect, useState } from 'react';

/** Milliseconds after which nobody aims at a place in the list any more. */
const PAUSE = 10_000;

/** When nobody has used the pointer or the keys in a list: until then, what is sorted by its age keeps its place. */
export function useSteadyTime(list: RefObject<HTMLElement | null>, now: () => number): number {
  const [time, setTime] = useState(now);
  useEffect(() => {
    const life = new AbortController();
    let isInUse = false;
    const keep = () => {
      isInUse = true;
    };
    for (const type of ['pointermove', 'keyup']) list.current?.addEventListener(type, keep, { signal: life.signal });
    const timer = setInterval(() => {
      if (!isInUse) setTime(now());
      isInUse = false;
    }, PAUSE);
    life.signal.addEventListener('abort', () => clearInterval(timer));
    return () => life.abort();
  }, [list, now]);
  return time;
}
