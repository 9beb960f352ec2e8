import { useState } from 'react';

/** A switch that the page remembers as "1" or "0"; off until somebody has switched it on. */
export function useStoredFlag(key: string): [isOn: boolean, setOn: (isOn: boolean) => void] {
  const [isOn, setOn] = useState(() => localStorage.getItem(key) === '1');
  return [
    isOn,
    changed => {
      localStorage.setItem(key, changed ? '1' : '0');
      setOn(changed);
    },
  ];
}
