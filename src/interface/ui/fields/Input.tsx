/*
 * Joins TextField, which is given the value and reports its changes, with InputBase, which draws
 * the native input. The caller's other attributes are split in two: one part goes to the field
 * around, the other to the input inside.
 */
import type { ComponentPropsWithRef, FocusEventHandler, Ref } from 'react';
import { type FieldProps, partFieldProps } from './fieldProps';
import { InputBase, type InputBaseProps } from './InputBase';
import { TextField } from './TextField';

export interface InputProps extends FieldProps<HTMLInputElement> {
  value?: string | undefined;
  onChange?: ((text: string) => void) | undefined;
  type?: InputBaseProps['type'];
  size?: InputBaseProps['size'];
  icon?: InputBaseProps['icon'];
  name?: string | undefined;
  autoFocus?: boolean | undefined;
  onBlur?: FocusEventHandler<HTMLInputElement> | undefined;
  onFocus?: FocusEventHandler<HTMLInputElement> | undefined;
  /** Further attributes of the native input. */
  inputProps?:
    | (Omit<ComponentPropsWithRef<'input'>, 'value' | 'onChange' | 'type' | 'size' | 'className'> & {
        [data: `data-${string}`]: unknown;
      })
    | undefined;
  wrapperClassName?: string | undefined;
  inputClassName?: string | undefined;
  ref?: Ref<HTMLInputElement> | undefined;
}

/** A single-line text field. */
export function Input({ value, onChange, inputProps, ...props }: InputProps) {
  // inputProps is spread last, so an attribute given in both places is taken from there: a
  // placeholder in inputProps wins over one given directly.
  const { column, native } = partFieldProps({ ...props, ...inputProps });
  return (
    <TextField {...column} value={value} onChange={onChange}>
      <InputBase {...native} />
    </TextField>
  );
}
