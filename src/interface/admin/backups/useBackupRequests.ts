/*
 * Makes promises out of a pair of one-way channels. Each request gets an id and leaves a callback
 * under it in a map; the listener looks up the id of a result, calls the callback and removes it.
 * An error in the result resolves the promise too, as a value, so callers test which of the two
 * fields is set.
 */
import { useEffect, useState } from 'react';
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import type { BackupsRequest, BackupsResult, BackupsSuccess } from '../../../shared/protocol/tableTools';
import { platform } from '../../platform';
import { randomId } from '../../utils/randomId';
import { useIpcListener } from '../../utils/useIpcListener';

type Action = BackupsRequest['action'];
/** What a request says besides. */
export type BackupDetails<A extends Action> = Omit<
  Extract<BackupsRequest, { action: A }>,
  'action' | 'tablePath' | 'requestId'
>;
type Success<A extends Action> = Extract<BackupsSuccess, { action: A }>;
type Answer<A extends Action> =
  { answer: Success<A>; error?: undefined } | { answer?: undefined; error: ControlPlaneError };

/** Gives a function that asks the backend. What it has not answered when the dialog closes stays unanswered. */
export function useBackupRequests(tablePath: string, isVisible: boolean) {
  const [waiting] = useState(() => new Map<string, (result: BackupsResult) => void>());
  useIpcListener('BACKUPS_RESULT', result => {
    // A result whose id is not in the map, for example after the map was cleared, is passed over.
    waiting.get(result.requestId)?.(result);
    waiting.delete(result.requestId);
  });
  useEffect(() => {
    if (!isVisible) waiting.clear();
  }, [isVisible, waiting]);

  return <A extends Action>(action: A, details: BackupDetails<A>) =>
    new Promise<Answer<A>>(resolve => {
      const requestId = randomId(2);
      // Stored before the send, so that even an immediate result finds its callback.
      waiting.set(requestId, result => {
        resolve(result.error ? { error: result.error } : { answer: result as BackupsSuccess as Success<A> });
      });
      platform.channelClient.send('BACKUPS_REQUEST', { ...details, action, tablePath, requestId } as BackupsRequest);
    });
}
