/*
 * Follows the browser's online and offline events while mounted, and remembers whether the network
 * was gone so that its return is announced once.
 */
import { useEffect } from 'react';
import { notifySuccess, notifyWarning, withdrawNotice } from '../../../state/Notifications';

const OFFLINE = 'You appear to be offline. AWS requests will fail until the connection is restored.';

/** Tells the user when the network goes away, and when it is back. */
export function useOnlineStatusNotice(): void {
  useEffect(() => {
    const life = new AbortController();
    // Starting offline shows no warning here, but the first `online` event still says that the
    // network is back.
    let wasOffline = !navigator.onLine;

    function onOnline(): void {
      // The notice is found by its text, so showing and withdrawing must share the constant.
      withdrawNotice('warning', OFFLINE);
      if (wasOffline) notifySuccess('Back online.');
      wasOffline = false;
    }
    function onOffline(): void {
      notifyWarning(OFFLINE);
      wasOffline = true;
    }
    window.addEventListener('online', onOnline, { signal: life.signal });
    window.addEventListener('offline', onOffline, { signal: life.signal });
    return () => life.abort();
  }, []);
}
