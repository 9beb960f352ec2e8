/*
 * Keeps the running totals of one stream of pages and decides after each page whether the stream
 * ends. `add` counts the page first and then lets `#stopStats` compare the new totals with the
 * limits, so the page that reaches a limit is part of the stream. An instance holds the state of a
 * single stream, with its clock running from construction.
 */
import type { FetchPageStats, PageOfItems, PagingKey, StreamOptions } from '../../../shared/protocol/tables';

type StopStats = Pick<FetchPageStats, 'stopReason' | 'stopLimit'>;

/** Counts the pages of one stream and knows when it has to end. */
export class StreamProgress {
  #pages = 0;
  #matchedItems = 0;
  #scannedItems = 0;
  readonly #start = performance.now();
  /** Where pages have started. A service that sends the same place twice would be asked for ever. */
  readonly #starts = new Set<string>();

  constructor(
    private readonly options: StreamOptions,
    start: PagingKey | undefined,
  ) {
    if (start) this.#starts.add(JSON.stringify(start));
  }

  /**
   * Missing counts fall back in a chain: `ScannedCount` to `Count`, and `Count` to the number of
   * items.
   */
  add({ Items = [], Count = Items.length, ScannedCount = Count, LastEvaluatedKey }: PageOfItems) {
    this.#pages += 1;
    this.#matchedItems += Count;
    this.#scannedItems += ScannedCount;
    const elapsedMilliseconds = Math.round(performance.now() - this.#start);
    return {
      pages: this.#pages,
      matchedItems: this.#matchedItems,
      scannedItems: this.#scannedItems,
      elapsedMilliseconds,
      ...this.#stopStats(LastEvaluatedKey, elapsedMilliseconds),
    };
  }

  #stopStats(next: PagingKey | undefined, elapsedMilliseconds: number): StopStats {
    // Without a next place the stream is complete, even if a limit was reached by the same page.
    if (!next) return { stopReason: 'complete' };
    const place = JSON.stringify(next);
    if (this.#starts.has(place)) return { stopReason: 'repeated-token' };
    this.#starts.add(place);
    const { disableStream, streamSize, maxStreamPages, maxScannedItems, maxStreamDurationMs } = this.options;
    if (disableStream) return { stopReason: 'streaming-disabled' };
    const limits = [
      { stopReason: 'item-limit', reached: this.#matchedItems, stopLimit: limitOf(streamSize, 5_000) },
      { stopReason: 'page-limit', reached: this.#pages, stopLimit: limitOf(maxStreamPages, 250) },
      { stopReason: 'scanned-item-limit', reached: this.#scannedItems, stopLimit: limitOf(maxScannedItems, 250_000) },
      { stopReason: 'time-limit', reached: elapsedMilliseconds, stopLimit: limitOf(maxStreamDurationMs, 60_000) },
    ] as const;
    // The first limit in the order above wins. With a `streamSize` of 3 and pages of two items,
    // the totals 2 and 4 end the stream at the second page.
    const limit = limits.find(({ reached, stopLimit }) => reached >= stopLimit);
    return limit ? { stopReason: limit.stopReason, stopLimit: limit.stopLimit } : {};
  }
}

/** The page may send anything; only a positive number is a limit. */
function limitOf(value: unknown, fallback: number): number {
  // The text '1', 0, -1 and Infinity all give the fallback.
  return typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : fallback;
}
