import type { SessionWorker } from './SessionWorker';

/** So long a page needs the processor for its own start. */
const START_MS = 3_000;

/** Keeps a worker loaded for the page that comes next: one that is reloaded then finds its backend at once. */
export class NextWorker {
  #worker: SessionWorker | undefined;
  #pause: NodeJS.Timeout | undefined;

  constructor(private readonly create: () => SessionWorker) {
    this.prepare();
  }

  /** Gives the worker to a page. */
  take(): SessionWorker {
    // It may have failed to load.
    const worker = this.#worker && !this.#worker.hasStopped ? this.#worker : this.create();
    this.#worker = undefined;
    this.#pause = setTimeout(() => this.prepare(), START_MS);
    return worker;
  }

  /** Loads one now, unless that was done. */
  prepare(): void {
    clearTimeout(this.#pause);
    this.#worker ??= this.create();
  }

  async dispose(): Promise<void> {
    clearTimeout(this.#pause);
    await this.#worker?.discard();
  }
}
