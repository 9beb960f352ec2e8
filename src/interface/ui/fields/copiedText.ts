import type { ClipboardEvent } from 'react';

let last = { copied: '', text: '' };

/** To be called when a text value goes to the clipboard, as it is or as JSON: the fields for one value take just that text. */
export function rememberCopied(copied: string, text: string): void {
  last = { copied, text };
}

/** The text value that was copied last in this window, when the clipboard still has it. */
export function copiedValue(pasted: string): string | undefined {
  return pasted !== '' && pasted === last.copied ? last.text : undefined;
}

/** Whether what is pasted takes the place of all that the field holds. */
export function isAlone({ selectionStart, selectionEnd, value }: HTMLInputElement | HTMLTextAreaElement): boolean {
  return selectionStart === 0 && selectionEnd === value.length;
}

/** What is meant by a text from the clipboard. */
export function plainTextOf(pasted: string, field: HTMLInputElement | HTMLTextAreaElement): string {
  // A word copied elsewhere often brings the blank behind it, which nobody sees.
  return copiedValue(pasted) ?? ((isAlone(field) && /^\s*(\S+)\s*$/.exec(pasted)?.[1]) || pasted);
}

/** Pastes a text in place of the one on the clipboard, in the only way that the field can undo. */
export function pasteInstead(event: ClipboardEvent, text: string): void {
  const isSame = text === event.clipboardData.getData('text');
  if (!isSame && document.execCommand('insertText', false, text)) event.preventDefault();
}
