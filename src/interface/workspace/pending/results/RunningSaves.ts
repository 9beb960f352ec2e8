import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import type { ItemOperationsState } from '../../../state/operations';
import { dismissSave, notifySave, type SaveCount } from '../notices/notifySave';
import type { Origin } from '../planning/WritePlan';
import { hadMoreThanLoaded, type Loss } from './lostAttributes';

/** A save that takes longer is told of before its first answer. */
const SILENCE_MS = 1_000;

interface RunningSave extends Pick<SaveCount, 'succeeded' | 'gone' | 'unseen'> {
  readonly timer: ReturnType<typeof setTimeout>;
  /** Of all its writes. Those that failed may be sent again before the others are answered. */
  readonly ids: Set<string>;
  /** By the ids of their writes. */
  readonly failures: Map<string, ItemOperationResult>;
  readonly losses: Loss[];
}

/** What the user hears of together when all answers are there. */
export interface EndedSave {
  failures: readonly ItemOperationResult[];
  losses: readonly Loss[];
}

const NOTHING: EndedSave = { failures: [], losses: [] };

/** What is being saved, by the path of its table: one count for all that is saved at the same time. */
export class RunningSaves {
  readonly #saves = new Map<string, RunningSave>();

  constructor(private readonly origins: ReadonlyMap<string, Origin>) {}

  /** Looks for writes that were sent. Undos count themselves. */
  follow({ enqueued }: ItemOperationsState): void {
    for (const { tablePath, id } of enqueued.filter(isBeingSaved)) this.#saveOf(tablePath).ids.add(id);
  }

  /** Must come after the answered writes have left the queue, or failed there. Gives nothing until the save is done. */
  add(results: readonly ItemOperationResult[], losses: readonly Loss[], { enqueued }: ItemOperationsState): EndedSave {
    const tablePath = results[0]?.tablePath ?? '';
    const save = this.#saves.get(tablePath);
    if (!save) return NOTHING;
    for (const result of results) {
      save.failures.delete(result.id);
      if (result.error) save.failures.set(result.id, result);
      else save.succeeded += 1;
      if (isGone(result)) save.gone += 1;
      if (hadMoreThanLoaded(result, this.origins.get(result.id))) save.unseen += 1;
    }
    save.losses.push(...losses);
    const isDone = !isSaving(tablePath, enqueued);
    notifySave(countOfSave(tablePath, save, isDone));
    return isDone ? this.#end(tablePath) : NOTHING;
  }

  /** For a single write, which has a notice of its own, but may be the last one of all. */
  addSingle({ tablePath }: ItemOperationResult, { enqueued }: ItemOperationsState): EndedSave {
    if (isSaving(tablePath, enqueued)) return NOTHING;
    dismissSave(tablePath);
    return this.#end(tablePath);
  }

  #saveOf(tablePath: string): RunningSave {
    const known = this.#saves.get(tablePath);
    if (known) return known;
    const timer = setTimeout(() => notifySave(countOfSave(tablePath, save, false)), SILENCE_MS);
    const save: RunningSave = {
      timer,
      ids: new Set(),
      succeeded: 0,
      gone: 0,
      unseen: 0,
      failures: new Map(),
      losses: [],
    };
    this.#saves.set(tablePath, save);
    return save;
  }

  #end(tablePath: string): EndedSave {
    const save = this.#saves.get(tablePath);
    if (!save) return NOTHING;
    clearTimeout(save.timer);
    this.#saves.delete(tablePath);
    return { failures: [...save.failures.values()], losses: save.losses };
  }
}

function countOfSave(tablePath: string, { succeeded, gone, unseen, ids }: RunningSave, isDone: boolean): SaveCount {
  return { tablePath, succeeded, gone, unseen, total: ids.size, isDone };
}

function isGone({ error, operationType, result }: ItemOperationResult): boolean {
  return !error && operationType === 'DELETE' && !result?.Attributes;
}

type Enqueued = ItemOperationsState['enqueued'];

function isBeingSaved({ isLoading, undoOf }: Enqueued[number]): boolean {
  return isLoading && !undoOf;
}

function isSaving(tablePath: string, enqueued: Enqueued): boolean {
  return enqueued.some(write => write.tablePath === tablePath && isBeingSaved(write));
}
