import type { Cancellation } from './serveRequest';

/**
 * Changes of many items that end with the page that asked for them. Nobody could stop them any more, and they would
 * overwrite what the user does next.
 */
export class PageWork implements Cancellation<unknown> {
  #page = new AbortController();

  run<Result>(_request: unknown, work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    return work(this.#page.signal);
  }

  /** For when the page is gone. Another one may begin its own work. */
  end(): void {
    this.#page.abort();
    this.#page = new AbortController();
  }
}
