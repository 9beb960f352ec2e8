import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import { safeErrorMessage } from '../../../platform/safeErrors';
import type { ItemOperationsState } from '../../../state/operations';
import { dismissToastWhen } from '../../../ui';
import type { PendingContext } from '../PendingServices';
import { addedItemOf } from '../queuedWrites';
import { lookForGone } from '../stored/lookForGone';
import { comparisonOf, keyText } from './comparisonOf';
import { failureAdvice, failureText, isFailedCondition } from './failureTexts';
import { notifyOpen } from './notifyOpen';
import { failuresOf } from './notifySave';

const MAX_NAMED_REASONS = 3;

/** Tells of writes of one table that failed, as long as they wait to be tried again. `isSingle` says that one was sent. */
export function notifyFailures(
  context: PendingContext,
  failures: readonly ItemOperationResult[],
  isSingle = false,
): void {
  const { tablePath = '' } = failures[0] ?? {};
  const id = failuresOf(tablePath);
  notifyOpen({
    id,
    tablePath,
    kind: 'error',
    title: isSingle ? 'Operation Failed' : undefined,
    openOf: operations => stillFailed(failures, operations),
    textOf: open => safeErrorMessage(isSingle ? open.map(failureText).join() : failuresText(open), ''),
    details: {
      label: failures.length > 1 ? 'Show all failures' : 'Show Error Details',
      of: open => comparisonOf(open.map(failure => ({ failure }))),
    },
  });
  const inTheWay = failures
    .filter(({ error }) => isFailedCondition(error))
    .map(addedItemOf)
    .filter(item => item !== undefined);
  dismissToastWhen(lookForGone(context, tablePath, inTheWay), id);
}

/** What was edited or sent since, or is gone, has not failed. */
function stillFailed(
  failures: readonly ItemOperationResult[],
  { enqueued }: ItemOperationsState,
): ItemOperationResult[] {
  const failed = new Set(enqueued.flatMap(({ id, error }) => (error ? id : [])));
  return failures.filter(({ id }) => failed.has(id));
}

/** Several reasons are told with their numbers: what is true of some changes may not be true of the others. */
function reasonsText(reasons: readonly string[]): string {
  const [first = '', ...others] = new Set(reasons);
  if (others.length === 0) return first;
  const countOfReason = (reason: string) => formatCount(reasons.filter(each => each === reason).length);
  const named = [first, ...others].slice(0, MAX_NAMED_REASONS);
  return named.map(reason => `${countOfReason(reason)} of them: ${reason}`).join(' ');
}

function failuresText(failures: readonly ItemOperationResult[]): string {
  const reasons = reasonsText(failures.map(failureAdvice));
  const [first] = failures;
  const key = failures.length === 1 && first && keyText(first);
  const outcome = failures.length === 1 ? 'stays' : 'stay';
  return `${countOf(failures.length, 'operation')}${key ? ` on ${key}` : ''} failed and ${outcome} queued for retry. ${reasons}`;
}
