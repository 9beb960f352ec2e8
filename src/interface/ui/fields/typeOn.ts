import type { KeyboardEvent } from 'react';

type Field = HTMLInputElement | HTMLTextAreaElement;

/** The text field that a list stands before. */
function fieldBehind(list: HTMLSelectElement): Field | undefined {
  const scope = list.closest('fieldset, form, tr, [role=treeitem]');
  const fields = Array.from(scope?.querySelectorAll<Field>('input, textarea') ?? []);
  return fields.find(
    field => field.type !== 'checkbox' && list.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
}

/**
 * For a list before a text field: whoever goes on typing means the field, which the letter then reaches. In the list it
 * would choose another entry.
 */
export function typeOn(event: KeyboardEvent<HTMLSelectElement>): void {
  const { key, ctrlKey, metaKey, altKey, currentTarget: list } = event;
  const isPaste = (ctrlKey || metaKey) && key.toLowerCase() === 'v';
  // Signs such as ">=" are entries of their own.
  const isLetter = !ctrlKey && !metaKey && !altKey && /^[^\s=!<>]$/.test(key);
  if (!isPaste && !isLetter) return;
  const field = fieldBehind(list);
  if (field) field.focus();
  else event.preventDefault();
}

/** The same where an arrow alone must not choose another entry, which may leave nothing of the value behind the list. */
export function keepChoice(event: KeyboardEvent<HTMLSelectElement>): void {
  typeOn(event);
  if (!event.key.startsWith('Arrow')) return;
  event.preventDefault();
  event.currentTarget.showPicker?.();
}

/** Leads on to the field once an entry was chosen, which may have put another field there. */
export function goOnToField(list: HTMLSelectElement, { isMarked }: { isMarked: boolean }): void {
  setTimeout(() => {
    const field = fieldBehind(list);
    field?.focus();
    if (isMarked) field?.select();
  });
}
