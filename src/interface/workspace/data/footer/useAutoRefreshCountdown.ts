import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';

interface CountdownOptions {
  isEnabled: boolean;
  /** In seconds. */
  interval: number;
  /** The countdown begins anew when it changes. */
  resetKey: string;
  /** Nothing to refresh yet, or a moment in which it would disturb. */
  isPaused: boolean;
  refetch: () => void;
}

/** Refreshes again and again while the page is in view. Gives the seconds that are left. */
export function useAutoRefreshCountdown({ isEnabled, interval, resetKey, isPaused, refetch }: CountdownOptions) {
  const period = Math.max(1, Math.floor(interval) || 1);
  const start = JSON.stringify([isEnabled, period, resetKey]);
  const [countdown, setCountdown] = useState({ start, left: period });
  const left = countdown.start === start ? countdown.left : period;
  const isVisible = useSyncExternalStore(subscribeToVisibility, () => document.visibilityState !== 'hidden');
  const isCounting = isEnabled && !isPaused && isVisible;

  const tick = useEffectEvent(() => {
    if (left > 1) {
      setCountdown({ start, left: left - 1 });
    } else {
      setCountdown({ start, left: period });
      refetch();
    }
  });
  useEffect(() => {
    if (!isCounting) return undefined;
    const timer = setInterval(() => tick(), 1000);
    return () => clearInterval(timer);
  }, [isCounting]);

  return { secondsLeft: left, isCounting };
}

function subscribeToVisibility(onChange: () => void): () => void {
  document.addEventListener('visibilitychange', onChange);
  return () => document.removeEventListener('visibilitychange', onChange);
}
