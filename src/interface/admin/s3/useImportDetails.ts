/*
 * Polls the state of one import while its dialog is visible. Each answer that is not terminal
 * schedules the next request, so requests never overlap within one run of the effect.
 */
import { useEffect, useState } from 'react';
import type { ImportDetailsResult } from '../../../shared/protocol/transfer';
import { platform } from '../../platform';
import { listenIpc } from '../../utils/listenIpc';
import { newRequestId } from '../../utils/newRequestId';

/**
 * Counted from the arrival of an answer, not from the request.
 */
const POLL_MS = 5_000;

/** How an import is doing, asked again and again until nothing changes any more. Undefined until the first answer. */
export function useImportDetails(importArn: string, profile: string, isVisible: boolean) {
  const [result, setResult] = useState<ImportDetailsResult>();
  useEffect(() => {
    if (!isVisible) return;
    const { channelClient } = platform;
    // Shared by all polls of this run; answers to an earlier run are ignored.
    const requestId = newRequestId('import-details');
    let timer: ReturnType<typeof setTimeout> | undefined;
    const poll = () => channelClient.send('GET_IMPORT_DETAILS', { importArn, profile, requestId });
    const stopListening = listenIpc(channelClient, 'IMPORT_DETAILS_RESULT', (_event, answer) => {
      if (answer.requestId !== requestId) return;
      setResult(answer);
      if (!answer.isTerminal) timer = setTimeout(poll, POLL_MS);
    });
    // Sent after the listener is in place, so that no answer is missed.
    poll();
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [importArn, profile, isVisible]);
  return result;
}
