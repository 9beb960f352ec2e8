import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { type Item, keyOfItem } from '../../../../shared/values';
import { notifySuccess } from '../../../state/Notifications';
import type { ItemsByKey } from '../../../state/tabs';
import { keyNamesOf } from '../keyNamesOf';
import { isInDoubt, undoFailureText } from '../notices/failureTexts';
import type { PendingContext } from '../PendingServices';
import type { Origin } from '../planning/WritePlan';
import { keysOfWrite, undoneIdsOf } from '../queuedWrites';
import { moveOntoStored } from '../stored/moveWaitingChanges';
import { readStoredItems } from '../stored/readStoredItems';
import { showRecords } from '../stored/showStored';
import { lostAnswerTo } from './lostAnswers';
import { isWrittenSince, recordWrites } from './recordWrites';

/** In milliseconds after the answer got lost. What has not reached the table by then hardly ever will. */
const LOOKS = [1_000, 5_000, 30_000];

const NOT_HELD =
  'The undo got no answer, and the table did not hold it when it was read again. Undo the change once more.';

interface LostUndo {
  undo: ItemOperationResult;
  origin: Origin | undefined;
  /** When the answer was known to be lost, in milliseconds since 1970. */
  at: number;
}

/**
 * Follows undos whose answers got lost: the table may take one later. A change that is saved waits in its row until that
 * is known, but an undo leaves nothing there.
 */
export class LostUndos {
  readonly #timers = new Set<ReturnType<typeof setTimeout>>();

  constructor(private readonly context: PendingContext) {}

  /** Takes the answer to any undo. */
  follow(answer: ItemOperationResult): void {
    if (!isInDoubt(answer)) return;
    const lost = { undo: answer, origin: this.context.origins.get(answer.id), at: Date.now() };
    for (const delay of LOOKS) {
      const timer = setTimeout(() => {
        this.#timers.delete(timer);
        void this.#look(lost);
      }, delay);
      this.#timers.add(timer);
    }
  }

  stop(): void {
    for (const timer of this.#timers) clearTimeout(timer);
  }

  /** Shows what the table holds now of the items that the undo changes. */
  async #look(lost: LostUndo): Promise<void> {
    const { undo, at } = lost;
    const { tablePath, operationType } = undo;
    const start = Date.now();
    const keyNames = keyNamesOf(this.context, undo);
    const keys = keysOfWrite(undo).map(item => keyOfItem(item, keyNames));
    const items = await readStoredItems(this.context.channel, tablePath, keys);
    if (!items) return;
    // The page may know an item better than this answer.
    const current = keys.filter(key => !isWrittenSince(this.context, { tablePath, key, at: start }));
    const isRestored = operationType !== 'UPDATE';
    const records = current.map(key => ({ key, before: items.get(key), item: items.get(key), isRestored }));
    showRecords(this.context, tablePath, records);
    if (!keys.some(key => isWrittenSince(this.context, { tablePath, key, at }))) this.#settle(lost, items);
    const changed = records.flatMap(({ key, item }) => (item ? [[key, item] as const] : []));
    moveOntoStored(this.context, { tablePath, items: changed });
  }

  /** Says in the history whether the table holds what the undo was to bring. */
  #settle({ undo, origin }: LostUndo, items: ItemsByKey<Item>): void {
    const { history, queue } = this.context;
    const { tablePath, keyChange } = undo;
    const doubt = undoFailureText(undo);
    const entries = history.getState().entries[tablePath] ?? [];
    const entryIds = undoneIdsOf(undo);
    // Where the user has made it again, the answer to that tells more.
    if (queue.getState().enqueued.some(({ undoOf = '' }) => entryIds.includes(undoOf))) return;
    const doubtful = entries.find(
      entry => entryIds.includes(entry.id) && [doubt, NOT_HELD].includes(entry.undoError ?? ''),
    );
    if (!doubtful) return;
    const storedItem = items.get(keysOfWrite(undo)[0]!);
    const isMoved = !keyChange || !items.get(keyChange.oldKey);
    const answer = isMoved && lostAnswerTo(this.context, { undo: { ...undo, storedItem }, origin });
    if (!answer) {
      history.dispatch({ type: 'UNDO_FAILED', tablePath, id: doubtful.id, error: NOT_HELD });
      return;
    }
    recordWrites(this.context, [answer]);
    notifySuccess('Change reverted.');
  }
}
