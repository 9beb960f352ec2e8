import { setTimeout as wait } from 'node:timers/promises';

/** Milliseconds in which a thousand changes are saved over a slow line or on a busy machine. */
const PATIENCE = 15_000;

/** The saves that are under way. They go on when their window closes. */
export class RunningSaves {
  readonly #running = new Set<Promise<unknown>>();
  #isEnding = false;

  /** Whether nothing more should be sent, since the program is about to end. */
  get isEnding(): boolean {
    return this.#isEnding;
  }

  async run<Result>(save: () => Promise<Result>): Promise<Result> {
    const running = save();
    this.#running.add(running);
    try {
      return await running;
    } finally {
      this.#running.delete(running);
    }
  }

  /** Done when all saves are, or when nobody would wait any longer; then only what was sent already is finished. */
  async finish(patienceMs = PATIENCE, answerMs = 2_000): Promise<void> {
    const finished = Promise.allSettled(this.#running);
    await Promise.race([finished, wait(patienceMs, undefined, { ref: false })]);
    this.#isEnding = true;
    await Promise.race([finished, wait(answerMs, undefined, { ref: false })]);
  }
}
