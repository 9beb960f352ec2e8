/*
 * Empties a table through a request whose results arrive in steps: any number of progress
 * messages, then one that is complete or carries an error. The id in runningId ties these messages
 * to the current run, and the last progress text is kept apart so that it can outlive a failure.
 * Success purges the shown records, drops waiting changes and closes the dialog, while a failure
 * or a cancellation leaves it open for another run.
 */
import Eraser from 'lucide-react/icons/eraser';
import { useContext, useEffect, useRef, useState } from 'react';
import type { TruncateResult } from '../../../shared/protocol/tables';
import { formatCount } from '../../../shared/text/countOf';
import { platform } from '../../platform';
import type { TableDialogProps } from '../../state/dialogs';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { beginTableWork } from '../../state/tableWork';
import { refetchTables, TabsContext } from '../../state/tabs';
import { Button } from '../../ui';
import { randomId } from '../../utils/randomId';
import { useIpcListener } from '../../utils/useIpcListener';
import { RemovalModal } from './RemovalModal';
import { useLostChanges } from './useLostChanges';

const IDLE = { isBusy: false, status: '', progress: 0 };

/** Removes every item of a table and keeps the table. Only the user's own Cancel stops it. */
export function TruncateTableModal({ tableName, tablePath, isVisible, onClose }: TableDialogProps) {
  const tabs = useContext(TabsContext.storeContext);
  const [typedText, setTypedText] = useState('');
  const [work, setWork] = useState(IDLE);
  const { isBusy } = work;
  // The work is registered while isBusy holds. What beginTableWork returns becomes the cleanup,
  // which runs when the work ends, the path changes or the dialog unmounts.
  useEffect(() => (isBusy ? beginTableWork('truncation', tablePath) : undefined), [isBusy, tablePath]);
  const runningId = useRef('');
  /** How far it has come, which is still true when it was stopped. */
  const removed = useRef('');
  const lostChanges = useLostChanges(tablePath, { withNewItems: false });

  function start(): void {
    const requestId = randomId(6);
    runningId.current = requestId;
    removed.current = '';
    setWork({ isBusy: true, status: 'Preparing...', progress: 0 });
    platform.channelClient.send('TRUNCATE_REQUEST', { tablePath, requestId });
  }
  function cancel(): void {
    // The id stays in runningId, since the run ends only with its last result, which receive must
    // still accept.
    platform.channelClient.send('TRUNCATE_CANCEL', { requestId: runningId.current });
    setWork({ ...work, status: 'Cancelling...' });
  }
  function receive(result: TruncateResult): void {
    if (result.requestId !== runningId.current) return;
    // Neither an error nor complete means progress, so the run stays busy and its id stays valid.
    if (!result.error && !result.complete) {
      removed.current = progressText(result);
      setWork({ isBusy: true, status: removed.current, progress: percentOf(result) });
      return;
    }
    runningId.current = '';
    // After a failure the last count stays readable. It is empty if the run failed before any
    // progress.
    setWork({ ...IDLE, status: result.error ? removed.current : '' });
    if (!result.error) {
      tabs.dispatch({ type: 'PURGE_ALL_RECORDS', tablePath });
      lostChanges.discard();
    }
    // The footer still speaks of the old rows, and a truncation that failed has left some.
    if (!result.error || removed.current) refetchTables(tabs, [tablePath]);
    if (result.error) {
      // A cancellation arrives as an error too, but the user asked for it and needs no
      // notification.
      if (!result.cancelled) notifyError(result.error.message, 'Failed to truncate table');
      return;
    }
    notifySuccess('Table truncated!');
    onClose();
  }
  useIpcListener('TRUNCATE_RESULT', receive);

  return (
    <RemovalModal
      {...work}
      isVisible={isVisible}
      onClose={onClose}
      title="Truncate Table"
      tablePath={tablePath}
      icon={Eraser}
      word="TRUNCATE"
      typedText={typedText}
      onTyped={setTypedText}
      onConfirm={start}
      cancelButton={<Button onClick={cancel}>Cancel truncation</Button>}
    >
      This action <b>cannot</b> be undone. You are about to delete all the data from table <b>{tableName}</b>.
      {lostChanges.text} If you really want to purge all records, type <b>TRUNCATE</b> to confirm.
    </RemovalModal>
  );
}

/**
 * The results without an error, which are the ones that carry counts.
 */
type Progress = Exclude<TruncateResult, { error: object }>;

function progressText({ done, scanned, unanswered }: Progress): string {
  const text = `Removed ${formatCount(done)} records (${formatCount(scanned)} scanned)`;
  return unanswered ? `${text}. ${formatCount(unanswered)} more got no answer and may or may not be removed.` : text;
}

/** The size of the table is an estimate, so the bar is full only when the work is done. */
function percentOf({ done, totalHint }: Progress): number {
  // With 25 of 200 this gives 12.5, rounded to 13; 300 of 200 would be 150 and stops at 95. A hint
  // of zero or none gives 0, which also avoids dividing by zero.
  return totalHint ? Math.min(95, Math.round((done / totalHint) * 100)) : 0;
}
