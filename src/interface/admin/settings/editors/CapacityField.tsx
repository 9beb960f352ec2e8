import { useState } from 'react';
import { NamedInput } from './NamedInput';

/** Returns undefined for an empty text, and NaN for one that is no number. */
function parseNumberField(text: string): number | undefined {
  return text.trim() ? Number(text) : undefined;
}

const textOf = (value: number | undefined) => (value === undefined ? '' : String(value));

export interface CapacityFieldProps {
  label: string;
  /** Tells fields with the same label apart. */
  name: string;
  value: number | undefined;
  placeholder?: string;
  isDisabled: boolean;
  onChange: (value: number | undefined) => void;
}

/** Takes a number of units, and reports it with every letter. Turning the mouse wheel over it changes nothing. */
export function CapacityField({ label, name, value, isDisabled, placeholder, onChange }: CapacityFieldProps) {
  const [typed, setTyped] = useState(textOf(value));
  const isInStep = Object.is(parseNumberField(typed), value);
  return (
    <NamedInput
      label={label}
      aria-label={name}
      placeholder={placeholder}
      value={isInStep ? typed : textOf(value)}
      onChange={text => {
        setTyped(text);
        onChange(parseNumberField(text));
      }}
      isDisabled={isDisabled}
      inputProps={{ inputMode: 'numeric' }}
      inputClassName="tabular-nums"
    />
  );
}
