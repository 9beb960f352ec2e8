/*
 * Looks up the stream of one table and gathers its records while a session runs. A describe fills
 * `view` as soon as a table is shown; a start only yields a session id, and the records follow as
 * events. Two refs keep late arrivals out: `opening` tells after an await whether the same table
 * is still shown, and `sessionId` tells which events count. Pausing, an error and a change of
 * table each clear `sessionId`.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import type {
  StreamDescription,
  StreamPosition,
  StreamShard,
  StreamTailRecord,
  StreamTailRequest,
} from '../../../shared/protocol/tableTools';
import { platform } from '../../platform';
import { useIpcListener } from '../../utils/useIpcListener';
import { ipcError } from '../parts/ipcError';
import { mergeStreamRecords } from './streamRecords';

export type StreamView =
  | { status: 'loading' }
  | { status: 'failed'; error: ControlPlaneError }
  | { status: 'ready'; description: StreamDescription };

export interface StreamTailState {
  status: 'idle' | 'starting' | 'live';
  records: readonly StreamTailRecord[];
  shards: readonly StreamShard[];
  /** Of the last look at the stream. */
  polledAt?: string | undefined;
  /** Why it did not start, or ended. */
  error?: ControlPlaneError | undefined;
}

const NOTHING: StreamTailState = { status: 'idle', records: [], shards: [] };

/** The stream of a table, and its changes while it is tailed. The tail ends with the component. */
export function useStreamTail(tablePath: string) {
  const [view, setView] = useState<StreamView>({ status: 'loading' });
  const [tail, setTail] = useState(NOTHING);
  const change = (facts: Partial<StreamTailState>) => setTail(known => ({ ...known, ...facts }));
  // Empty while there is no session. It is a ref because the listener and the clean-up need the
  // present value without waiting for a render.
  const sessionId = useRef('');
  /** Another one for every table that is shown: answers for an earlier one are late. */
  const opening = useRef<object>(undefined);

  const stop = useCallback(() => {
    if (sessionId.current) stopSession(sessionId.current);
    sessionId.current = '';
  }, []);

  const describe = useCallback(async () => {
    const { current } = opening;
    setView({ status: 'loading' });
    const reply = await ask({ action: 'describe', tablePath });
    if (opening.current !== current) return;
    if (!('description' in reply)) {
      setView({ status: 'failed', error: reply.error ?? ipcError(undefined) });
      return;
    }
    const { description } = reply;
    setView({ status: 'ready', description });
    // Records are left alone, so looking at the stream again does not empty the list.
    setTail(known => ({ ...known, shards: description.shards, error: undefined }));
  }, [tablePath]);

  useEffect(() => {
    // Must be set before `describe` captures it. A fresh object equals no earlier one, so going
    // from table A to B and back to A still makes the first answer for A late.
    opening.current = {};
    setTail(NOTHING);
    void describe();
    return () => {
      opening.current = undefined;
      stop();
    };
  }, [describe, stop]);

  async function start(position: StreamPosition): Promise<void> {
    if (tail.status !== 'idle') return;
    const { current } = opening;
    change({ status: 'starting', error: undefined });
    const reply = await ask({ action: 'start', tablePath, position });
    const startedId = 'sessionId' in reply ? reply.sessionId : '';
    if (opening.current !== current) {
      // The backend opened this session for a table that is no longer shown. Its id was never
      // stored, so `stop` could not end it later.
      if (startedId) stopSession(startedId);
      return;
    }
    sessionId.current = startedId;
    change(startedId ? { status: 'live' } : { status: 'idle', error: reply.error });
  }

  useIpcListener('STREAM_TAIL_RECORDS', event => {
    if (event.sessionId !== sessionId.current) return;
    const { records, shards, polledAt, error } = event;
    // Nothing is left for `stop` to end, but the records that came with the error are still merged
    // below.
    if (error) sessionId.current = '';
    setTail(known => ({
      status: error ? 'idle' : known.status,
      records: mergeStreamRecords(known.records, records),
      shards: shards ?? known.shards,
      polledAt,
      error: error ?? known.error,
    }));
  });

  function pause(): void {
    stop();
    change({ status: 'idle' });
  }
  const clear = () => change({ records: [] });
  return { view, tail, describe, start, pause, clear };
}

/**
 * A thrown failure becomes a reply with `error`, so callers check one shape and the unawaited stop
 * cannot end as an unhandled rejection.
 */
async function ask(request: StreamTailRequest) {
  try {
    return await platform.channelClient.invoke('STREAM_TAIL_REQUEST', request);
  } catch (failure) {
    return { error: ipcError(failure) };
  }
}

/** The backend also ends it with the window, so nobody waits for an answer. */
function stopSession(sessionId: string): void {
  void ask({ action: 'stop', sessionId });
}
