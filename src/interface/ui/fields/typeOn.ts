import type { KeyboardEvent } from 'react';
import { isJustNow } from '../actions/reactionTime';

/** Milliseconds within which ">" and "=" are one sign. */
const SIGN_TIME = 1000;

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
  goOnWith(event)?.select();
}

const hasSign = ({ options }: HTMLSelectElement, sign: string) =>
  /^[=!<>]$/.test(sign) && Array.from(options).some(({ label }) => label.startsWith(sign));

/** The sign that is being typed into a list. */
let typed: { list: HTMLSelectElement; sign: string; at: number } | undefined;

/** By itself, a list would go on from its ">" to ">=" when ">" is typed. */
function chooseSign(event: KeyboardEvent<HTMLSelectElement>, list: HTMLSelectElement): void {
  event.preventDefault();
  const begun = typed?.list === list && isJustNow(typed.at, SIGN_TIME) ? typed.sign : '';
  const labelled = (sign: string) => Array.from(list.options).find(({ label }) => label === sign);
  const entry = labelled(begun + event.key) ?? labelled(event.key);
  typed = { list, sign: entry?.label ?? event.key, at: performance.now() };
  if (!entry || entry.selected) return;
  list.value = entry.value;
  list.dispatchEvent(new Event('change', { bubbles: true }));
}

/** Gives the control that takes the key. */
function goOnWith(event: KeyboardEvent<HTMLSelectElement>): Field | undefined {
  const { key, ctrlKey, metaKey, altKey, currentTarget: list } = event;
  const isCommand = ctrlKey || metaKey;
  const isLetter = !isCommand && !altKey && /^\S$/.test(key);
  if (!isLetter && !(isCommand && key.toLowerCase() === 'v')) return undefined;
  const lists = [list, ...controlsBehind<HTMLSelectElement>(list, 'select')];
  const signs = lists.find(others => hasSign(others, key));
  if (signs) {
    signs.focus();
    chooseSign(event, signs);
    return undefined;
  }
  const control = fieldBehind(list);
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
