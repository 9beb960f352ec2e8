/*
 * Draws a table with one row per backup and leaves every decision about restoring or deleting to
 * its caller. The helpers from backupTexts supply the tone, size and time texts and also tell
 * which buttons a row may offer. A click hands the whole backup object back through onRestore or
 * onDelete; nothing is requested or changed here.
 */
import type { ReactNode } from 'react';
import type { BackupSummary } from '../../../shared/protocol/tableTools';
import { Badge, Button, PanelFrame } from '../../ui';
import { backupTone, formatBackupSize, formatBackupTime, isBackupInProgress, isBackupReady } from './backupTexts';

export interface BackupListProps {
  backups: readonly BackupSummary[];
  /**
   * Disables both buttons in all rows at once, whichever backup the running change concerns.
   */
  isBusy: boolean;
  /**
   * Gets the summary as it was when the row was last drawn, so a later refresh does not alter what
   * the caller holds.
   */
  onRestore: (backup: BackupSummary) => void;
  onDelete: (backup: BackupSummary) => void;
}

export function BackupList({ backups, isBusy, onRestore, onDelete }: BackupListProps) {
  // Rows are keyed by ARN, so two backups may share a name. The type badge is left out for USER
  // backups and for those without a type. The two buttons follow different rules: Restore needs a
  // ready backup, while Delete is held back just while work on the backup is in progress, so one
  // that is not ready may still be deletable.
  return (
    <PanelFrame>
      <table className="w-full text-left">
        <thead className="bg-panel text-bar text-faint">
          <tr>
            <Title>Name</Title>
            <Title>Status</Title>
            <Title>Created</Title>
            <Title>Size</Title>
            <th aria-label="Actions" />
          </tr>
        </thead>
        <tbody>
          {backups.map(backup => (
            <tr key={backup.backupArn} className="border-line border-t">
              <td className="px-3 py-2 text-normal wrap-anywhere" title={backup.backupArn}>
                {backup.backupName}
                {backup.backupType && backup.backupType !== 'USER' && (
                  <Badge size="sm" className="ml-2">
                    {backup.backupType}
                  </Badge>
                )}
              </td>
              <td className="px-3 py-2">
                <Badge dot tone={backupTone(backup)}>
                  {backup.backupStatus}
                </Badge>
              </td>
              <td className="whitespace-nowrap px-3 py-2 tabular-nums">
                {formatBackupTime(backup.backupCreationDateTime)}
              </td>
              <td className="whitespace-nowrap px-3 py-2 tabular-nums">{formatBackupSize(backup.backupSizeBytes)}</td>
              <td className="whitespace-nowrap px-3 py-2 text-right">
                <Button
                  size="xs"
                  aria-label={`Restore ${backup.backupName}`}
                  isDisabled={isBusy || !isBackupReady(backup)}
                  onClick={() => onRestore(backup)}
                >
                  Restore...
                </Button>
                <Button
                  size="xs"
                  className="ml-2"
                  aria-label={`Delete ${backup.backupName}`}
                  isDisabled={isBusy || isBackupInProgress(backup)}
                  onClick={() => onDelete(backup)}
                >
                  Delete
                </Button>
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </PanelFrame>
  );
}

function Title({ children }: { children: ReactNode }) {
  return <th className="px-3 py-1.5 font-medium">{children}</th>;
}
