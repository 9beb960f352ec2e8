import type { KeyboardEvent } from 'react';

/**
 * For a list before a text field: whoever goes on typing means the field, which the letter then reaches. In the list it
 * would choose another entry.
 */
export function typeOn(event: KeyboardEvent<HTMLSelectElement>): void {
  const { key, ctrlKey, metaKey, altKey, currentTarget: list } = event;
  // Signs such as ">=" are entries of their own.
  if (ctrlKey || metaKey || altKey || !/^[^\s=!<>]$/.test(key)) return;
  const scope = list.closest('fieldset, form, [role=treeitem]');
  const fields = Array.from(scope?.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('input, textarea') ?? []);
  const isBehind = (field: Element) => list.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_FOLLOWING;
  const field = fields.find(each => each.type !== 'checkbox' && isBehind(each));
  field?.focus();
  if (field) field.select();
  else event.preventDefault();
}
