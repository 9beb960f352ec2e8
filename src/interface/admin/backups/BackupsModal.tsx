/*
 * Shows the backups dialog and decides which of its views is on screen. The useBackups hook holds
 * the list, the load status and the running change, and both the frame and BackupArea read that
 * one state. BackupArea adds a single piece of its own: the panel open for one backup. A row
 * button opens the panel, the panel starts the change through the hook, and a successful change
 * closes it again.
 */
import RefreshCw from 'lucide-react/icons/refresh-cw';
import { useState } from 'react';
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import type { BackupSummary } from '../../../shared/protocol/tableTools';
import type { TableDialogProps } from '../../state/dialogs';
import {
  Button,
  Callout,
  EmptyState,
  Heading,
  HelperText,
  ModalBase,
  ModalBody,
  ModalFooter,
  SectionLabel,
  Spinner,
} from '../../ui';
import { FailureNotice } from '../parts/FailureNotice';
import { failureTitle } from '../parts/failureTitle';
import { BackupList } from './BackupList';
import { CreateBackup } from './CreateBackup';
import { DeletePanel } from './DeletePanel';
import { RestorePanel } from './RestorePanel';
import { useBackups } from './useBackups';

/** Makes on-demand backups of a table, restores them into new tables, and deletes them. */
export function BackupsModal({ tableName, tablePath, isVisible, onClose }: TableDialogProps) {
  // Visibility is passed on because the hook must stop polling and stay quiet once the dialog is
  // closed.
  const state = useBackups(tablePath, isVisible);
  const { view, runningChange } = state;
  // One flag covers create, restore and delete, so while one of them runs the others cannot be
  // started and the dialog cannot be closed with its button.
  const isBusy = runningChange !== undefined;
  const isSupported = view.status !== 'unsupported';
  // The name field and the create button are held back by different rules. After a failed list the
  // status is "error": the field stays editable, but creating has to wait for a list that
  // succeeds. An unsupported endpoint loses the form and the use of Refresh.
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      isBusy={isBusy}
      modalTitle={`Backups: ${tableName}`}
      className="sm:w-190"
      content={() => (
        <ModalBody>
          <header className="flex items-start gap-4">
            <div className="min-w-0 flex-1">
              <SectionLabel>On-demand backups</SectionLabel>
              <Heading className="text-normal wrap-anywhere">{tableName}</Heading>
              <HelperText className="mt-1">
                Full snapshots stored by AWS until you delete them. Restores always create a new table.
                {state.isRefreshing && ' Refreshing every 5 seconds while work is in progress.'}
              </HelperText>
            </div>
            <Button icon={RefreshCw} isDisabled={view.status === 'loading' || !isSupported} onClick={state.load}>
              Refresh
            </Button>
          </header>
          {isSupported && (
            <CreateBackup
              tableName={tableName}
              onCreate={state.create}
              isPossible={!isBusy && view.status === 'ready'}
              isFieldDisabled={isBusy || view.status === 'loading'}
              isCreating={runningChange === 'create'}
            />
          )}
          <BackupArea tableName={tableName} state={state} />
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter
          start={
            <HelperText>AWS bills on-demand backups per GB-month. Sizes update roughly every six hours.</HelperText>
          }
        >
          <Button isDisabled={isBusy} onClick={onClose}>
            Close
          </Button>
        </ModalFooter>
      )}
    />
  );
}

interface BackupAreaProps {
  tableName: string;
  state: ReturnType<typeof useBackups>;
}

/** The backups, or what is about to be done to one of them. */
function BackupArea({ tableName, state }: BackupAreaProps) {
  const { view, backups, runningChange, load, restore, remove } = state;
  // Keeps the backup as it was when its button was clicked, so a refresh of the list does not
  // change the target of an open panel. Undefined means the list is shown.
  const [panel, setPanel] = useState<{ kind: 'restore' | 'delete'; backup: BackupSummary }>();
  const closePanel = () => setPanel(undefined);
  // The hook's promise gives whether the change went well. On false the panel stays open, so what
  // the user typed is kept for another try.
  const closeAfter = async (change: Promise<boolean>) => (await change) && closePanel();

  // Comes before the panel, since no change can succeed on such an endpoint.
  if (view.status === 'unsupported') return <UnsupportedNotice error={view.error} />;
  // Checked ahead of loading and error, so a reload or a failed one does not unmount an open panel
  // and lose its input.
  if (panel) {
    const { kind, backup } = panel;
    // isBusy is set by any change, isRunning just by the panel's own kind. While a create runs, an
    // open delete panel is disabled but does not say "Deleting...".
    const props = {
      backup,
      isBusy: runningChange !== undefined,
      isRunning: runningChange === kind,
      onClose: closePanel,
    };
    return kind === 'restore' ? (
      <RestorePanel {...props} tableName={tableName} onRestore={target => closeAfter(restore(backup, target))} />
    ) : (
      <DeletePanel {...props} onDelete={() => closeAfter(remove(backup))} />
    );
  }
  if (view.status === 'loading') {
    return <EmptyState role="status" title={<Spinner />} description="Loading backups from DynamoDB..." />;
  }
  if (view.status === 'error') {
    return (
      <FailureNotice
        title={failureTitle(view.error, { validation: 'Check the request' })}
        error={view.error}
        onRetry={load}
      />
    );
  }
  // Loading and error have returned by now, so an empty list here really means that there are no
  // backups.
  if (backups.length === 0) {
    return (
      <EmptyState
        title="No backups yet."
        description={`Create an on-demand backup to snapshot ${tableName} at this moment. Backups do not affect table performance.`}
      />
    );
  }
  // Both callbacks merely open a panel; nothing is sent until the user submits it.
  return (
    <BackupList
      backups={backups}
      isBusy={runningChange !== undefined}
      onRestore={backup => setPanel({ kind: 'restore', backup })}
      onDelete={backup => setPanel({ kind: 'delete', backup })}
    />
  );
}

/**
 * The code is put before the message when there is one, as in "UnknownOperationException:
 * Unknown". Without a message the whole line is left out, even if there is a code.
 */
function UnsupportedNotice({ error: { code, message } }: { error: ControlPlaneError }) {
  return (
    <Callout tone="warning" icon role="status" title="Backups are not available for this table.">
      <p>
        DynamoDB Local and most DynamoDB-compatible emulators do not implement on-demand backups (ListBackups,
        CreateBackup, RestoreTableFromBackup). Connect to a real AWS region to use them.
      </p>
      {message && <code className="mt-1 block font-code text-bar">{code ? `${code}: ${message}` : message}</code>}
    </Callout>
  );
}
