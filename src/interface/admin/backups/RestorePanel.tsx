/*
 * Holds the target name of a restore as local state and hands it, trimmed, to the caller through
 * onRestore; the request itself and the busy flags live outside. The name is checked anew on each
 * render, and the outcome drives the field's error, the submit button and the submit handler
 * alike.
 */
import { type FormEvent, useState } from 'react';
import type { BackupSummary } from '../../../shared/protocol/tableTools';
import { defaultRestoreName, validateBackupName } from '../../../shared/text/backupNames';
import { Button, ButtonRow, FormField, Input, SectionCard } from '../../ui';

export interface BackupPanelProps {
  backup: BackupSummary;
  /** Something is being done to the table's backups. */
  isBusy: boolean;
  /** This is. */
  isRunning: boolean;
  onClose: () => void;
}

export interface RestorePanelProps extends BackupPanelProps {
  tableName: string;
  onRestore: (targetTableName: string) => void;
}

/** Asks for the name of the table that a backup is restored into. */
export function RestorePanel({ backup, tableName, isBusy, isRunning, onRestore, onClose }: RestorePanelProps) {
  // The initializer runs on the first render only, so the suggestion, made from the table name and
  // the current time, does not change under the user's typing.
  const [target, setTarget] = useState(() => defaultRestoreName(tableName, new Date()));
  const problem = findProblem(target.trim(), tableName);

  function submit(event: FormEvent): void {
    event.preventDefault();
    // Repeats the conditions that disable the button, so a submit event that comes another way
    // starts nothing.
    if (!problem && !isBusy) onRestore(target.trim());
  }

  return (
    <SectionCard kicker="Restore backup" title={backup.backupName}>
      <form onSubmit={submit} className="flex flex-col gap-3">
        <p>
          DynamoDB restores a backup into a <b>new</b> table in this region. Global secondary indexes and the key schema
          are restored; auto scaling, TTL, streams and tags are not.
        </p>
        <FormField label="Target table name" htmlFor="restore-target" error={problem}>
          <Input
            aria-label="Target table name"
            autoFocus
            value={target}
            onChange={setTarget}
            isDisabled={isBusy}
            isInvalid={problem !== undefined}
            inputProps={{ id: 'restore-target', autoComplete: 'off', spellCheck: false }}
          />
        </FormField>
        <ButtonRow>
          <Button isDisabled={isBusy} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" variant="accent" isDisabled={isBusy || problem !== undefined}>
            {isRunning ? 'Restoring...' : 'Restore backup'}
          </Button>
        </ButtonRow>
      </form>
    </SectionCard>
  );
}

function findProblem(target: string, tableName: string): string | undefined {
  // The comparison is exact: for a table "orders", the target "orders" gets the message below,
  // while "Orders" goes on to the general name check.
  if (target !== tableName) return validateBackupName(target, 'Target table name');
  return `Target table name must differ from ${tableName}; restores always create a new table.`;
}
