import { useEffect, useState } from 'react';

/** Counts the minutes, so that what says how long ago something was is drawn anew with each. */
export function useMinutes(): number {
  const [minutes, setMinutes] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setMinutes(count => count + 1), 60_000);
    return () => clearInterval(timer);
  }, []);
  return minutes;
}
