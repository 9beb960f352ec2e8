/*
 * Asks the backend for the description of a table while a dialog is visible, and gives back the
 * state of that request: loading, then a table or an error. Request and answer are separate
 * messages, matched by a key that is new for each run of the effect.
 */
import { useEffect, useState } from 'react';
import { platform } from '../../../platform';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { listenIpc } from '../../../utils/listenIpc';
import { newRequestId } from '../../../utils/newRequestId';
import type { DescribedTable } from '../model/tableModel';

export interface LoadedDescription {
  table?: DescribedTable | undefined;
  error?: string | undefined;
  isLoading: boolean;
}

const NOTHING: LoadedDescription = { isLoading: false };

/** The table as it is now. Every opening asks anew; without a path nothing is asked. */
export function useTableDescription(tablePath: string, isVisible: boolean): LoadedDescription {
  const [description, setDescription] = useState(NOTHING);

  useEffect(() => {
    if (!isVisible || !tablePath) return;
    setDescription({ isLoading: true });
    const { channelClient } = platform;
    // No tab has this key, so the answer goes nowhere else.
    const key = newRequestId('infra-codegen');
    const stop = listenIpc(channelClient, 'TABLE_DETAILS_RESULT', (_event, result) => {
      // Answers to other askers come over the same channel.
      if (result.key !== key) return;
      stop();
      setDescription({
        isLoading: false,
        ...(result.Table
          ? { table: { ...result.Table, TTLAttribute: result.TimeToLiveDescription?.AttributeName } }
          : { error: safeErrorMessage(result.error, 'Failed to load the table description.') }),
      });
    });
    // Sent only after the listener is in place, so the answer cannot be missed.
    channelClient.send('TABLE_DETAILS_REQUEST', { tablePath, key });
    // Closing the dialog or changing the path drops the listener, so a late answer cannot
    // overwrite newer state.
    return stop;
  }, [tablePath, isVisible]);

  // The state may still hold an earlier table when the path becomes empty.
  return tablePath ? description : NOTHING;
}
