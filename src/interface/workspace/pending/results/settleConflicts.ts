import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';
import { formatCount } from '../../../../shared/text/countOf';
import { type Item, keyFingerprint } from '../../../../shared/values';
import { notifyInfo, withdrawNoticeWhen } from '../../../state/Notifications';
import { findDataTab } from '../../../state/tabs';
import { dismissToastWhen } from '../../../ui';
import { diffAttributes } from '../../updates/diffAttributes';
import { latestKeyOf } from '../keyMoves';
import { type ComparedWrite, comparisonOf, keyText } from '../notices/comparisonOf';
import { isFailedCondition, isOldItemChanged, isOldItemGone } from '../notices/failureTexts';
import { type Conflict, isWhollyShown, notifyConflicts } from '../notices/notifyConflicts';
import { notifyOpen } from '../notices/notifyOpen';
import { conflictsOf, movesOf } from '../notices/notifySave';
import { stillWaiting, waitingConflicts, withShownRows } from '../notices/waitingConflicts';
import type { PendingContext } from '../PendingServices';
import type { Origin } from '../planning/WritePlan';
import { changedKeys } from '../queuedWrites';
import { lookForGone } from '../stored/lookForGone';
import { rebaseChanges } from '../stored/rebaseChanges';
import { showStored } from '../stored/showStored';
import { isWrittenSince } from './recordWrites';

/**
 * Looks after changes of one table that were not saved because their items have changed: they move onto the items as
 * these are now. Where both have changed the same attributes, the user is asked. Gives back all other failures.
 */
export function settleConflicts(
  context: PendingContext,
  failures: readonly ItemOperationResult[],
): ItemOperationResult[] {
  showStored(context, failures);
  const enqueued = new Map(context.queue.getState().enqueued.map(write => [write.id, write]));
  const outdated = failures.flatMap((failure): Conflict[] => {
    const write = enqueued.get(failure.id);
    const origin = context.origins.get(failure.id);
    if (!write || !origin || !isOfStoredItem(write, failure)) return [];
    const stored = failure.storedItem ?? movedItemOf(context, write);
    const isLost = !stored && !origin.whole;
    return [{ failure, write, seen: origin.item, stored, names: changedNames(origin, stored), isLost }];
  });
  const gone = outdated.filter(({ stored }) => !stored).map(({ write }) => write);
  context.gone.add([...gone, ...failures.filter(isBehindAnother)]);

  const plans = rebaseChanges(context, outdated);
  const planned = outdated.map((conflict, index) => ({ ...conflict, plan: plans[index]! }));
  const settled = planned.filter(({ plan }) => plan.conflicts.length === 0);
  const moved = settled.filter(({ plan }) => plan.write);
  const done = settled.filter(({ plan }) => !plan.write);
  const open = planned.filter(({ plan }) => plan.conflicts.length > 0);
  if (moved.length > 0) notifyMoves(context, moved);
  if (done.length > 0) notifyDone(context, done);
  if (open.length > 0) {
    const conflicts = open.map(({ plan, ...each }) => ({ ...each, names: plan.conflicts }));
    askAbout(context, conflicts);
  }
  const told = new Set(outdated.map(({ failure }) => failure));
  return failures.filter(failure => !told.has(failure));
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
function changedNames({ item, whole }: Origin, stored: Item | undefined): string[] {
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

/** Tells of changes that now wait on top of what others have written. */
function notifyMoves(context: PendingContext, moved: readonly Conflict[]): void {
  const { tablePath } = moved[0]!.write;
  const id = movesOf(tablePath);
  notifyOpen({
    id,
    tablePath,
    kind: 'warning',
    openOf: operations => stillWaiting(moved, operations),
    textOf: movedText,
    details: { label: 'Compare', of: open => comparisonOf(open, [], 'Your change is kept beside it: save again.') },
  });
  const items = moved.flatMap(({ failure }) => changedKeys(failure));
  dismissToastWhen(lookForGone(context, tablePath, items), id);
}

/** Tells of changes that others have made as well. */
function notifyDone({ queue }: PendingContext, done: readonly Conflict[]): void {
  const subject = `Your change of item ${keyText(done[0]!.write)} is`;
  const text = `${done.length === 1 ? subject : `${formatCount(done.length)} of your changes are`} in the table already.`;
  notifyInfo(text);
  // The next change of the item may not be there.
  const known = new Set(queue.getState().enqueued.map(({ id }) => id));
  const isAnyNew = () => queue.getState().enqueued.some(({ id }) => !known.has(id));
  withdrawNoticeWhen(isAnyNew, 'info', text);
}

/** Asks whose values count. */
function askAbout(context: PendingContext, conflicts: readonly Conflict[]): void {
  const { origins, tabs } = context;
  const { tablePath } = conflicts[0]!.write;
  const isSeen = isWhollyShown(conflicts);
  for (const { write, stored } of conflicts) {
    origins.set(write.id, { ...origins.get(write.id)!, told: stored && { item: stored, isSeen } });
  }
  const tabsOfTable = tabs.getState().tabs.filter(tab => tab.tablePath === tablePath);
  const told = withShownRows(conflicts, tabsOfTable);
  notifyConflicts(told, (winner, latest = told) => decide(context, latest, winner));
  // An undo may bring items back where no row shows them. Their changes then wait on top of these.
  const at = Date.now();
  const isBack = ({ write, stored }: Conflict) =>
    !stored && changedKeys(write).some(key => isWrittenSince(context, { tablePath, key, at }));
  dismissToastWhen(() => told.every(isBack), conflictsOf(tablePath));
}

/** The items may be out of sight. */
function movedText([first, ...others]: readonly ComparedWrite[]): string {
  return first && others.length === 0
    ? `Item ${keyText(first.failure)} has changed in the table since it was loaded, so your change was not saved yet. It was put on top of the newer item: save again to keep both.`
    : `${formatCount(others.length + 1)} items have changed in the table since they were loaded, so your changes of them were not saved yet. They were put on top of the newer items: save again to keep both.`;
}

/** Saves the user's values, or drops them for those in the table. What was changed or discarded since stays so. */
function decide(context: PendingContext, conflicts: readonly Conflict[], winner: 'mine' | 'theirs'): void {
  const { queue, tabs } = context;
  const tab = conflicts[0] && findDataTab(tabs.getState(), conflicts[0].write);
  const open = waitingConflicts(conflicts, queue.getState(), tab);
  const [first] = open;
  if (!first) {
    notifyInfo('There is nothing left to decide. What still waits can be saved.');
    return;
  }
  rebaseChanges(
    context,
    open.map(({ write, stored, names: asked }) => ({ write, stored, winner, asked })),
  );
  if (winner !== 'mine') return;
  queue.dispatch({ type: 'EXECUTE_ALL', tablePath: first.write.tablePath, ids: open.map(({ write }) => write.id) });
}
