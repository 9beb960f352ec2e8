/** The streams of pages that run at the moment, so that the page can pause them by their ids. */
export class FetchStreamRegistry {
  readonly #streams = new Map<string, AbortController>();

  /** The signal fires when the stream is paused. A stream with the same id that still runs gives way. */
  addStream(id: string): AbortSignal {
    this.removeStream(id);
    const stream = new AbortController();
    this.#streams.set(id, stream);
    return stream.signal;
  }

  /** Pauses a stream. Ids that are not known, or no longer, change nothing. */
  removeStream(id: string): void {
    this.#streams.get(id)?.abort();
    this.#streams.delete(id);
  }

  /** Forgets a stream that came to its end; a later one may have taken its id. */
  completeStream(id: string, signal: AbortSignal): void {
    if (this.#streams.get(id)?.signal === signal) this.#streams.delete(id);
  }

  dispose(): void {
    for (const id of this.#streams.keys()) this.removeStream(id);
  }
}
