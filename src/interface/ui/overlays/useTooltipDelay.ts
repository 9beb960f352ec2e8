import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { isKeyboardInput } from './inputModality';

type Phase = 'closed' | 'waiting' | 'open';

/**
 * When a tooltip opens: at once for somebody who moves with the keyboard, after `delay` milliseconds for the pointer.
 * It closes at once, and a wish that ends before the delay opens nothing.
 */
export function useTooltipDelay(delay: number) {
  const [phase, setPhase] = useState<Phase>('closed');

  useEffect(() => {
    if (phase !== 'waiting') return;
    const timer = setTimeout(() => setPhase('open'), delay);
    // The trigger believes its tooltip open and would take the Escape meant for the dialog around it.
    const onKeyDown = () => flushSync(() => setPhase('closed'));
    window.addEventListener('keydown', onKeyDown, true);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('keydown', onKeyDown, true);
    };
  }, [phase, delay]);

  function onWish(isWanted: boolean) {
    if (!isWanted) setPhase('closed');
    else setPhase(delay <= 0 || isKeyboardInput() ? 'open' : 'waiting');
  }

  return { isWanted: phase !== 'closed', isOpen: phase === 'open', onWish };
}
