import { formatCount } from '../../../../shared/text/countOf';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import type { UndoOutcome } from '../UndoRun';
import { comparisonOf } from './comparisonOf';
import { undoFailureText } from './failureTexts';

/** Tells how the undo of one or more changes has ended. */
export function notifyUndone({ total, undone, failures }: UndoOutcome): void {
  if (undone > 0) notifySuccess(undone === 1 ? 'Change reverted.' : `${formatCount(undone)} changes reverted.`);
  const [first] = failures;
  if (!first) return;
  const text = undoFailureText(first);
  const details = () => comparisonOf(failures.map(failure => ({ failure })));
  if (total === 1) {
    notifyError(text, 'Undo failed', details);
  } else {
    const isInDoubt = failures.some(({ error }) => error && 'outcome' in error && error.outcome === 'unknown');
    const outcome = isInDoubt ? 'may not have been reverted' : 'were not reverted';
    const count = `${formatCount(total - undone)} of ${formatCount(total)} changes ${outcome}.`;
    notifyError(`${count} ${text}`, 'Undo failed', details);
  }
}
