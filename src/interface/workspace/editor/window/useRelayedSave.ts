/*
 * Sends a save to the main window and waits for the answer with the same `requestId`. An answer or
 * the timer ends the wait through `finish`, which makes room for the next save.
 */
import { useEffect, useRef, useState } from 'react';
import type { SaveItemRequest } from '../../../../shared/protocol/windows';
import { platform } from '../../../platform';
import { randomId } from '../../../utils/randomId';
import { useIpcListener } from '../../../utils/useIpcListener';

const PATIENCE = 15_000;

/** Saves through the main window, one item at a time. This window is closed as soon as that has worked. */
export function useRelayedSave() {
  // A ref and not state, so that a second call before the next render already sees the pending
  // save.
  const pending = useRef<{ requestId: string; timer: number }>(undefined);
  const [isSaving, setSaving] = useState(false);
  const [saveError, setSaveError] = useState<string>();

  function finish(error?: string) {
    clearTimeout(pending.current?.timer);
    pending.current = undefined;
    setSaving(false);
    setSaveError(error);
  }

  // An answer without an id is taken for the pending save. An empty error text gets the general
  // one.
  useIpcListener('SAVE_ITEM_RESULT', ({ requestId, success, error }) => {
    // The answer to a save that was given up.
    if (requestId !== undefined && requestId !== pending.current?.requestId) return;
    finish(success ? undefined : error || 'Saving the item failed.');
  });
  useEffect(() => () => clearTimeout(pending.current?.timer), []);

  return {
    isSaving,
    saveError,
    clearError: () => setSaveError(undefined),
    save(request: Omit<SaveItemRequest, 'requestId'>) {
      if (pending.current) return;
      const requestId = randomId(2);
      const timer = window.setTimeout(
        () =>
          finish(
            "The main Sorvanta window did not confirm the save. Check the table's pending changes there before saving again.",
          ),
        PATIENCE,
      );
      // Set before sending, so that even an immediate answer finds its id here.
      pending.current = { requestId, timer };
      setSaveError(undefined);
      setSaving(true);
      platform.channelClient.send('SAVE_ITEM', { ...request, requestId });
    },
  };
}
