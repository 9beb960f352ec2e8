import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';
import { formatCount } from '../../../../shared/text/countOf';
import { type Item, keyFingerprint } from '../../../../shared/values';
import { notifyInfo, notifyWarning } from '../../../state/Notifications';
import { findDataTab, findLoadedItem } from '../../../state/tabs';
import { diffAttributes } from '../../updates/diffAttributes';
import type { PendingEdits } from '../createPendingEdits';
import { latestKeyOf } from '../keyMoves';
import type { PendingContext } from '../PendingServices';
import type { Origin } from '../planning/WritePlan';
import { changedKeys } from '../queuedWrites';
import { comparisonOf, keyText } from './comparisonOf';
import { isFailedCondition, isOldItemChanged, isOldItemGone } from './failureTexts';
import { type Conflict, isWhollyShown, notifyConflicts } from './notifyConflicts';
import { movesOf } from './notifySave';
import { showStored } from './showStored';
import { waitingConflicts } from './waitingConflicts';

/**
 * Looks after changes of one table that were not saved because their items have changed: they move onto the items as
 * these are now. Where both have changed the same attributes, the user is asked. Gives back all other failures.
 */
export function settleConflicts(
  context: PendingContext,
  edits: PendingEdits,
  failures: readonly ItemOperationResult[],
): ItemOperationResult[] {
  const { queue, origins } = context;
  showStored(context, failures);
  const enqueued = new Map(queue.getState().enqueued.map(write => [write.id, write]));
  const outdated = failures.flatMap(failure => {
    const write = enqueued.get(failure.id);
    if (!write || !origins.has(failure.id) || !isOfStoredItem(write, failure)) return [];
    const { item: seen } = origins.get(failure.id) ?? {};
    return { failure, write, seen, stored: failure.storedItem ?? movedItemOf(context, write) };
  });
  const gone = outdated.flatMap(({ write, stored }) => (stored ? [] : write));
  context.gone.add([...gone, ...failures.filter(isBehindAnother)]);
  const [first] = outdated;
  if (!first) return [...failures];

  const compared = outdated.map(({ failure, write, seen, stored }) => ({
    failure,
    seen,
    names: changedNames(origins.get(write.id), stored),
  }));
  const plans = edits.rebase(first.write.tablePath, outdated);
  const conflicts = outdated.flatMap((each, index): Conflict[] => {
    const names = plans[index]?.conflicts ?? [];
    const { item = {}, whole } = origins.get(each.write.id) ?? {};
    const isAdded = !Object.hasOwn(item, names[0] ?? '');
    return names.length > 0 ? [{ ...each, names, isAdded, isLost: !each.stored && !whole }] : [];
  });
  const moved = compared.filter((_, index) => plans[index]?.write && plans[index].conflicts.length === 0);
  const [firstMoved] = moved;
  if (firstMoved) {
    const next = 'Your change is kept beside it: save again.';
    notifyWarning(movedText(moved.length, firstMoved.failure), movesOf(first.write.tablePath), () =>
      comparisonOf(moved, [], next),
    );
  }
  const done = plans.length - moved.length - conflicts.length;
  if (done > 0)
    notifyInfo(`The table holds ${done === 1 ? 'the change' : `${formatCount(done)} of the changes`} already.`);
  if (conflicts.length > 0) {
    const isSeen = isWhollyShown(conflicts);
    for (const { write, stored } of conflicts) {
      const origin = origins.get(write.id);
      if (origin) origins.set(write.id, { ...origin, told: stored && { item: stored, isSeen } });
    }
    const returnedItemOf = watchReturns(context, conflicts);
    notifyConflicts(conflicts, winner => decide(context, edits, conflicts, { winner, returnedItemOf }));
  }
  const settled = new Set(outdated.map(({ failure }) => failure));
  return failures.filter(failure => !settled.has(failure));
}

/** The item where it is now, when an undo has given it its former key while the write was on its way. */
function movedItemOf({ keyMoves, history }: PendingContext, write: ItemOperation): Item | undefined {
  const { tablePath, startDate } = write;
  const [key = {}] = changedKeys(write);
  const latestKey = latestKeyOf(key, { tablePath, at: Number(startDate) }, keyMoves);
  if (latestKey === key) return undefined;
  const identity = keyFingerprint(latestKey);
  return history.getState().entries[tablePath]?.find(entry => keyFingerprint(entry.key) === identity)?.after;
}

/** The attributes that are known to have changed: what was not loaded may have been there before. */
function changedNames({ item, whole }: Partial<Origin> = {}, stored: Item | undefined): string[] {
  const changes = diffAttributes(whole ?? item, stored);
  return changes.filter(({ type }) => whole || type !== 'added').map(({ attribute }) => attribute);
}

/** Whether the write failed because of the item that it changes, and not because of one in its way. */
function isOfStoredItem({ operationType, keyChange }: ItemOperation, { error }: ItemOperationResult): boolean {
  return keyChange ? isOldItemChanged(error) : operationType === 'UPDATE' && isFailedCondition(error);
}

/** Whether the write found the item gone that was to get another key, and another one there. */
function isBehindAnother({ keyChange, error }: ItemOperationResult): boolean {
  return keyChange !== undefined && isOldItemGone(error) && !isOldItemChanged(error);
}

/** Gives the item of a write when it has come back to the rows since, as by an undo of its deletion. */
function watchReturns({ tabs }: PendingContext, conflicts: readonly Conflict[]) {
  const loadedItemOf = (write: ItemOperation) => {
    const tab = findDataTab(tabs.getState(), write);
    return tab && findLoadedItem(tab, changedKeys(write)[0]!);
  };
  const before = new Map(conflicts.map(({ write }) => [write.id, loadedItemOf(write)]));
  return (write: ItemOperation): Item | undefined => {
    const item = loadedItemOf(write);
    return item === before.get(write.id) ? undefined : item;
  };
}

/** The items may be out of sight. */
function movedText(count: number, first: ItemOperationResult): string {
  return count === 1
    ? `Item ${keyText(first)} has changed in the table since it was loaded, so your change was not saved yet. It was put on top of the newer item: save again to keep both.`
    : `${formatCount(count)} items have changed in the table since they were loaded, so your changes of them were not saved yet. They were put on top of the newer items: save again to keep both.`;
}

/** Saves the user's values, or drops them for those in the table. What was changed or discarded since stays so. */
function decide(
  context: PendingContext,
  edits: PendingEdits,
  conflicts: readonly Conflict[],
  { winner, returnedItemOf }: { winner: 'mine' | 'theirs'; returnedItemOf: (write: ItemOperation) => Item | undefined },
): void {
  const { queue } = context;
  const open = waitingConflicts(conflicts, queue.getState());
  const [first] = open;
  if (!first) {
    notifyInfo('These changes are no longer waiting.');
    return;
  }
  edits.rebase(
    first.write.tablePath,
    open.map(({ write, stored = returnedItemOf(write), names: asked }) => ({ write, stored, winner, asked })),
  );
  if (winner !== 'mine') return;
  queue.dispatch({ type: 'EXECUTE_ALL', tablePath: first.write.tablePath, ids: open.map(({ write }) => write.id) });
}
