import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import type { ItemOperationsState } from '../../../state/operations';
import { randomId } from '../../../utils/randomId';
import { dismissFailures, dismissSave, notifySave } from './notifySave';

/** A save that takes longer is told of before its first answer. */
const SILENCE_MS = 1_000;

interface RunningSave {
  /** Of its history entries: the answers come in several messages. */
  readonly batchId: string;
  readonly timer: ReturnType<typeof setTimeout>;
  total: number;
  succeeded: number;
  answered: number;
  readonly failures: ItemOperationResult[];
}

/** What is being saved, by the path of its table: one count for all that is saved at the same time. */
export class RunningSaves {
  readonly #saves = new Map<string, RunningSave>();

  /** Looks for writes that were sent. Undos count themselves. */
  follow({ enqueued }: ItemOperationsState): void {
    for (const [tablePath, count] of countLoading(enqueued)) {
      const save = this.#saveOf(tablePath);
      save.total = Math.max(save.total, save.answered + count);
    }
  }

  batchIdOf(tablePath: string): string {
    return this.#saveOf(tablePath).batchId;
  }

  /**
   * Must come after the answered writes have left the queue, or failed there. When the save is done, gives all of its
   * failures, so that the user hears of them together.
   */
  add(results: readonly ItemOperationResult[], { enqueued }: ItemOperationsState): readonly ItemOperationResult[] {
    const [first] = results;
    if (!first) return [];
    const { tablePath } = first;
    const save = this.#saveOf(tablePath);
    save.answered += results.length;
    save.succeeded += results.filter(({ error }) => !error).length;
    save.failures.push(...results.filter(({ error }) => error));
    save.total = Math.max(save.total, save.answered);
    const isDone = !countLoading(enqueued).has(tablePath);
    notifySave({ tablePath, succeeded: save.succeeded, total: save.total, isDone });
    if (!isDone) return [];
    this.#forget(tablePath);
    return save.failures;
  }

  /** For a single write, which has a notice of its own. */
  addSingle({ tablePath }: ItemOperationResult, { enqueued }: ItemOperationsState): void {
    if (countLoading(enqueued).has(tablePath)) return;
    dismissSave(tablePath);
    this.#forget(tablePath);
  }

  #saveOf(tablePath: string): RunningSave {
    const known = this.#saves.get(tablePath);
    if (known) return known;
    dismissFailures(tablePath);
    const timer = setTimeout(() => notifySave({ tablePath, ...save, isDone: false }), SILENCE_MS);
    const save: RunningSave = { batchId: randomId(2), timer, total: 0, succeeded: 0, answered: 0, failures: [] };
    this.#saves.set(tablePath, save);
    return save;
  }

  #forget(tablePath: string): void {
    clearTimeout(this.#saves.get(tablePath)?.timer);
    this.#saves.delete(tablePath);
  }
}

function countLoading(enqueued: ItemOperationsState['enqueued']): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { tablePath, isLoading, undoOf } of enqueued) {
    if (isLoading && !undoOf) counts.set(tablePath, (counts.get(tablePath) ?? 0) + 1);
  }
  return counts;
}
