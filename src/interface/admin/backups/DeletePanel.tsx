/*
 * Asks the user to type a confirmation word before a backup is deleted. The typed text is local
 * state and starts empty each time the panel is mounted, so every deletion needs the word anew.
 * Submitting calls onDelete, and the owner closes the panel when that succeeds.
 */
import { type FormEvent, useState } from 'react';
import { Button, ButtonRow, Callout, Heading } from '../../ui';
import { ConfirmationField } from '../parts/ConfirmationField';
import type { BackupPanelProps } from './RestorePanel';

export interface DeletePanelProps extends BackupPanelProps {
  onDelete: () => void;
}

/** Asks before a backup is deleted. */
export function DeletePanel({ backup, isBusy, isRunning, onDelete, onClose }: DeletePanelProps) {
  const [typedText, setTypedText] = useState('');
  // The match is exact: "delete" or "DELETE " does not pass. The busy check keeps a second submit
  // from starting while a change runs.
  const canDelete = typedText === 'DELETE' && !isBusy;

  function submit(event: FormEvent): void {
    // Stops the browser's own form submission, which would reload the page.
    event.preventDefault();
    if (canDelete) onDelete();
  }

  return (
    <form onSubmit={submit} className="flex flex-col gap-3">
      <Callout tone="danger" icon title="Delete backup">
        <Heading className="my-1">{backup.backupName}</Heading>
        This action <b>cannot</b> be undone. The backup data will be permanently removed from AWS. Type <b>DELETE</b> to
        confirm.
      </Callout>
      <ConfirmationField autoFocus word="DELETE" value={typedText} onChange={setTypedText} isDisabled={isBusy} />
      <ButtonRow>
        <Button isDisabled={isBusy} onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" variant="danger" isDisabled={!canDelete}>
          {isRunning ? 'Deleting...' : 'Delete backup'}
        </Button>
      </ButtonRow>
    </form>
  );
}
