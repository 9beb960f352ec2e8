import { useCallback, useState } from 'react';
import type { StoredValue } from './StoredValue';

/** A remembered value as it was when the component came; what others store meanwhile does not disturb it. */
export function useStoredValue<T>(stored: StoredValue<T>): [value: T, setValue: (value: T) => void] {
  const [value, setValue] = useState(() => stored.read());
  const change = useCallback(
    (changed: T) => {
      stored.write(changed);
      setValue(changed);
    },
    [stored],
  );
  return [value, change];
}
