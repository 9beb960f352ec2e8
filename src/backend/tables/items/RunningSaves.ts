import { setTimeout as wait } from 'node:timers/promises';

/** Milliseconds in which a thousand changes are saved over a slow line or on a busy machine. */
const PATIENCE = 15_000;

const LOOK_EVERY = 50;

/** The saves that are under way. They go on when their window closes. */
export class RunningSaves {
  /** With the paths of the tables whose items they change, as far as these matter to `untilSaved`. */
  readonly #running = new Map<Promise<unknown>, string | undefined>();
  #isEnding = false;

  /** Whether nothing more should be sent, since the program is about to end. */
  get isEnding(): boolean {
    return this.#isEnding;
  }

  async run<Result>(save: () => Promise<Result>, tablePath?: string): Promise<Result> {
    const running = save();
    this.#running.set(running, tablePath);
    try {
      return await running;
    } finally {
      this.#running.delete(running);
    }
  }

  /** For other changes of the table, which were asked for later: a save must not undo them. Ends with the signal. */
  async untilSaved(tablePath: string, signal?: AbortSignal): Promise<void> {
    const isSaving = () => [...this.#running.values()].includes(tablePath);
    if (!isSaving()) return;
    // An undo of many changes sends one after another, so that one quiet moment says nothing.
    for (let quiet = 0; quiet < 2 && !signal?.aborted; quiet = isSaving() ? 0 : quiet + 1) await wait(LOOK_EVERY);
  }

  /** Done when all saves are, or when nobody would wait any longer; then only what was sent already is finished. */
  async finish(patienceMs = PATIENCE, answerMs = 2_000): Promise<void> {
    const finished = Promise.allSettled(this.#running.keys());
    await Promise.race([finished, wait(patienceMs, undefined, { ref: false })]);
    this.#isEnding = true;
    await Promise.race([finished, wait(answerMs, undefined, { ref: false })]);
  }
}
