/*
 * Asks over the platform's channel for the metrics of a table and keeps the outcome as one of
 * three states: loading, ready or failed. A new table path, range or index starts a new read
 * through the effect, while callers can start one with load or refresh. All of them share a
 * running number, and an answer is stored only if no later read has begun since.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import type { MetricRange, MetricsRequest, MetricsResult } from '../../../shared/protocol/tableTools';
import { platform } from '../../platform';
import { ipcError } from '../parts/ipcError';

export type MetricsState =
  | { status: 'loading' }
  | { status: 'ready'; metrics: MetricsResult; isRefreshing: boolean }
  | { status: 'failed'; error: ControlPlaneError };

/** What CloudWatch has measured, read anew whenever something else is wanted. */
export function useMetrics(tablePath: string, range: MetricRange, indexName: string) {
  const [state, setState] = useState<MetricsState>({ status: 'loading' });
  const latest = useRef(0);

  const read = useCallback(async () => {
    latest.current += 1;
    const request = latest.current;
    const answer = await readMetrics({ tablePath, range, indexName: indexName || undefined });
    if (request === latest.current) setState(answer);
  }, [tablePath, range, indexName]);

  const load = useCallback(() => {
    setState({ status: 'loading' });
    void read();
  }, [read]);

  useEffect(() => {
    load();
    return () => {
      // Makes an answer still under way outdated, so that it is not stored after unmounting or
      // under new arguments.
      latest.current += 1;
    };
  }, [load]);

  /** Keeps the charts until the answer comes. */
  function refresh(): void {
    // Without charts to keep, as after a failure, this shows the same loading state as load.
    setState(state.status === 'ready' ? { ...state, isRefreshing: true } : { status: 'loading' });
    void read();
  }
  return { state, load, refresh };
}

/**
 * Turns both an error inside the answer and a rejected call into the failed state, so read can be
 * started without a catch.
 */
async function readMetrics(request: MetricsRequest): Promise<MetricsState> {
  try {
    const metrics = await platform.channelClient.invoke('METRICS_REQUEST', request);
    if (metrics.error) return { status: 'failed', error: metrics.error };
    return { status: 'ready', metrics, isRefreshing: false };
  } catch (failure) {
    return { status: 'failed', error: ipcError(failure) };
  }
}
