/*
 * Waits for the first storage failure and turns it into one warning, provided that the component
 * is still mounted by then.
 */
import { useEffect } from 'react';
import { notifyWarning } from '../../../state/Notifications';
import { firstStorageFailure } from '../../../utils/storage/browserStorage';

/** Tells the user once when the page can remember nothing more. */
export function useFullStorageNotice(): void {
  useEffect(() => {
    const life = new AbortController();
    void firstStorageFailure.then(() => {
      // A promise cannot be unsubscribed from, so the callback stays attached after unmounting and
      // checks the signal instead.
      if (life.signal.aborted) return;
      notifyWarning(
        "Sorvanta's storage is full or blocked. You can go on working, but settings and histories that change now may be gone after a restart. Clearing the change history of a large table makes room.",
      );
    });
    return () => life.abort();
  }, []);
}
