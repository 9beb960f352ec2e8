/*
 * Runs one connection test at a time through the backend: start sends a request under a new id,
 * and the reply with that id brings the results and ends the test.
 */
import { useState } from 'react';
import type { EndpointTestResult } from '../../../../shared/protocol/connections';
import { platform } from '../../../platform';
import { newRequestId } from '../../../utils/newRequestId';
import { getSetting } from '../../../utils/SettingsProvider';
import { useIpcListener } from '../../../utils/useIpcListener';
import { textsOf } from '../../profiles/textsOf';

export interface ConnectionTest {
  isTesting: boolean;
  /** Of the last test. */
  results: readonly EndpointTestResult[];
  start(): void;
  clearResults(): void;
}

/** Asks the local databases of the settings whether they answer. */
export function useConnectionTest(): ConnectionTest {
  const [requestId, setRequestId] = useState('');
  const [isTesting, setTesting] = useState(false);
  const [results, setResults] = useState<readonly EndpointTestResult[]>([]);
  useIpcListener('TEST_LOCAL_DYNAMODB_CONNECTION_RESULT', reply => {
    // A late reply to an earlier request must not pass for the result of the present one.
    if (reply.requestId !== requestId) return;
    setResults(reply.results);
    setTesting(false);
  });

  function start(): void {
    const id = newRequestId('connection-test');
    setRequestId(id);
    setTesting(true);
    setResults([]);
    const endpoints = textsOf(getSetting('localEndpoints'));
    platform.channelClient.send('TEST_LOCAL_DYNAMODB_CONNECTION', {
      requestId: id,
      endpoints: endpoints.length > 0 ? endpoints : [`http://localhost:${getSetting('port') || 8000}`],
      region: textsOf(getSetting('regions'))[0] ?? 'us-east-1',
      overrideAccessKey: getSetting('overrideAccessKey')?.trim() || undefined,
    });
  }
  return { isTesting, results, start, clearResults: () => setResults([]) };
}
