const PLAIN_TEXT = /^[ !#-[\]-\ud7ff\ue000-\uffff]*$/;

/** Whether JSON writes a text as it is. */
export function isPlainText(text: string): boolean {
  return PLAIN_TEXT.test(text);
}
