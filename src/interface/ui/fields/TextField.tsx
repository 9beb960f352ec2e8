/*
 * Spreads `outer` from `useFieldColumn` on React Aria's text field and `texts` on `FieldTexts`,
 * which sets label and hint around the control. Value and change handler go to React Aria's field,
 * whose context hands them to the control among the children.
 */
import type { ReactNode } from 'react';
import { TextField as AriaTextField } from 'react-aria-components/TextField';
import { present } from '../passedAttributes';
import type { ColumnProps } from './fieldProps';
import { FieldTexts } from './fieldTexts';
import { useFieldColumn } from './useFieldColumn';

export interface TextFieldProps extends ColumnProps {
  value?: string | undefined;
  onChange?: ((text: string) => void) | undefined;
  /** An `InputBase` or a `TextAreaBase`. */
  children: ReactNode;
}

/** Joins a text control to its label and its hint. */
export function TextField({ value, onChange, children, ...column }: TextFieldProps) {
  const { outer, texts } = useFieldColumn(column);
  return (
    <AriaTextField {...outer} {...present({ value, onChange })}>
      <FieldTexts {...texts}>{children}</FieldTexts>
    </AriaTextField>
  );
}
