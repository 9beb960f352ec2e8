import { randomUUID } from 'node:crypto';
import { rmSync } from 'node:fs';
import { type FileHandle, open, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { TextBytes } from './TextBytes';

const SYNC_BYTES = 16 * 1024 * 1024;
const MAX_WAIT_MS = 30_000;
const MAX_DISCARD_WAIT_MS = 1_000;
const MAX_NAME_BYTES = 255;

/** Paths of files that are not discarded yet. */
const unfinished = new Set<string>();
process.once('exit', () => {
  for (const path of unfinished) rmSync(path, { force: true });
});

export interface TemporaryFileOptions {
  /** The file whose place this one is to take. */
  destination: string;
  suffix: 'export.tmp' | 'save.tmp';
  signal?: AbortSignal | undefined;
}

/** A hidden file beside its destination, so that nobody ever finds half a file there. Its owner discards it. */
export class TemporaryTextFile {
  readonly path: string;
  /** What is to be written next. */
  readonly text = new TextBytes();
  readonly #destination: string;
  readonly #signal: AbortSignal | undefined;
  readonly #handle: Promise<FileHandle>;
  #writing: Promise<unknown>;
  #syncing: Promise<unknown> | undefined;
  #unsyncedBytes = 0;

  constructor({ destination, suffix, signal }: TemporaryFileOptions) {
    this.path = join(dirname(destination), hiddenName(destination, `.${process.pid}.${randomUUID()}.${suffix}`));
    unfinished.add(this.path);
    this.#destination = destination;
    this.#signal = signal;
    this.#handle = createLike(destination, this.path);
    this.#writing = this.#inTime('open', this.#handle);
  }

  /** Sends the text on its way to the disk. Waits for the text before it, not for this one. */
  async flush(): Promise<void> {
    const bytes = this.text.take();
    await this.#writing;
    this.#signal?.throwIfAborted();
    this.#writing = this.#inTime('drain', this.#writeWhole(bytes));
    this.#unsyncedBytes += bytes.length;
    if (this.#unsyncedBytes < SYNC_BYTES) return;
    // A large file reaches the disk on the way: all at once, at the end, could take longer than the limit.
    await this.#syncing;
    this.#syncing = this.#inTime('drain', this.#sync());
    this.#unsyncedBytes = 0;
  }

  async #writeWhole(bytes: Uint8Array): Promise<void> {
    const handle = await this.#handle;
    for (let written = 0; written < bytes.length; ) {
      written += (await handle.write(bytes, written)).bytesWritten;
    }
  }

  async #sync(): Promise<void> {
    const handle = await this.#handle;
    await handle.sync();
  }

  /** Brings everything to the disk. Nothing can be written after it. */
  async close(): Promise<void> {
    await this.flush();
    await this.#writing;
    await this.#syncing;
    const handle = await this.#handle;
    await this.#inTime('close', this.#sync());
    await this.#inTime('close', handle.close());
  }

  async replaceDestination(): Promise<void> {
    this.#signal?.throwIfAborted();
    await rename(this.path, this.#destination);
  }

  /** Removes whatever is left of the file. Does nothing after `replaceDestination`. */
  async discard(): Promise<void> {
    const removal = this.#handle
      .then(handle => handle.close())
      .finally(() => rm(this.path, { force: true }))
      .then(() => unfinished.delete(this.path))
      // The failure that led here is the one to report.
      .catch(() => {});
    await Promise.race([removal, sleep(MAX_DISCARD_WAIT_MS, undefined, { ref: false })]);
  }

  #inTime<T>(event: 'open' | 'drain' | 'close', work: Promise<T>): Promise<T> {
    const outcome = new Promise<T>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error(`Timed out waiting for export stream to ${event}`)), MAX_WAIT_MS);
      const cancel = () => reject(this.#signal?.reason);
      this.#signal?.addEventListener('abort', cancel);
      const stopWaiting = () => {
        clearTimeout(timer);
        this.#signal?.removeEventListener('abort', cancel);
      };
      work.finally(stopWaiting).then(resolve, reject);
    });
    // Whoever writes or closes next awaits it; until then a failure must not count as unhandled.
    outcome.catch(() => {});
    return outcome;
  }
}

/** Begins like the destination, whose name may already be as long as names can be. */
function hiddenName(destination: string, ending: string): string {
  const room = MAX_NAME_BYTES - 1 - ending.length;
  const start = Buffer.from(basename(destination)).subarray(0, room);
  // Leaves out a character that was cut in two.
  return `.${new TextDecoder().decode(start, { stream: true })}${ending}`;
}

/** Creates a file that nobody may read who must not read the one that it will replace. */
async function createLike(replaced: string, path: string): Promise<FileHandle> {
  const { mode } = await stat(replaced).catch(() => ({ mode: undefined }));
  return open(path, 'wx', mode);
}
