import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { type Item, keyFingerprint, keyOfItem } from '../../../../shared/values';
import type { PendingEdits } from '../createPendingEdits';
import type { PendingContext } from '../PendingServices';
import { keysOfWrite } from '../queuedWrites';
import { isInDoubt } from './failureTexts';
import { keyNamesOf, moveOntoStored } from './moveWaitingChanges';
import { readStoredItems } from './readStoredItems';
import { showRecords } from './showStored';

/** In milliseconds after the answer got lost. What has not reached the table by then hardly ever will. */
const LOOKS = [1_000, 5_000, 30_000];

/**
 * Follows undos whose answers got lost: the table may take one later. A change that is saved waits in its row until that
 * is known, but an undo leaves nothing there.
 */
export class LostUndos {
  readonly #timers = new Set<ReturnType<typeof setTimeout>>();

  constructor(
    private readonly context: PendingContext,
    private readonly edits: PendingEdits,
  ) {}

  /** Takes the answer to any undo. */
  follow(answer: ItemOperationResult): void {
    if (!isInDoubt(answer)) return;
    for (const delay of LOOKS) {
      const timer = setTimeout(() => {
        this.#timers.delete(timer);
        void this.#look(answer);
      }, delay);
      this.#timers.add(timer);
    }
  }

  stop(): void {
    for (const timer of this.#timers) clearTimeout(timer);
  }

  /** Shows what the table holds now of the items that the undo changes. */
  async #look(undo: ItemOperationResult): Promise<void> {
    const { tablePath, operationType } = undo;
    const start = Date.now();
    const keyNames = keyNamesOf(this.context, tablePath);
    const keys = keysOfWrite(undo).map(item => keyOfItem(item, keyNames));
    const items = await readStoredItems(this.context.channel, tablePath, keys);
    if (!items) return;
    const current = keys.filter(key => !this.#isWrittenSince(start, tablePath, key));
    const isRestored = operationType !== 'UPDATE';
    const records = current.map(key => ({ key, before: items.get(key), item: items.get(key), isRestored }));
    showRecords(this.context, tablePath, records);
    const changed = records.flatMap(({ key, item }) => (item ? [[key, item] as const] : []));
    moveOntoStored(this.context, this.edits, { tablePath, keyNames, items: changed });
  }

  /** Whether the page knows the item better than an answer that was asked for at `start`. */
  #isWrittenSince(start: number, tablePath: string, key: Item): boolean {
    const identity = keyFingerprint(key);
    const entries = this.context.history.getState().entries[tablePath] ?? [];
    return entries.some(entry => entry.at >= start && keyFingerprint(entry.key) === identity);
  }
}
