import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';

/** When the saves of failed writes were last answered, as the journal numbers its lines: in microseconds since 1970. */
export class LastAnswers {
  /** By the ids of failed writes, those of their saves. */
  readonly #saves = new Map<string, string>();
  readonly #numbers = new Map<string, number>();

  add(results: readonly ItemOperationResult[]): void {
    for (const { id, batchId = id, endDate, error } of results) {
      if (error) this.#saves.set(id, batchId);
      this.#numbers.set(batchId, Number(endDate) * 1000);
    }
  }

  /** Lower than any number for a write that was never sent, and higher for one of a save that is still running. */
  of({ id }: ItemOperation, running: ReadonlySet<string | undefined>): number {
    const save = this.#saves.get(id);
    if (save === undefined) return -1;
    return running.has(save) ? Number.MAX_SAFE_INTEGER : this.#numbers.get(save)!;
  }
}
