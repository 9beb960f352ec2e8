import { Input } from '../../ui';

export interface ConfirmationFieldProps {
  /** What has to be typed, letter for letter. */
  word: string;
  value: string;
  onChange: (text: string) => void;
  isDisabled: boolean;
  /** Takes the focus when it appears in an open dialog. */
  autoFocus?: boolean;
}

/** Asks for a word before something is destroyed for good. */
export function ConfirmationField({ word, ...field }: ConfirmationFieldProps) {
  return (
    <Input
      {...field}
      aria-label={`Type ${word} to confirm`}
      placeholder={`Type ${word}`}
      inputProps={{ autoComplete: 'off', spellCheck: false, 'data-autofocus': '' }}
    />
  );
}
