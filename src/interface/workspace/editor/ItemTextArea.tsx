import { TextArea, type TextAreaProps } from '../../ui';

interface ItemTextAreaProps extends Omit<TextAreaProps, 'value' | 'onChange'> {
  text: string;
  onChange: (text: string) => void;
}

/** Edits a text of an item. Grows with it, and keeps the kind of its line ends. */
export function ItemTextArea({ text, onChange, className = '', ...props }: ItemTextAreaProps) {
  // A text area gives all its line ends back as line feeds.
  const lineEnd = text.includes('\r\n') ? '\r\n' : '\n';
  return (
    <TextArea
      {...props}
      value={text.replaceAll('\r\n', '\n')}
      onChange={typed => onChange(typed.replaceAll('\n', lineEnd))}
      rows={1}
      className={`${className} [&_textarea]:field-sizing-content [&_textarea]:max-h-50 [&_textarea]:resize-none`}
      textareaProps={{ spellCheck: false }}
    />
  );
}
