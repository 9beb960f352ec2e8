/*
 * Sends an operation and turns whatever comes back into a kept result and a notice. There are
 * three ends: a reply with a result, a reply with an error, and a thrown failure. The running flag
 * and the result are kept by place, so a reply that arrives after the screen has gone is still
 * there when it returns.
 */
import { useContext } from 'react';
import type { ExecuteReply } from '../../../../shared/protocol/tableTools';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import { doTableWork } from '../../../state/tableWork';
import { refetchTables, TabsContext } from '../../../state/tabs';
import { useKeptState } from './useKeptState';

export interface OperationResult {
  /** What was filled in for it. */
  input: string;
  title: string;
  /**
   * The reply's result, {} when it has none, or an object with the error.
   */
  data: unknown;
}

export interface OperationRun {
  input: string;
  subject: 'Operation' | 'Transaction';
  /**
   * Decides both whether the work goes through doTableWork and whether the table is read again
   * afterwards.
   */
  isWrite: boolean;
  send: () => Promise<ExecuteReply | undefined>;
}

/** Runs one operation at a time in a place, and keeps what came of the last one. */
export function useOperationRun(place: string, tablePath: string) {
  const tabs = useContext(TabsContext.storeContext);
  const [isRunning, setRunning] = useKeptState(`running ${place}`, () => false);
  const [result, setResult] = useKeptState<OperationResult | undefined>(`result ${place}`, () => undefined);

  async function run({ input, subject, isWrite, send }: OperationRun): Promise<void> {
    setRunning(true);
    setResult(undefined);
    try {
      const reply = await (isWrite ? doTableWork('operation', tablePath, send) : send());
      // Lands in the catch below, so a missing reply is shown as a failure and causes no refetch.
      if (!reply) throw new Error('No response from the main process.');
      const { error, params } = reply;
      // A write whose outcome is unknown may have reached the table, so it is read again just as
      // after a success. Any other error skips this.
      if (isWrite && (!error || error.outcome === 'unknown')) refetchTables(tabs, [tablePath]);
      if (error) {
        const title = `${subject} ${error.outcome === 'unknown' ? 'got no answer' : 'failed'}`;
        // Where it happened in the program's own code would hide why; the details have it.
        const shown = { ...error, stack: undefined };
        setResult({ input, title, data: { error: shown, params } });
        // The notice gets the whole error, stack included, unlike the result above.
        notifyError(error, title, () => ({ type: 'SHOW_MODAL', data: { error }, params }));
      } else {
        setResult({ input, title: `${subject} result`, data: reply.result ?? {} });
        notifySuccess(`${subject} succeeded!`);
      }
    } catch (failure) {
      const message = safeErrorMessage(failure);
      setResult({ input, title: `${subject} failed`, data: { error: { message } } });
      notifyError(message, `${subject} failed`);
    } finally {
      // Runs after each of the three ends; without it a failure would leave the place marked as
      // running.
      setRunning(false);
    }
  }

  return { isRunning, result, run, clearResult: () => setResult(undefined) };
}
