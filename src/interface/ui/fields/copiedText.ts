import type { ClipboardEvent } from 'react';

let last = { json: '', text: '' };

/** To be called when a text goes to the clipboard as JSON: the fields for one value then take the text itself. */
export function rememberAsJson(json: string, text: string): void {
  last = { json, text };
}

/** Whether what is pasted takes the place of all that the field holds. */
export function isAlone({ selectionStart, selectionEnd, value }: HTMLInputElement | HTMLTextAreaElement): boolean {
  return selectionStart === 0 && selectionEnd === value.length;
}

/** What is meant by a text from the clipboard. */
export function plainTextOf(pasted: string, field: HTMLInputElement | HTMLTextAreaElement): string {
  if (pasted === last.json) return last.text;
  // A copied word often brings the blank behind it, which nobody sees.
  return (isAlone(field) && /^\s*(\S+)\s*$/.exec(pasted)?.[1]) || pasted;
}

/** Pastes a text in place of the one on the clipboard, in the only way that the field can undo. */
export function pasteInstead(event: ClipboardEvent, text: string): void {
  const isSame = text === event.clipboardData.getData('text');
  if (!isSame && document.execCommand('insertText', false, text)) event.preventDefault();
}
