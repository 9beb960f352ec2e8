/*
 * Offers a name field, filled in with a default built from the table name and the time, and passes
 * the chosen name to onCreate. Validation runs on each render, so the error text and the button
 * follow the typing. The caller does the actual work and decides when it is possible.
 */
import { type FormEvent, useState } from 'react';
import { defaultBackupName, validateBackupName } from '../../../shared/text/backupNames';
import { Button, FormField, Input } from '../../ui';

export interface CreateBackupProps {
  tableName: string;
  /** Gives whether it went well. */
  onCreate: (name: string) => Promise<boolean>;
  /** Whether a backup can be made now. */
  isPossible: boolean;
  isFieldDisabled: boolean;
  isCreating: boolean;
}

export function CreateBackup({ tableName, onCreate, isPossible, isFieldDisabled, isCreating }: CreateBackupProps) {
  // The function form computes the default once, on mounting, so that rendering again does not
  // replace typed text.
  const [name, setName] = useState(() => defaultBackupName(tableName, new Date()));
  const problem = validateBackupName(name, 'Backup name');
  const canCreate = isPossible && !problem;

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // The name goes out trimmed. Success puts in a default with the current time, ready for the
    // next backup; a failure keeps the typed name.
    if (canCreate && (await onCreate(name.trim()))) setName(defaultBackupName(tableName, new Date()));
  }

  // The problem is shown just for a non-empty name: an empty field disables the button without an
  // error.
  return (
    <form onSubmit={submit}>
      <FormField label="Backup name" htmlFor="backup-name" error={name && problem}>
        <div className="flex gap-2">
          <Input
            aria-label="Backup name"
            className="flex-1"
            value={name}
            onChange={setName}
            isDisabled={isFieldDisabled}
            isInvalid={Boolean(name && problem)}
            inputProps={{ id: 'backup-name', autoComplete: 'off', spellCheck: false, 'data-autofocus': '' }}
          />
          <Button type="submit" variant="accent" isDisabled={!canCreate}>
            {isCreating ? 'Creating...' : 'Create backup'}
          </Button>
        </div>
      </FormField>
    </form>
  );
}
