import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import type { WorkerControlMessage } from '../../../shared/protocol/transport';

export interface SessionWorkerOptions {
  file: string;
  /** On top of that of the main process. */
  environment?: NodeJS.ProcessEnv | undefined;
  /** Whether the main process serves what exists once. */
  hasDesktopServices: boolean;
}

/** Longer than any save goes on. */
const PATIENCE_MS = 19_000;

/**
 * The thread with the backend of one browser session. It loads its program at once and then waits, so that a page that is
 * reloaded finds it ready.
 */
export class SessionWorker {
  readonly #worker: Worker;
  readonly #exit: Promise<unknown>;
  /** Shared with the thread: 0 as long as it waits. */
  readonly #gate = new Int32Array(new SharedArrayBuffer(4));
  #hasStopped = false;

  constructor({ file, environment, hasDesktopServices }: SessionWorkerOptions) {
    this.#worker = new Worker(file, {
      env: { ...process.env, ...environment },
      workerData: { desktopServices: hasDesktopServices, gate: this.#gate },
    });
    this.#exit = once(this.#worker, 'exit')
      .catch(() => {})
      .then(() => {
        this.#hasStopped = true;
      });
  }

  get hasStopped(): boolean {
    return this.#hasStopped;
  }

  /** Starts the backend. Comes after the listeners, and before anything is posted. */
  begin(): void {
    Atomics.store(this.#gate, 0, 1);
    Atomics.notify(this.#gate, 0);
  }

  onMessage(listener: (message: unknown) => void): void {
    this.#worker.on('message', listener);
  }

  /** Called when the worker has ended, and before that with the error that ended it. */
  onStop(listener: (error?: Error) => void): void {
    this.#worker.once('error', listener);
    this.#worker.once('exit', () => listener());
  }

  post(message: string | WorkerControlMessage): void {
    this.#worker.postMessage(message);
  }

  /** Ends a worker that has not begun. */
  async discard(): Promise<void> {
    await this.#worker.terminate();
  }

  /** Lets the worker complete the changes of items that it is writing, but not for ever. */
  async end(): Promise<void> {
    this.post({ end: true });
    await Promise.race([this.#exit, wait(PATIENCE_MS, undefined, { ref: false })]);
    await this.#worker.terminate();
  }
}
