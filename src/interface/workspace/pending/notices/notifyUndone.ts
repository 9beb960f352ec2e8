import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import type { ShowModal } from '../../../state/errorModal';
import { notifyError, notifySuccess, withdrawNotice, withdrawNoticeWhen } from '../../../state/Notifications';
import { formatKeyText } from '../../history/entryTexts';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import type { PendingContext } from '../PendingServices';
import { forceAdvice, type UndoRefusal } from '../planning/UndoRefusal';
import { undoneIdsOf } from '../queuedWrites';
import type { UndoOutcome } from '../UndoRun';
import { comparisonOf, keyText } from './comparisonOf';
import { isFailedCondition, isInDoubt, undoFailureText, undoRefusalOf } from './failureTexts';
import { undosOf } from './notifySave';

type Services = Pick<PendingContext, 'history'>;

const SEE_HISTORY = 'The history says why for each that was tried.';

/**
 * Tells how the undo of one or more changes of a table has ended. What was said of the one before it goes. `force`
 * takes back the changes of these ids although their items have changed since.
 */
export function notifyUndone(
  services: Services,
  tablePath: string,
  outcome: UndoOutcome,
  force: (ids: readonly string[]) => void,
): void {
  const { total, undone, failures, refusedIds } = outcome;
  if (undone > 0) notifySuccess(successText(outcome));
  if (failures.length > 0) {
    tellRefusal(services, tablePath, refusalOf(outcome, services.history.getState().entries[tablePath] ?? [], force));
  } else if (undone === total) {
    withdrawNotice('error', undosOf(tablePath));
  } else if (refusedIds.length > 1) {
    // A single one was told of when it was refused.
    const { noun, verb } = wordsOf(outcome);
    const reason = `${formatCount(refusedIds.length)} of ${formatCount(total)} ${noun}s were not ${verb}.`;
    tellRefusal(services, tablePath, { reason, advice: SEE_HISTORY, entryIds: refusedIds.map(id => [id]) });
  }
}

/** Whoever takes an undo back may find what others had written before it, and not the change. */
function wordsOf({ isRedo }: UndoOutcome): { noun: string; verb: string } {
  return isRedo ? { noun: 'undo', verb: 'taken back' } : { noun: 'change', verb: 'reverted' };
}

function successText(outcome: UndoOutcome): string {
  const { undone, isRedo, deletedAgain } = outcome;
  const { noun, verb } = wordsOf(outcome);
  const text = `${undone === 1 ? (isRedo ? 'Undo' : 'Change') : countOf(undone, noun)} ${verb}.`;
  if (deletedAgain === 0) return text;
  // The change may have been another one, of an item that was gone by then.
  return `${text} ${countOf(deletedAgain, 'item')} ${deletedAgain === 1 ? 'was' : 'were'} deleted.`;
}

function refusalOf(
  outcomeOfAll: UndoOutcome,
  changes: readonly ItemHistoryEntry[],
  force: (ids: readonly string[]) => void,
): Refusal {
  const { total, undone, failures, refusedIds } = outcomeOfAll;
  const refused = failures.flatMap(({ error, undoOf }) => (undoOf && isFailedCondition(error) ? undoOf : []));
  const label = refused.length > 1 ? `Force undo of all ${formatCount(refused.length)}` : 'Force undo';
  const left = total - undone;
  const isDoubtful = failures.some(isInDoubt);
  const outcome = isDoubtful ? 'may not have been' : left === 1 ? 'was not' : 'were not';
  const { noun, verb } = wordsOf(outcomeOfAll);
  const count = `${formatCount(left)} of ${formatCount(total)} ${noun}s ${outcome} ${verb}.`;
  const [first] = failures as [ItemOperationResult];
  const text = undoFailureText(first);
  // Without access, nothing can be undone any more.
  const isReasonOfAll =
    refusedIds.length === 0 &&
    !isFailedCondition(first.error) &&
    failures.every(each => undoFailureText(each) === text);
  const change = changes.find(({ id }) => id === first.undoOf);
  const item = left === 1 ? (keyText(first) ?? (change && formatKeyText(change.key))) : undefined;
  const told = left === 1 || isReasonOfAll ? undoRefusalOf(first, item) : { reason: '', advice: SEE_HISTORY };
  return {
    ...told,
    isDoubtful,
    reason: [total > 1 && count, told.reason].filter(Boolean).join(' '),
    entryIds: failures.map(undoneIdsOf),
    details: () =>
      comparisonOf(
        failures.map(failure => ({ failure, names: changedSince(failure, changes) })),
        refused.length > 0 ? [{ label, choose: () => force(refused) }] : [],
      ),
  };
}

interface Refusal extends UndoRefusal {
  /** Sends the user to the history, in place of what can be done by force. */
  advice?: string;
  /** Whether the undo may have reached the table. */
  isDoubtful?: boolean;
  /** Of the changes; an item that had got another key has two, one of which has the reason. */
  entryIds: readonly (readonly string[])[];
  details?: () => ShowModal;
}

/** What it says matters until the history has no reason left: some of many may be undone a moment later. */
export function tellRefusal(
  { history }: Services,
  tablePath: string,
  { reason, byForce, advice, isDoubtful, entryIds, details }: Refusal,
): void {
  const subject = undosOf(tablePath);
  const isInHistory = () => {
    const entries = history.getState().entries[tablePath] ?? [];
    const refused = new Set(entries.flatMap(({ id, undoError }) => (undoError ? id : [])));
    return entryIds.some(ids => ids.some(id => refused.has(id)));
  };
  const isKnown = isInHistory();
  const title = isDoubtful ? 'Undo without an answer' : 'Undo failed';
  const place = details ? ' in the details or in the history' : ' in the history';
  const next = byForce ? forceAdvice(byForce, place) : advice;
  notifyError(isKnown && next ? `${reason} ${next}` : reason, title, details, subject);
  if (isKnown) withdrawNoticeWhen(() => !isInHistory(), 'error', subject);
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
