import { useEffect, useState } from 'react';
import { useIpcListener } from '../../../utils/useIpcListener';

const SHOWN_KEY = 'SHOW_TUTORIAL';
/** The filter bar has a tour of its own. */
const QUERY_TOUR_KEY = 'SHOW_QUERY_TUTORIAL';

/** Shows a new user around, until the user ends the tour; also after a restart. */
export function GuidedTour() {
  const [isOpen, setOpen] = useState(() => localStorage.getItem(SHOWN_KEY) === '1');
  useIpcListener('UI/RUN_TUTORIAL', () => {
    localStorage.setItem(SHOWN_KEY, '1');
    localStorage.setItem(QUERY_TOUR_KEY, '1');
    setOpen(true);
  });

  useEffect(() => {
    if (!isOpen) return;
    const life = new AbortController();
    const onEnd = () => {
      localStorage.setItem(SHOWN_KEY, '0');
      setOpen(false);
    };
    void import('./startTour').then(({ startTour }) => startTour({ signal: life.signal, onEnd }));
    return () => life.abort();
  }, [isOpen]);
  return null;
}
