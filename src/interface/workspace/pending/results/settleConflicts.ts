import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';
import { formatCount } from '../../../../shared/text/countOf';
import { type Item, keyFingerprint } from '../../../../shared/values';
import { notifyInfo, withdrawNoticeWhen } from '../../../state/Notifications';
import { findDataTab } from '../../../state/tabs';
import { dismissToastWhen } from '../../../ui';
import { diffAttributes } from '../../updates/diffAttributes';
import type { PendingEdits } from '../createPendingEdits';
import { latestKeyOf } from '../keyMoves';
import type { PendingContext } from '../PendingServices';
import type { Origin } from '../planning/WritePlan';
import { changedKeys } from '../queuedWrites';
import { type ComparedWrite, comparisonOf, keyText } from './comparisonOf';
import { isFailedCondition, isOldItemChanged, isOldItemGone } from './failureTexts';
import { lookForGone } from './lookForGone';
import { type Conflict, isWhollyShown, notifyConflicts } from './notifyConflicts';
import { notifyOpen } from './notifyOpen';
import { movesOf } from './notifySave';
import { showStored } from './showStored';
import { rowsOf, showsAllItems, waitingConflicts } from './waitingConflicts';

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
    const isOther = plans[index]?.isOther ?? false;
    return names.length > 0 ? [{ ...each, names, isAdded, isOther, isLost: !each.stored && !whole }] : [];
  });
  const moved = compared.filter((_, index) => plans[index]?.write && plans[index].conflicts.length === 0);
  if (moved.length > 0) notifyMoves(context, moved);
  const done = outdated.filter((_, index) => !plans[index]?.write && plans[index]?.conflicts.length === 0);
  if (done[0]) {
    const subject = `Your change of item ${keyText(done[0].write)} is`;
    const text = `${done.length === 1 ? subject : `${formatCount(done.length)} of your changes are`} in the table already.`;
    notifyInfo(text);
    // The next change of the item may not be there.
    const isAnyNew = () => queue.getState().enqueued.some(({ id }) => !enqueued.has(id));
    withdrawNoticeWhen(isAnyNew, 'info', text);
  }
  if (conflicts.length > 0) {
    const isSeen = isWhollyShown(conflicts);
    for (const { write, stored } of conflicts) {
      const origin = origins.get(write.id);
      if (origin) origins.set(write.id, { ...origin, told: stored && { item: stored, isSeen } });
    }
    const tabs = context.tabs.getState().tabs.filter(({ tablePath }) => tablePath === first.write.tablePath);
    const loaded = tabs.map(tab => ({ tab, rows: rowsOf(tab, conflicts) }));
    const told = conflicts.map(conflict => {
      const [key = {}] = changedKeys(conflict.write);
      const known = loaded.filter(({ tab, rows }) => rows.get(key) || showsAllItems(tab));
      return { ...conflict, rows: new Map(known.map(({ tab, rows }) => [tab.key, rows.get(key)])) };
    });
    notifyConflicts(told, (winner, latest = told) => decide(context, edits, latest, winner));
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

/** Tells of changes that now wait on top of what others have written. */
function notifyMoves(context: PendingContext, moved: readonly ComparedWrite[]): void {
  const { tablePath = '' } = moved[0]?.failure ?? {};
  const id = movesOf(tablePath);
  notifyOpen({
    id,
    tablePath,
    kind: 'warning',
    openOf: ({ enqueued }) => {
      const waiting = new Map(enqueued.flatMap(write => (write.isLoading ? [] : [[write.id, write]])));
      return moved.flatMap(each => {
        const write = waiting.get(each.failure.id);
        return write ? [{ ...each, write }] : [];
      });
    },
    textOf: movedText,
    details: { label: 'Compare', of: open => comparisonOf(open, [], 'Your change is kept beside it: save again.') },
  });
  const items = moved.flatMap(({ failure }) => changedKeys(failure));
  dismissToastWhen(lookForGone(context, tablePath, items), id);
}

/** The items may be out of sight. */
function movedText([first, ...others]: readonly ComparedWrite[]): string {
  return first && others.length === 0
    ? `Item ${keyText(first.failure)} has changed in the table since it was loaded, so your change was not saved yet. It was put on top of the newer item: save again to keep both.`
    : `${formatCount(others.length + 1)} items have changed in the table since they were loaded, so your changes of them were not saved yet. They were put on top of the newer items: save again to keep both.`;
}

/** Saves the user's values, or drops them for those in the table. What was changed or discarded since stays so. */
function decide(
  context: PendingContext,
  edits: PendingEdits,
  conflicts: readonly Conflict[],
  winner: 'mine' | 'theirs',
): void {
  const { queue, tabs } = context;
  const tab = conflicts[0] && findDataTab(tabs.getState(), conflicts[0].write);
  const open = waitingConflicts(conflicts, queue.getState(), tab);
  const [first] = open;
  if (!first) {
    notifyInfo('There is nothing left to decide. What still waits can be saved.');
    return;
  }
  edits.rebase(
    first.write.tablePath,
    open.map(({ write, stored, seen: known, names: asked }) => ({ write, stored, known, winner, asked })),
  );
  if (winner !== 'mine') return;
  queue.dispatch({ type: 'EXECUTE_ALL', tablePath: first.write.tablePath, ids: open.map(({ write }) => write.id) });
}
