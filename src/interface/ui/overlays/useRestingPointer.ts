import { useEffect, useState } from 'react';
import { isKeyboardInput } from './inputModality';

/** Whether a menu was opened with the keyboard and the pointer has not moved since, so that it merely lies there. */
export function useRestingPointer(): boolean {
  const [isResting, setResting] = useState(isKeyboardInput);
  useEffect(() => {
    if (!isResting) return;
    const wake = () => setResting(false);
    document.addEventListener('pointermove', wake);
    return () => document.removeEventListener('pointermove', wake);
  }, [isResting]);
  return isResting;
}
