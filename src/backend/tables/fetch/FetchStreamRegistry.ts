import { RunningRequests } from '../requests/RunningRequests';
import type { Cancellation } from '../requests/serveRequest';

/** The id of every stream of a single page, which cannot be paused. */
export const SINGLE_PAGE_ID = '-1';

/** The streams of pages that run at the moment, so that the page can pause them by their ids. */
export class FetchStreamRegistry implements Cancellation<{ streamId: string }> {
  readonly #streams = new RunningRequests();

  /** The signal fires when the stream is paused. A stream with the same id that still runs gives way. */
  run<Result>({ streamId }: { streamId: string }, read: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    if (streamId === SINGLE_PAGE_ID) return read(new AbortController().signal);
    this.removeStream(streamId);
    return this.#streams.run({ requestId: streamId }, read);
  }

  /** Pauses a stream. Ids that are not known, or no longer, change nothing. */
  removeStream(id: string): void {
    this.#streams.cancel(id);
  }

  dispose(): void {
    this.#streams.cancelAll();
  }
}
