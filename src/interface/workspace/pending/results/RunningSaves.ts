import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import type { ItemOperationsState } from '../../../state/operations';
import { dismissFailures, dismissSave, notifySave } from './notifySave';

/** A save that takes longer is told of before its first answer. */
const SILENCE_MS = 1_000;

interface RunningSave {
  readonly timer: ReturnType<typeof setTimeout>;
  /** Of all its writes. Those that failed may be sent again before the others are answered. */
  readonly ids: Set<string>;
  succeeded: number;
  /** By the ids of their writes. */
  readonly failures: Map<string, ItemOperationResult>;
}

/** What is being saved, by the path of its table: one count for all that is saved at the same time. */
export class RunningSaves {
  readonly #saves = new Map<string, RunningSave>();

  /** Looks for writes that were sent. Undos count themselves. */
  follow({ enqueued }: ItemOperationsState): void {
    for (const { tablePath, id } of enqueued.filter(isBeingSaved)) this.#saveOf(tablePath).ids.add(id);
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
    for (const result of results) {
      save.ids.add(result.id);
      save.failures.delete(result.id);
      if (result.error) save.failures.set(result.id, result);
      else save.succeeded += 1;
    }
    const isDone = !isSaving(tablePath, enqueued);
    notifySave({ tablePath, succeeded: save.succeeded, total: save.ids.size, isDone });
    if (!isDone) return [];
    this.#forget(tablePath);
    return [...save.failures.values()];
  }

  /** For a single write, which has a notice of its own. */
  addSingle({ tablePath }: ItemOperationResult, { enqueued }: ItemOperationsState): void {
    if (isSaving(tablePath, enqueued)) return;
    dismissSave(tablePath);
    this.#forget(tablePath);
  }

  #saveOf(tablePath: string): RunningSave {
    const known = this.#saves.get(tablePath);
    if (known) return known;
    dismissFailures(tablePath);
    const timer = setTimeout(() => {
      notifySave({ tablePath, succeeded: save.succeeded, total: save.ids.size, isDone: false });
    }, SILENCE_MS);
    const save: RunningSave = { timer, ids: new Set(), succeeded: 0, failures: new Map() };
    this.#saves.set(tablePath, save);
    return save;
  }

  #forget(tablePath: string): void {
    clearTimeout(this.#saves.get(tablePath)?.timer);
    this.#saves.delete(tablePath);
  }
}

type Enqueued = ItemOperationsState['enqueued'];

function isBeingSaved({ isLoading, undoOf }: Enqueued[number]): boolean {
  return isLoading && !undoOf;
}

function isSaving(tablePath: string, enqueued: Enqueued): boolean {
  return enqueued.some(write => write.tablePath === tablePath && isBeingSaved(write));
}
