import { useCallback, useEffect, useRef, useState } from 'react';
import type { ImportsExportsResult } from '../../../shared/protocol/transfer';
import { platform } from '../../platform';
import { newRequestId } from '../../utils/newRequestId';
import { useIpcListener } from '../../utils/useIpcListener';

export interface ImportsExports {
  /** The latest answer. Its `path` is the profile that it is about. */
  result: ImportsExportsResult | undefined;
  isLoading: boolean;
  refresh: () => void;
}

/** What has been moved between S3 and the tables of a profile. */
export function useImportsExports(profileName: string): ImportsExports {
  const [result, setResult] = useState<ImportsExportsResult>();
  const [isLoading, setLoading] = useState(true);
  const lastId = useRef('');

  useIpcListener('IMPORTS_EXPORTS_RESULT', answer => {
    if (answer.requestId !== lastId.current) return;
    setResult(answer);
    setLoading(false);
  });

  const refresh = useCallback(() => {
    lastId.current = newRequestId('imports-exports');
    setLoading(true);
    platform.channelClient.send('IMPORTS_EXPORTS_REQUEST', { tablePath: profileName, requestId: lastId.current });
  }, [profileName]);
  useEffect(refresh, [refresh]);

  return { result, isLoading, refresh };
}
