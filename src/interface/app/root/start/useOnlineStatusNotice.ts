import { useEffect } from 'react';
import { notifySuccess, notifyWarning } from '../../../state/Notifications';

/** Tells the user when the network goes away, and when it is back. */
export function useOnlineStatusNotice(): void {
  useEffect(() => {
    const life = new AbortController();
    let wasOffline = !navigator.onLine;

    function onOnline(): void {
      if (wasOffline) notifySuccess('Back online.');
      wasOffline = false;
    }
    function onOffline(): void {
      notifyWarning('You appear to be offline. AWS requests will fail until the connection is restored.');
      wasOffline = true;
    }
    window.addEventListener('online', onOnline, { signal: life.signal });
    window.addEventListener('offline', onOffline, { signal: life.signal });
    return () => life.abort();
  }, []);
}
