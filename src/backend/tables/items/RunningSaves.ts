import { setTimeout as wait } from 'node:timers/promises';
import type { TableWork } from '../../../shared/protocol/tables';

/** Milliseconds in which a thousand changes are saved over a slow line or on a busy machine. */
const PATIENCE = 15_000;

const LOOK_EVERY = 50;

/** The saves that are under way. They go on when their window closes. */
export class RunningSaves {
  /** With the paths of the tables whose items they change, as far as these matter to `untilSaved`. */
  readonly #running = new Map<Promise<unknown>, string | undefined>();
  /**
   * The tables of undos of many and of the user's scripts, by the ids of these. The page sends such writes one after
   * another, with pauses.
   */
  readonly #runsOfPage = new Map<string, string>();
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

  /**
   * For long work that is a save, too: it waits for the saves of the table that were begun before, and whatever is asked
   * for later waits for it. When the signal fires it begins at once, to say that it was cancelled.
   */
  async runInTurn<Result>(save: () => Promise<Result>, tablePath: string, signal: AbortSignal): Promise<Result> {
    // Others may have waited for the same end. Nothing comes between the last look and the beginning.
    while (this.#isSaving(tablePath) && !signal.aborted) await this.untilSaved(tablePath, signal);
    return this.run(save, tablePath);
  }

  /** Takes the beginning of writes that the page sends one after another, and their end. They wait for nothing. */
  noteRunOfPage({ id, tablePath, isOver }: Pick<TableWork, 'id' | 'tablePath' | 'isOver'>): void {
    if (isOver) this.#runsOfPage.delete(id);
    else this.#runsOfPage.set(id, tablePath);
  }

  /** For when the page is gone. */
  endRunsOfPage(): void {
    this.#runsOfPage.clear();
  }

  /** For other changes of the table, which were asked for later: a save must not undo them. Ends with the signal. */
  async untilSaved(tablePath: string, signal: AbortSignal): Promise<void> {
    if (!this.#isSaving(tablePath)) return;
    // A save may come in parts, so that one quiet moment says nothing.
    for (let quiet = 0; quiet < 2 && !signal.aborted; quiet = this.#isSaving(tablePath) ? 0 : quiet + 1) {
      await wait(LOOK_EVERY);
    }
  }

  /** Done when all saves are, or when nobody would wait any longer; then only what was sent already is finished. */
  async finish(patienceMs = PATIENCE, answerMs = 2_000): Promise<void> {
    const finished = Promise.allSettled(this.#running.keys());
    await Promise.race([finished, wait(patienceMs, undefined, { ref: false })]);
    this.#isEnding = true;
    await Promise.race([finished, wait(answerMs, undefined, { ref: false })]);
  }

  #isSaving(tablePath: string): boolean {
    return [...this.#running.values(), ...this.#runsOfPage.values()].includes(tablePath);
  }
}
