import { useEffect, useState } from 'react';
import { readMember } from '../../../../shared/text/causes';
import { platform } from '../../../platform';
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
      if (result.key !== key) return;
      stop();
      setDescription({
        isLoading: false,
        ...(result.Table
          ? { table: { ...result.Table, TTLAttribute: result.TimeToLiveDescription?.AttributeName } }
          : { error: messageOf(result.error) }),
      });
    });
    channelClient.send('TABLE_DETAILS_REQUEST', { tablePath, key });
    return stop;
  }, [tablePath, isVisible]);

  return tablePath ? description : NOTHING;
}

function messageOf(error: unknown): string {
  const message = typeof error === 'string' ? error : readMember(error, 'message');
  return typeof message === 'string' && message ? message : 'Failed to load the table description.';
}
