import { notifyError, notifySuccess } from '../../../state/Notifications';
import type { UndoOutcome } from '../UndoRun';
import { comparisonOf } from './comparisonOf';
import { undoFailureText } from './failureTexts';

/** Tells how the undo of one or more changes has ended. */
export function notifyUndone({ total, undone, failures }: UndoOutcome): void {
  if (undone > 0) notifySuccess(undone === 1 ? 'Change reverted.' : `${undone} changes reverted.`);
  const [first] = failures;
  if (!first) return;
  const text = undoFailureText(first);
  const details = () => comparisonOf(failures.map(failure => ({ failure })));
  if (total === 1) {
    notifyError(text, 'Undo failed', details);
  } else {
    const count = `${total - undone} of ${total} changes were not reverted.`;
    notifyError(`${count} ${text}`, 'Undo failed', details);
  }
}
