/*
 * Serves the stream requests of a page: it describes a table's stream, begins a session that tails
 * it, or stops one. A start describes the stream first, then leaves a StreamTail running and
 * replies with the session's id, while the changes follow through the send function as messages of
 * their own. A tail ends by either of two signals: that of its session, which a stop cancels by
 * id, or that of the page, which stopAll ends.
 */
import type { Handler, SendFunction } from '../../../shared/protocol/messaging';
import type { StreamPosition, StreamTailRequest } from '../../../shared/protocol/tableTools';
import { controlPlaneError } from '../../../shared/text/controlPlaneError';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { PageWork } from '../requests/PageWork';
import { RunningRequests } from '../requests/RunningRequests';
import { serveRequest } from '../requests/serveRequest';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { describeTableStream, streamsClientOf } from './describeStream';
import { STREAM_TAIL_DEFAULTS, StreamTail, type StreamTailOptions, toStreamTailError } from './StreamTail';

/**
 * Shared by all managers of this module, so sessions that begin in the same millisecond still get
 * different ids.
 */
let lastNumber = 0;

interface WantedSession {
  tablePath: string;
  wanted: StreamPosition;
  pageSignal: AbortSignal;
}

/** Tails the streams of tables for a page: sends their changes until the page stops a session, or is gone. */
export class StreamTailManager {
  readonly handler: Handler<'STREAM_TAIL_REQUEST'>;
  readonly #sessions = new RunningRequests();
  /** Ends all of the page's sessions, and those that are still to begin. */
  readonly #page = new PageWork();

  constructor(
    private readonly send: SendFunction,
    store: TableFinder,
    private readonly options: Partial<StreamTailOptions> = {},
  ) {
    const fail = (failure: unknown) => ({ error: toStreamTailError(failure) });
    // Works for a table that is gone, too.
    const stop = serveRequest('STREAM_TAIL_REQUEST', {
      accepts: { action: ['stop'], sessionId: 'text?', tablePath: 'text?', position: 'any' },
      echo: ({ tablePath }) => ({ action: 'stop', tablePath }),
      run: async ({ sessionId = '' }) => {
        this.#sessions.cancel(sessionId);
        return {};
      },
      fail,
    });
    const serve = serveTable('STREAM_TAIL_REQUEST', store, {
      accepts: { action: 'text', sessionId: 'any', position: 'any' },
      echo: ({ action, tablePath }) => ({ action, tablePath }),
      running: this.#page,
      run: (table, request, signal) => this.#run(table, request, signal),
      fail,
    });
    // A stop is told apart before any table is looked up. A request that is null or undefined goes
    // to serve like the rest.
    this.handler = (event, request) => (request?.action === 'stop' ? stop(event, request) : serve(event, request));
  }

  /** For when the page is gone. Another one may begin its own sessions. */
  stopAll(): void {
    this.#page.end();
  }

  /**
   * Gets any text as the action except stop, which the handler has taken out. What is thrown here
   * becomes the error of the reply through fail.
   */
  async #run(table: DynamoTable, request: StreamTailRequest & { tablePath: string }, pageSignal: AbortSignal) {
    const { action, tablePath } = request;
    if (action === 'describe') return { action, description: await describeTableStream(table) };
    if (action === 'start') return this.#start(table, { tablePath, wanted: request.position, pageSignal });
    throw controlPlaneError('validation', `Unknown stream tail action "${action}".`, { code: 'UNKNOWN_ACTION' });
  }

  async #start(table: DynamoTable, { tablePath, wanted, pageSignal }: WantedSession) {
    // Whatever is not TRIM_HORIZON counts as LATEST: a request for 'now' starts at LATEST, and the
    // reply says so.
    const position: StreamPosition = wanted === 'TRIM_HORIZON' ? wanted : 'LATEST';
    // The page may go during this wait. Its signal was handed over before, so a tail that begins
    // afterwards gets a signal that has already ended.
    const { streamArn, shards, tableName } = await describeTableStream(table);
    if (!streamArn) {
      const message = `Table ${tableName} has no stream enabled. Enable one under Table settings first.`;
      throw controlPlaneError('validation', message, { code: 'STREAM_DISABLED' });
    }
    lastNumber += 1;
    const sessionId = `stream-${Date.now().toString(36)}-${lastNumber}`;
    const tail = new StreamTail(
      {
        streamArn,
        shards,
        position,
        // A function and not a client, since each call builds one with the credentials of that
        // moment and a session may outlive them.
        client: () => streamsClientOf(table),
        // A send function without hasRoom gives undefined at once, so the tail is not held back.
        untilRoom: async () => this.send.hasRoom?.(),
        report: news =>
          this.send('STREAM_TAIL_RECORDS', { sessionId, tablePath, polledAt: new Date().toISOString(), ...news }),
      },
      { ...STREAM_TAIL_DEFAULTS, ...this.options },
    );
    // Not awaited, or the page would learn the session's id only after the tail had ended.
    void this.#sessions.run({ requestId: sessionId }, signal => tail.run(AbortSignal.any([signal, pageSignal])));
    return { action: 'start', sessionId, position } as const;
  }
}
