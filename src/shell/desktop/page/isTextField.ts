const FIELDS_WITHOUT_TEXT = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'];

/** Whether the user can write there. */
export function isTextField(target: EventTarget | null | undefined): boolean {
  if (target instanceof HTMLInputElement) return !FIELDS_WITHOUT_TEXT.includes(target.type);
  if (!(target instanceof HTMLElement)) return false;
  // Code editors may take their text from an element that is not editable in itself.
  const hasEditContext = 'editContext' in target && target.editContext !== null;
  return target.isContentEditable || target instanceof HTMLTextAreaElement || hasEditContext;
}
