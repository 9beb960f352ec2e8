import { Input, type InputProps } from '../../../ui';

export interface DigitsInputProps extends Omit<InputProps, 'value' | 'onChange'> {
  value: number | undefined;
  /** Called with every edit; without a number when the field holds none. */
  onChange: (value: number | undefined) => void;
}

/** A field for a whole number, which keeps the digits of what is typed. */
export function DigitsInput({ value, onChange, ...props }: DigitsInputProps) {
  return (
    <Input
      {...props}
      inputProps={{ inputMode: 'numeric', maxLength: 9 }}
      value={Number.isFinite(value) ? String(value) : ''}
      onChange={text => {
        const digits = text.replace(/\D/g, '');
        onChange(digits ? Number.parseInt(digits, 10) : undefined);
      }}
    />
  );
}
