/*
 * Saves the current query in the model under a name that the user types. While closed it is one
 * button; open, it is a small form, where Enter and the Save button lead to the same function. A
 * failure to save is notified and leaves the form open.
 */
import { useState } from 'react';
import { notifyError } from '../../state/Notifications';
import { Button, Input } from '../../ui';
import { type DesignerQuery, saveModelQuery } from '../model';

interface SaveQueryFormProps {
  modelName: string;
  query: DesignerQuery;
}

/** A button that turns into a field for the name. */
export function SaveQueryForm({ modelName, query }: SaveQueryFormProps) {
  const [isOpen, setOpen] = useState(false);
  const [name, setName] = useState('');
  if (!isOpen) {
    return (
      <Button size="xs" onClick={() => setOpen(true)}>
        Save Query As...
      </Button>
    );
  }

  function save(): void {
    // Enter gets here even while the Save button is disabled, so the blank name has to be refused
    // here too.
    if (name.trim() === '') return;
    try {
      saveModelQuery(modelName, { ...query, name });
      // Reached only if saving did not throw, so after a failure the typed name is still there for
      // another try.
      setOpen(false);
      setName('');
    } catch (failure) {
      notifyError(failure, 'The query was not saved');
    }
  }

  return (
    <fieldset aria-label="Save query" className="flex items-center gap-2">
      <Input
        autoFocus
        aria-label="Query name"
        placeholder="Query Name"
        size="xs"
        value={name}
        onChange={setName}
        onKeyDown={event => {
          if (event.key === 'Enter') save();
          // Escape closes without clearing the name, as Cancel does, so it is there again at the
          // next opening.
          if (event.key === 'Escape') setOpen(false);
        }}
      />
      <Button size="xs" variant="accent" isDisabled={name.trim() === ''} onClick={save}>
        Save
      </Button>
      <Button size="xs" onClick={() => setOpen(false)}>
        Cancel
      </Button>
    </fieldset>
  );
}
