import { setTimeout as wait } from 'node:timers/promises';

/** Milliseconds in which a thousand changes are saved over a slow line or on a busy machine. */
const PATIENCE = 15_000;

/** An undo of many changes sends one after another. */
const PAUSE = 100;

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

  /** For other changes of the table, which were asked for later: a save must not undo them. */
  async untilSaved(tablePath: string): Promise<void> {
    const findSaves = () => Array.from(this.#running).flatMap(([save, path]) => (path === tablePath ? save : []));
    for (let saves = findSaves(); saves.length > 0; saves = findSaves()) {
      await Promise.allSettled(saves);
      await wait(PAUSE);
    }
  }

  /** Done when all saves are, or when nobody would wait any longer; then only what was sent already is finished. */
  async finish(patienceMs = PATIENCE, answerMs = 2_000): Promise<void> {
    const finished = Promise.allSettled(this.#running.keys());
    await Promise.race([finished, wait(patienceMs, undefined, { ref: false })]);
    this.#isEnding = true;
    await Promise.race([finished, wait(answerMs, undefined, { ref: false })]);
  }
}
