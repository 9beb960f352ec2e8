import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { ItemsByKey } from '../../../state/tabs';
import { diffAttributes } from '../../updates/diffAttributes';
import { keyNamesOf } from '../keyNamesOf';
import type { PendingContext } from '../PendingServices';
import type { Rebase } from '../planning/planRebase';
import { changedKeys } from '../queuedWrites';
import { rebaseChanges } from './rebaseChanges';
import { writtenItemsOf } from './writtenItems';

interface StoredItems {
  tablePath: string;
  /**
   * The items as the table holds them now, with the keys that they had before, and as the user has found them. Of the same
   * key, the last one counts.
   */
  items: Iterable<readonly [key: Item, stored: Item, found?: Item | undefined]>;
  /** Whether the user has changed them. What others did to an item that waits to be deleted is told after its deletion. */
  areOwn?: boolean;
}

/**
 * Moves changes that wait onto their items as these are now. Otherwise their next save would find that somebody has
 * changed the items. Where both have changed the same, the save asks.
 */
export function moveOntoStored(context: PendingContext, { tablePath, items, areOwn = false }: StoredItems): void {
  const { queue, origins, unanswered } = context;
  const isWaiting = (write: ItemOperation) =>
    write.tablePath === tablePath &&
    !write.isLoading &&
    !unanswered.has(write.id) &&
    (areOwn || write.operationType !== 'DELETE');
  const waiting = queue.getState().enqueued.filter(isWaiting);
  if (waiting.length === 0) return;
  const keyNames = keyNamesOf(context, { tablePath });
  const changes = new ItemsByKey(
    keyNames,
    waiting.flatMap(write => changedKeys(write).map(key => [key, write] as const)),
  );
  const changed = new Map<ItemOperation, Rebase>();
  for (const [key, stored, found] of items) {
    const write = changes.get(key);
    if (write) changed.set(write, { write, stored, found });
  }
  const rebases = Array.from(changed.values()).filter(
    ({ write, stored }) => diffAttributes(origins.get(write.id)?.whole, stored).length > 0,
  );
  rebaseChanges(context, rebases);
}

/** Moves changes that wait onto their items as the answers to undos of one table tell of them: their rows show these. */
export function moveWaitingChanges(context: PendingContext, results: readonly ItemOperationResult[]): void {
  const tablePath = results[0]?.tablePath ?? '';
  moveOntoStored(context, { tablePath, items: results.flatMap(itemsAfter), areOwn: true });
  moveOntoStored(context, { tablePath, items: results.flatMap(itemInTheWay) });
}

/** The item that others have changed, so that the undo was refused. With a changed key, it may be another one. */
function itemInTheWay({ error, keyChange, storedItem }: ItemOperationResult): (readonly [key: Item, stored: Item])[] {
  return error && !keyChange && storedItem ? [[storedItem, storedItem]] : [];
}

function itemsAfter(result: ItemOperationResult): (readonly [key: Item, stored: Item, before: Item | undefined])[] {
  const written = writtenItemsOf(result);
  const moved = result.keyChange && written.find(({ after }) => after)?.after;
  if (moved) return [[result.keyChange!.oldKey, moved, written.find(({ after }) => !after)?.before]];
  // An item that comes back by force may take the place of another one.
  const isSame = result.operationType === 'UPDATE';
  return written.flatMap(({ key, before, after }) =>
    after ? [[key, after, isSame ? before : undefined] as const] : [],
  );
}
