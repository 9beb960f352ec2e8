import { type ReactNode, useId } from 'react';
import { classNames, Input, type InputProps, Label } from '../../../ui';

export interface NamedInputProps extends InputProps {
  /** What stands above the field. */
  label: ReactNode;
  /** Names the field to assistive technology: several on the page have the same label. */
  'aria-label': string;
}

/** A text field for names, words and numbers, none of which the browser should complete or correct. */
export function NamedInput({ label, className, inputProps, ...input }: NamedInputProps) {
  const id = useId();
  return (
    <div className={classNames('flex min-w-0 flex-col gap-1', className)}>
      <Label htmlFor={id}>{label}</Label>
      <Input {...input} id={id} inputProps={{ autoComplete: 'off', spellCheck: false, ...inputProps }} />
    </div>
  );
}
