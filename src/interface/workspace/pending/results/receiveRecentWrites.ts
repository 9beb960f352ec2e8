/*
 * Takes in answers to writes that reached the table without this page following them, and puts the
 * successful ones into the history. Single batches are shown and recorded silently, while a whole
 * save is recorded first and then summed up in at most one notice. The text functions below build
 * that notice from the counts in `RecentWrites` and share their wording for saves, undos and
 * redos.
 */
import type { ItemOperationResult, RecentWrites } from '../../../../shared/protocol/tables';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { keyOfItem } from '../../../../shared/values';
import { notifyInfo, notifyWarning, withdrawNoticeWhen } from '../../../state/Notifications';
import { formatKeyText } from '../../history/entryTexts';
import { historyEntryId } from '../../history/otherHalfOf';
import { failureReason, isInDoubt, undoFailureText } from '../notices/failureTexts';
import type { PendingContext } from '../PendingServices';
import { keysOfWrite } from '../queuedWrites';
import { showStored } from '../stored/showStored';
import { recordWrites } from './recordWrites';

/**
 * With 5 unanswered writes, the notice names 3 keys and adds "and 2 more".
 */
const MAX_KEYS = 3;

/** Takes answers to writes of the page before this one. What became of them is told when all have come. */
export function showOthersWrites(context: PendingContext, results: readonly ItemOperationResult[]): void {
  const successes = results.filter(({ error }) => !error);
  showStored(context, successes);
  recordWrites(context, successes);
}

/**
 * Adds to the history what was saved while no page listened, and tells once how the save has ended. Says nothing of
 * what the user knows from another browser.
 */
export function receiveRecentWrites(context: PendingContext, save: RecentWrites): void {
  const { tablePath, keyNames, results, status, wasRunning, wasTold, failed } = save;
  const known = new Set(context.history.getState().entries[tablePath]?.map(({ id }) => id));
  // History entries have ids derived from those of the writes, so the comparison needs the same
  // derivation. A save that is received twice adds nothing the second time.
  const news = results.filter(({ id }) => !known.has(historyEntryId(id)));
  const recorded = recordWrites(context, news, { keyNames, isLate: true });
  // Recording has to come before this return: the answers of a save that is still running enter
  // the history now, though nothing is told yet.
  if (status === 'running' || (status === 'over' && wasTold && !wasRunning)) return;
  const isNews = wasRunning || recorded.some(({ entries }) => entries.length > 0);
  // This case goes first because its text includes the failures itself.
  if (status === 'cut-off') notifyWarning(cutOffText(save));
  // Of what has failed nothing else is left.
  else if (failed > 0) notifyWarning(`${savedText(save)} ${failedText(save)}`);
  else if (isNews) {
    notifyInfo(savedText(save));
    // The notice says that the changes are in the history, so it goes once the table has no
    // entries there.
    withdrawNoticeWhen(() => !context.history.getState().entries[tablePath], 'info', savedText(save));
  }
}

function cutOffText(save: RecentWrites): string {
  const { unanswered, isUndo, failed } = save;
  const event = isUndo ? 'Sorvanta ended or was reloaded during an undo.' : 'Sorvanta ended during a save.';
  const { noun, verb } = wordsOf(save);
  const outcome = `${event} ${savedText(save)}${failed > 0 ? ` ${failedText(save)}` : ''}`;
  const { length } = unanswered;
  if (length === 0) return outcome;
  const keys = unanswered.slice(0, MAX_KEYS).map(formatKeyText).join('; ');
  const others = length > MAX_KEYS ? ` and ${formatCount(length - MAX_KEYS)} more` : '';
  const subject = length === 1 ? `One ${noun}` : countOf(length, noun);
  return `${outcome} ${subject} had no answer yet and may or may not be ${verb}: look at ${keys}${others}.`;
}

function wordsOf({ isUndo, isRedo }: RecentWrites): { noun: string; verb: string } {
  // A redo is tested first, so it keeps its own words even if `isUndo` is set as well.
  if (isRedo) return { noun: 'undo', verb: 'taken back' };
  return { noun: 'change', verb: isUndo ? 'undone' : 'saved' };
}

function savedText(save: RecentWrites): string {
  const { tablePath, saved, total, status, firstFailure } = save;
  const { tableName } = parseTablePath(tablePath);
  const { noun, verb } = wordsOf(save);
  // A flat "was" needs a save that is over and a first failure that is not in doubt. Otherwise the
  // text claims only what is known.
  const isSure = status === 'over' && !(firstFailure && isInDoubt(firstFailure));
  if (saved === 0) return `No ${noun} of ${tableName} ${isSure ? 'was' : 'is known to be'} ${verb}.`;
  // Zero has returned above, so a total of one means that this one was saved. With 2 saved of 5,
  // the text starts with "2 of 5".
  const count = total === 1 ? `One ${noun}` : `${formatCount(saved)} of ${countOf(total, noun)}`;
  return `${count} of ${tableName} ${saved === 1 ? 'was' : 'were'} ${verb}, and went into the change history.`;
}

function failedText({ failed, untried = 0, firstFailure, keyNames, isUndo }: RecentWrites): string {
  const rest = untried > 0 ? `${untried === 1 ? 'One was' : `${formatCount(untried)} were`} not tried.` : '';
  // `failed` includes the untried writes. With 5 failed and 2 untried, 3 were really attempted;
  // with 2 and 2, the sentence about the untried ones says it all.
  if (failed === untried) return rest;
  const count = failed - untried;
  // Nobody should repeat a change that the table may have taken without looking.
  const isDoubtful = firstFailure !== undefined && isInDoubt(firstFailure);
  // Doubt is tested before `isUndo`, so that an undo without an answer is not reported as a plain
  // failure.
  const outcome = isDoubtful ? doubtText(count) : isUndo ? 'failed' : 'failed and must be made again';
  const [item] = firstFailure ? keysOfWrite(firstFailure) : [];
  // The key belongs to the first failure only, so with several failures the text marks it as "the
  // first".
  const place = item ? ` (${count === 1 ? '' : 'the first: '}${formatKeyText(keyOfItem(item, keyNames))})` : '';
  const reason = firstFailure ? (isUndo ? undoFailureText(firstFailure) : failureReason(firstFailure)) : '';
  return [rest, `${count === 1 ? 'One' : formatCount(count)} ${outcome}${place}.`, reason].filter(Boolean).join(' ');
}

/** Only the first failure is known. */
const doubtText = (count: number) => (count === 1 ? 'got no answer' : 'failed or got no answer');
