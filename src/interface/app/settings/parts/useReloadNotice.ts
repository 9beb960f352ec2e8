import { useEffect, useState } from 'react';

/** Whether a setting waits for the next load of the profiles, and the function that says so. */
export function useReloadNotice(): [isWaiting: boolean, setWaiting: (isWaiting: true) => void] {
  const [isWaiting, setWaiting] = useState(false);
  // The page is hidden while the profiles load, which ends its effects.
  useEffect(() => () => setWaiting(false), []);
  return [isWaiting, setWaiting];
}
