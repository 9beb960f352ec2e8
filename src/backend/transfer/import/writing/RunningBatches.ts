import type { RowBatch } from './RowBatch';

/** The batches that are being imported. No two of them have a key in common. */
export class RunningBatches {
  readonly #running = new Map<RowBatch, Promise<void>>();
  readonly #keys = new Set<string>();
  /** The last row of all batches so far. */
  lastRow = 0;

  constructor(private readonly limit: number) {}

  /** The last row before which every row is settled. */
  get settledRow(): number {
    const [oldest] = this.#running.keys();
    return oldest ? oldest.firstRow - 1 : this.lastRow;
  }

  /** Resolves when the batch may start. Two requests with the same key could end in the wrong order. */
  async waitFor({ keys }: RowBatch): Promise<void> {
    while (this.#running.size >= this.limit || keys.some(key => this.#keys.has(key))) {
      await Promise.race(this.#running.values());
    }
  }

  /** The work must not fail. */
  start(batch: RowBatch, work: () => Promise<void>): void {
    const { keys, lastRow } = batch;
    for (const key of keys) this.#keys.add(key);
    this.lastRow = lastRow;
    const end = work().then(() => {
      this.#running.delete(batch);
      for (const key of keys) this.#keys.delete(key);
    });
    this.#running.set(batch, end);
  }

  async waitForAll(): Promise<void> {
    await Promise.all(this.#running.values());
  }
}
