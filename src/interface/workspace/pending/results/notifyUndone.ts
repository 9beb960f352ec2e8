import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { formatCount } from '../../../../shared/text/countOf';
import { notifyError, notifySuccess, withdrawNotice } from '../../../state/Notifications';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import type { PendingContext } from '../PendingServices';
import type { UndoOutcome } from '../UndoRun';
import { comparisonOf, keyText } from './comparisonOf';
import { isFailedCondition, isInDoubt, undoFailureText } from './failureTexts';
import { undosOf } from './notifySave';

/**
 * Tells how the undo of one or more changes of a table has ended. What was said of the one before it goes. `force`
 * takes back the changes of these ids although their items have changed since.
 */
export function notifyUndone(
  { history }: Pick<PendingContext, 'history'>,
  tablePath: string,
  { total, undone, failures }: UndoOutcome,
  force: (ids: readonly string[]) => void,
): void {
  const subject = undosOf(tablePath);
  if (undone > 0) notifySuccess(undone === 1 ? 'Change reverted.' : `${formatCount(undone)} changes reverted.`);
  const [first] = failures;
  if (!first) {
    // Some may have been refused before anything was sent.
    if (undone >= total) withdrawNotice('error', subject);
    return;
  }
  const text = undoFailureText(first);
  const changes = history.getState().entries[tablePath] ?? [];
  const refused = failures.flatMap(({ error, undoOf }) => (undoOf && isFailedCondition(error) ? undoOf : []));
  const label = refused.length > 1 ? `Force undo of all ${formatCount(refused.length)}` : 'Force undo';
  const details = () =>
    comparisonOf(
      failures.map(failure => ({ failure, names: changedSince(failure, changes) })),
      refused.length > 0 ? [{ label, choose: () => force(refused) }] : [],
    );
  if (total === 1) {
    // The history may be closed by now.
    const item = keyText(first);
    notifyError(item ? text.replace(/^The item\b/, `Item ${item}`) : text, 'Undo failed', details, subject);
  } else {
    const verb = total - undone === 1 ? 'was' : 'were';
    const outcome = failures.some(isInDoubt) ? 'may not have been reverted' : `${verb} not reverted`;
    const count = `${formatCount(total - undone)} of ${formatCount(total)} changes ${outcome}.`;
    const areAlike = new Set(failures.map(undoFailureText)).size === 1;
    notifyError(
      `${count} ${areAlike ? text : 'The history says why for each that was tried.'}`,
      'Undo failed',
      details,
      subject,
    );
  }
}

/** The attributes that the table does not hold any more as the change left them. */
function changedSince(failure: ItemOperationResult, changes: readonly ItemHistoryEntry[]): string[] {
  const { undoOf, storedItem, keyChange } = failure;
  // With a changed key, it may be another item.
  const entry = keyChange ? undefined : changes.find(({ id }) => id === undoOf);
  if (!entry?.after || !storedItem) return [];
  const names = diffAttributes(entry.after, storedItem).map(({ attribute }) => attribute);
  return names.filter(name => !Object.hasOwn(entry.key, name));
}
