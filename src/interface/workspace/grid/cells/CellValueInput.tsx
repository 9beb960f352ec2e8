import type { ClipboardEvent } from 'react';
import type { AttributeType } from '../../../../shared/values';
import { GrowingTextArea, Input, NativeSelect } from '../../../ui';
import type { CellDraft } from './cellEdit';

interface CellValueInputProps {
  draft: CellDraft;
  onChange: (text: string) => void;
}

const BOOLEANS = [
  { value: 'true', label: 'True' },
  { value: 'false', label: 'False' },
] as const;

const PLACEHOLDERS: Partial<Record<AttributeType, string>> = {
  S: 'Type to enter a text',
  N: 'Type to enter a number',
  BOOL: 'Type true or false',
};

/** A list takes no text by itself. What is no entry of it is told as pasted in vain. */
function chooseCopied(event: ClipboardEvent, onChange: (text: string) => void): void {
  const copied = event.clipboardData.getData('text').trim().toLowerCase();
  if (!BOOLEANS.some(({ value }) => value === copied)) return;
  event.preventDefault();
  onChange(copied);
}

/** The field for the value itself. */
export function CellValueInput({ draft: { type, text, commonType, emptied }, onChange }: CellValueInputProps) {
  const common = { 'aria-label': 'Attribute value', 'data-autofocus': true, className: 'min-w-0 flex-1' };
  // Who types into an empty field keeps it, whatever the text turns out to be.
  if (type === 'Boolean' && !emptied) {
    return (
      <NativeSelect
        {...common}
        options={BOOLEANS}
        value={text === 'true' ? 'true' : 'false'}
        onChange={onChange}
        onPaste={event => chooseCopied(event, onChange)}
      />
    );
  }
  if (type === 'Number' && !emptied) {
    return (
      <Input
        {...common}
        value={text}
        onChange={onChange}
        placeholder="e.g. 42 or 1.5e3"
        inputProps={{ inputMode: 'decimal' }}
      />
    );
  }
  // A field of one line would drop the others.
  return (
    <GrowingTextArea
      {...common}
      value={text}
      onChange={onChange}
      placeholder={type === 'Null' ? (PLACEHOLDERS[commonType ?? 'S'] ?? PLACEHOLDERS.S) : undefined}
    />
  );
}
