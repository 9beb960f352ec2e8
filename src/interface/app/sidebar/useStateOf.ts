import { useState } from 'react';

/** A state that begins anew whenever its owner is another one. */
export function useStateOf<T>(owner: string, create: () => T): [T, (value: T) => void] {
  const [held, setHeld] = useState(() => ({ owner, value: create() }));
  const current = held.owner === owner ? held : { owner, value: create() };
  if (current !== held) setHeld(current);
  return [current.value, value => setHeld({ owner, value })];
}
