/*
 * Holds a draft of one entry's key and checks it against the sibling keys on each render.
 * OpenEntry supplies the focus, buttons and keyboard handling. The draft reaches the caller only
 * while it is valid, and cancelling just drops it.
 */
import { useState } from 'react';
import { Input } from '../../../../ui';
import type { Entry } from '../values/collections';
import { OpenEntry } from './OpenEntry';

interface KeyEditorProps {
  /** Empty for a new entry. */
  currentKey: string;
  /** All entries of the object. */
  siblings: readonly Entry[];
  onUpdate: (key: string) => void;
  /** Updates the key, and goes on to the value. */
  onNext: (key: string) => void;
  onCancel: () => void;
}

export function KeyEditor({ currentKey, siblings, onUpdate, onNext, onCancel }: KeyEditorProps) {
  const [key, setKey] = useState(currentKey);
  // The entry's own key stands among the siblings, so it is let through first. With siblings a and
  // b and current key a, typing b is taken, while going back to a is not.
  const isTaken = key !== currentKey && siblings.some(([taken]) => taken === key);
  const isValid = key !== '' && !isTaken;

  // A taken key neither saves nor cancels, so the editor stays open with its message.
  function leave() {
    if (isValid) onUpdate(key);
    else if (key === '') onCancel();
  }

  return (
    <OpenEntry
      saveLabel="Save key"
      cancelLabel="Cancel key editing"
      canSave={isValid}
      onSave={() => onUpdate(key)}
      onCancel={onCancel}
      onNext={direction => (direction > 0 ? onNext(key) : onUpdate(key))}
      onLeave={leave}
    >
      <Input
        aria-label="Key"
        className="min-w-0 flex-1"
        value={key}
        onChange={setKey}
        isInvalid={!isValid}
        hint={isTaken && <span role="alert">Another entry has this name</span>}
      />
    </OpenEntry>
  );
}
