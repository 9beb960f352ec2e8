import type { ClipboardEvent, KeyboardEvent } from 'react';
import { copiedValue, isAlone, pasteInstead, plainTextOf, rememberCopied } from './copiedText';
import { applyTyped, withLineFeeds } from './lineEnds';
import { TextArea, type TextAreaProps } from './TextArea';

export interface GrowingTextAreaProps extends Omit<TextAreaProps, 'value' | 'onChange' | 'rows'> {
  value: string;
  onChange: (text: string) => void;
}

/**
 * For a value that is a text: one line high until it has more, and the end of every line stays as it is. Shift+Enter
 * begins a line, and so does Alt+Enter, as in spreadsheets. Enter alone is left to what the field belongs to.
 */
export function GrowingTextArea({ value, onChange, className = '', textareaProps, ...props }: GrowingTextAreaProps) {
  return (
    <TextArea
      {...props}
      value={withLineFeeds(value)}
      onChange={typed => onChange(applyTyped(value, typed))}
      rows={1}
      className={`${className} [&_textarea]:field-sizing-content [&_textarea]:max-h-50 [&_textarea]:resize-none`}
      textareaProps={{
        spellCheck: false,
        onKeyDown: leaveEnter,
        onPaste: pasteCell,
        onCopy: rememberValue,
        onCut: rememberValue,
        ...textareaProps,
        ref: keepUndoSteps,
      }}
    />
  );
}

function leaveEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  if (event.altKey) document.execCommand('insertLineBreak');
}

function rememberValue({ currentTarget: field }: ClipboardEvent<HTMLTextAreaElement>): void {
  if (isAlone(field)) rememberCopied(field.value, field.value);
}

function pasteCell(event: ClipboardEvent<HTMLTextAreaElement>): void {
  const pasted = event.clipboardData.getData('text');
  const plain = plainTextOf(pasted, event.currentTarget);
  const isForeign = copiedValue(pasted) === undefined;
  pasteInstead(event, isForeign && plain === pasted && isAlone(event.currentTarget) ? textOfCell(pasted) : plain);
}

/** Spreadsheets end a copied cell like a line. Nobody means that as a part of the text, unless it joins another one. */
function textOfCell(pasted: string): string {
  // One with several lines comes in quotes. Others have quotes of their own.
  const quoted = /^"((?:[^"]|"")*)"\r?\n$/.exec(pasted)?.[1];
  if (quoted && /[\n\t]/.test(quoted)) return quoted.replaceAll('""', '"');
  return /^([^\r\n]+)\r?\n$/.exec(pasted)?.[1] ?? pasted;
}

/** React also writes each text into the field as its default, after which Undo takes back single letters. */
function keepUndoSteps(field: HTMLTextAreaElement | null): void {
  if (field) Object.defineProperty(field, 'defaultValue', { configurable: true, get: () => '', set: () => {} });
}
