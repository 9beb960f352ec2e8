import { TextArea, type TextAreaProps } from '../../ui';
import { applyTyped, withLineFeeds } from './text/lineEnds';

interface ItemTextAreaProps extends Omit<TextAreaProps, 'value' | 'onChange'> {
  text: string;
  onChange: (text: string) => void;
}

/** Edits a text of an item. Grows with it, and keeps the end of every line. */
export function ItemTextArea({ text, onChange, className = '', ...props }: ItemTextAreaProps) {
  return (
    <TextArea
      {...props}
      value={withLineFeeds(text)}
      onChange={typed => onChange(applyTyped(text, typed))}
      rows={1}
      className={`${className} [&_textarea]:field-sizing-content [&_textarea]:max-h-50 [&_textarea]:resize-none`}
      textareaProps={{ spellCheck: false, ref: keepUndoSteps }}
    />
  );
}

/** React also writes each text into the field as its default, after which Undo takes back single letters. */
function keepUndoSteps(field: HTMLTextAreaElement | null): void {
  if (field) Object.defineProperty(field, 'defaultValue', { configurable: true, get: () => '', set: () => {} });
}
