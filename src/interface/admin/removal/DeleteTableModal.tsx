/*
 * Runs the deletion of a table from the typed word to the answer of the backend. Confirming sends
 * a request under a fresh id, and the listener accepts only the result that carries this id. A
 * success takes the table out of the tabs, drops its waiting changes and closes the dialog. A
 * failure leaves the dialog open with the reason.
 */
import Trash2 from 'lucide-react/icons/trash-2';
import { useContext, useRef, useState } from 'react';
import type { DeleteTableResult } from '../../../shared/protocol/tables';
import { failureCauseOf } from '../../../shared/text/failureKind';
import { platform } from '../../platform';
import type { TableDialogProps } from '../../state/dialogs';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { TabsContext } from '../../state/tabs';
import { randomId } from '../../utils/randomId';
import { useIpcListener } from '../../utils/useIpcListener';
import { RemovalModal } from './RemovalModal';
import { useLostChanges } from './useLostChanges';

/** Deletes a table. Once begun, that cannot be stopped. */
export function DeleteTableModal({ tableName, tablePath, isVisible, onClose }: TableDialogProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const [typedText, setTypedText] = useState('');
  const [work, setWork] = useState({ isBusy: false, status: '' });
  // The id of the request that still awaits its result, or empty when none does. A ref lets the
  // listener compare it without a render.
  const runningId = useRef('');
  const lostChanges = useLostChanges(tablePath, { withNewItems: true });

  function start(): void {
    const requestId = randomId(6);
    runningId.current = requestId;
    setWork({ isBusy: true, status: 'Preparing...' });
    platform.channelClient.send('DELETE_TABLE_REQUEST', { tablePath, requestId });
  }
  function receive({ requestId, error }: DeleteTableResult): void {
    if (requestId !== runningId.current) return;
    runningId.current = '';
    // Cleared on failure too, so a second attempt needs the word typed anew.
    setTypedText('');
    // Somebody else may have deleted it.
    if (!error || failureCauseOf(error) === 'missing') {
      // Also runs for an error whose cause is a missing table: the tabs let go of it, although the
      // error is still reported below and the dialog stays open.
      dispatch({ type: 'REMOVE_TABLE', tablePath });
      lostChanges.discard();
    }
    if (error) {
      const { code, message } = error;
      setWork({ isBusy: false, status: `Failed to delete table: ${message}` });
      // Handed over as a function, which yields the action that shows the whole error.
      const showDetails = () => ({ type: 'SHOW_MODAL', data: error }) as const;
      notifyError(code ? `${code}: ${message}` : message, 'Delete table failed', showDetails);
      return;
    }
    setWork({ isBusy: false, status: 'Table removed!' });
    notifySuccess('Table removed!');
    onClose();
  }
  useIpcListener('DELETE_TABLE_RESULT', receive);

  return (
    <RemovalModal
      {...work}
      isVisible={isVisible}
      onClose={onClose}
      title="Delete Table"
      tablePath={tablePath}
      icon={Trash2}
      word="DELETE"
      typedText={typedText}
      onTyped={setTypedText}
      onConfirm={start}
    >
      This action <b>cannot</b> be undone. You are about to delete the table and all the data from table{' '}
      <b>{tableName}</b>.{lostChanges.text} If you really want to delete table, type <b>DELETE</b> to confirm.
    </RemovalModal>
  );
}
