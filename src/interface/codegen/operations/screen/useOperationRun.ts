import { useState } from 'react';
import type { ExecuteReply } from '../../../../shared/protocol/tableTools';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { notifyError, notifySuccess } from '../../../state/Notifications';

export interface OperationResult {
  title: string;
  data: unknown;
}

/** Runs one operation at a time, and keeps what came of the last one. */
export function useOperationRun() {
  const [isRunning, setRunning] = useState(false);
  const [result, setResult] = useState<OperationResult>();

  /** `subject` is "Operation" or "Transaction". */
  async function run(subject: string, send: () => Promise<ExecuteReply | undefined>): Promise<void> {
    setRunning(true);
    setResult(undefined);
    try {
      const reply = await send();
      if (!reply) throw new Error('No response from the main process.');
      const { error, params } = reply;
      if (error) {
        // Where it happened in the program's own code would hide why; the details have it.
        const shown = { ...error, stack: undefined };
        setResult({ title: `${subject} failed`, data: { error: shown, params } });
        notifyError(error, `${subject} failed`, () => ({ type: 'SHOW_MODAL', data: { error }, params }));
      } else {
        setResult({ title: `${subject} result`, data: reply.result ?? {} });
        notifySuccess(`${subject} succeeded!`);
      }
    } catch (failure) {
      const message = safeErrorMessage(failure);
      setResult({ title: `${subject} failed`, data: { error: { message } } });
      notifyError(message, `${subject} failed`);
    } finally {
      setRunning(false);
    }
  }

  return { isRunning, result, run, clearResult: () => setResult(undefined) };
}
