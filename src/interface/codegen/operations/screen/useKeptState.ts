import { type Dispatch, type SetStateAction, useEffect, useState } from 'react';

/** By where it was filled in, as long as the window lives. */
const kept = new Map<string, unknown>();

/** A state that is there again when its screen comes back, after the user has looked at another table. */
export function useKeptState<T>(place: string, initial: () => T): [T, Dispatch<SetStateAction<T>>] {
  const [state, setState] = useState(() => (kept.has(place) ? (kept.get(place) as T) : initial()));
  useEffect(() => void kept.set(place, state), [place, state]);
  return [state, setState];
}
