import type { ComponentPropsWithRef, Ref } from 'react';
import { Group } from 'react-aria-components/Group';
import { TextArea as AriaTextArea } from 'react-aria-components/TextField';
import { classNames } from '../classNames';
import { present } from '../passedAttributes';
import { frameLook, textFocusLook } from './fieldFrame';
import { type FieldProps, partFieldProps } from './fieldProps';
import { TextField } from './TextField';

export interface TextAreaProps extends FieldProps<HTMLTextAreaElement> {
  value?: string | undefined;
  onChange?: ((text: string) => void) | undefined;
  /** The lines that show; the field can be made higher. */
  rows?: number | undefined;
  /** Further attributes of the native text area. */
  textareaProps?: Omit<ComponentPropsWithRef<'textarea'>, 'value' | 'onChange' | 'className'> | undefined;
  ref?: Ref<HTMLTextAreaElement> | undefined;
}

/** A multi-line text field. */
export function TextArea({ value, onChange, textareaProps, ...props }: TextAreaProps) {
  const { column, native } = partFieldProps({ ...props, ...textareaProps });
  return (
    <TextField {...column} value={value} onChange={onChange}>
      <TextAreaBase {...native} />
    </TextField>
  );
}

/** Two short strokes in the corner that resizes the field. */
const gripLook =
  '[&::-webkit-resizer]:bg-[linear-gradient(135deg,transparent_50%,var(--line-strong)_50%_56%,transparent_56%_70%,var(--line-strong)_70%_76%,transparent_76%)]';

/** The frame of a multi-line text field, with the native text area in it. */
export function TextAreaBase({ rows = 3, className, ...native }: ComponentPropsWithRef<'textarea'>) {
  return (
    <Group role="presentation" className={classNames(frameLook, textFocusLook)}>
      <AriaTextArea
        {...present(native)}
        rows={rows}
        data-uui-control
        className={classNames(
          'm-px min-h-7.5 min-w-0 flex-1 resize-y rounded-[inherit] px-[9px] py-1.5',
          gripLook,
          className,
        )}
      />
    </Group>
  );
}
