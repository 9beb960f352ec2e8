import type { Cancellation } from './serveRequest';

/**
 * Work that ends with the page that asked for it. Nobody could follow or stop it any more, and changes would overwrite
 * what the user does next.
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
