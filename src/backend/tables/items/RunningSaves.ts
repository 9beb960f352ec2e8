import { setTimeout as wait } from 'node:timers/promises';
import type { UndoRunNote } from '../../../shared/protocol/tables';

/** Milliseconds in which a thousand changes are saved over a slow line or on a busy machine. */
const PATIENCE = 15_000;

const LOOK_EVERY = 50;

/** The saves that are under way. They go on when their window closes. */
export class RunningSaves {
  /** With the paths of the tables whose items they change, as far as these matter to `untilSaved`. */
  readonly #running = new Map<Promise<unknown>, string | undefined>();
  /** The tables of undos of many, by their ids. The page sends such writes one after another, with pauses. */
  readonly #undos = new Map<string, string>();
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

  /** Takes the beginning of an undo of many, and its end. */
  noteUndo({ id, tablePath, isOver }: UndoRunNote): void {
    if (isOver) this.#undos.delete(id);
    else this.#undos.set(id, tablePath);
  }

  /** For undos whose page is gone. */
  endUndos(): void {
    this.#undos.clear();
  }

  /** For other changes of the table, which were asked for later: a save must not undo them. Ends with the signal. */
  async untilSaved(tablePath: string, signal?: AbortSignal): Promise<void> {
    const isSaving = () => [...this.#running.values(), ...this.#undos.values()].includes(tablePath);
    if (!isSaving()) return;
    // A save may come in parts, so that one quiet moment says nothing.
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
