import type { KeyboardEvent } from 'react';

type Field = HTMLInputElement | HTMLTextAreaElement;

/** Of the controls beside the list, those that follow it. */
function controlsBehind<Control extends Element>(list: HTMLSelectElement, selector: string): Control[] {
  const scope = list.closest('fieldset, form, tr, [role=treeitem]');
  return Array.from(scope?.querySelectorAll<Control>(selector) ?? []).filter(
    control => list.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
}

/** The text field that a list stands before. */
function fieldBehind(list: HTMLSelectElement): Field | undefined {
  return controlsBehind<Field>(list, 'input:not([type=checkbox]), textarea')[0];
}

/**
 * For a list before a text field: whoever goes on typing means the field, which the letter then reaches. In the list it
 * would choose another entry. As after the Tab key, it takes the place of the whole text. Signs such as ">=" are entries of
 * their own, maybe of the next list.
 */
export function typeOn(event: KeyboardEvent<HTMLSelectElement>): void {
  const control = goOnWith(event);
  if (control && 'select' in control) control.select();
}

/** Gives the control that takes the key. */
function goOnWith(event: KeyboardEvent<HTMLSelectElement>): Field | HTMLSelectElement | undefined {
  const { key, ctrlKey, metaKey, altKey, currentTarget: list } = event;
  const isCommand = ctrlKey || metaKey;
  const isLetter = !isCommand && !altKey && /^\S$/.test(key);
  if (!isLetter && !(isCommand && key.toLowerCase() === 'v')) return undefined;
  const hasSign = ({ options }: HTMLSelectElement) =>
    /^[=!<>]$/.test(key) && Array.from(options).some(({ label }) => label.startsWith(key));
  if (hasSign(list)) return undefined;
  const control = controlsBehind<HTMLSelectElement>(list, 'select').find(hasSign) ?? fieldBehind(list);
  if (control) control.focus();
  else event.preventDefault();
  return control;
}

/**
 * The same for a value that is being typed, which goes on. An arrow alone must not choose another entry, which may leave
 * nothing of it.
 */
export function keepChoice(event: KeyboardEvent<HTMLSelectElement>): void {
  goOnWith(event);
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

/** For editors in which the Tab key leads elsewhere: opens the list of types beside their field. */
export function openTypes(editor: Element): void {
  const types = editor.querySelector('select');
  types?.focus();
  types?.showPicker?.();
}
