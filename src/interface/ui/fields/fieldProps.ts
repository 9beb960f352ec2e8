import type { KeyboardEventHandler, ReactNode } from 'react';
import type { PassedAttributes } from '../passedAttributes';

/** What a field takes apart from its control. */
export interface ColumnProps {
  label?: ReactNode;
  /** A line under the control: the field's description, or its error message while it is invalid. */
  hint?: ReactNode;
  /** Also names the field when nothing else does. */
  placeholder?: string | undefined;
  isDisabled?: boolean | undefined;
  disabled?: boolean | undefined;
  isInvalid?: boolean | undefined;
  isRequired?: boolean | undefined;
  /** Styles the column of label, control and hint. */
  className?: string | undefined;
  id?: string | undefined;
  'aria-label'?: string | undefined;
  'aria-labelledby'?: string | undefined;
  'aria-describedby'?: string | undefined;
}

/** What every field takes. Further attributes reach the native element. */
export interface FieldProps<E extends Element> extends ColumnProps, Omit<PassedAttributes, keyof ColumnProps> {
  onKeyDown?: KeyboardEventHandler<E> | undefined;
}

/** Parts the properties of a field between the column and the control in it. */
export function partFieldProps<Props extends ColumnProps>(props: Props) {
  const { label, hint, isDisabled, disabled, isInvalid, isRequired, className, id, ...control } = props;
  const { 'aria-label': name, 'aria-labelledby': labelledBy, 'aria-describedby': describedBy, ...native } = control;
  const column: ColumnProps = {
    label,
    hint,
    placeholder: props.placeholder,
    isDisabled,
    disabled,
    isInvalid,
    isRequired,
    className,
    id,
    'aria-label': name,
    'aria-labelledby': labelledBy,
    'aria-describedby': describedBy,
  };
  return { column, native };
}
