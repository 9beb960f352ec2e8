import { type KeyboardEvent, useEffect } from 'react';
import { isTextField } from '../../shared/text/isTextField';
import { notifyWarning } from './Notifications';

/**
 * Tells of a text that is typed beside the fields of an editor: at a closed row, a button, or a list without such an
 * entry. What would end it does nothing else.
 */
export function tellStrayText(event: KeyboardEvent | globalThis.KeyboardEvent): void {
  const { key, target, currentTarget, ctrlKey, metaKey, altKey, timeStamp: at } = event;
  // A menu that was opened here has letters of its own.
  if (!(target instanceof Node && currentTarget instanceof Node && currentTarget.contains(target))) return;
  const native = 'nativeEvent' in event ? event.nativeEvent : event;
  if (last.event === native) return;
  clearTimeout(notice);
  // What comes later or elsewhere does not end that text.
  if (last.target !== target || at - last.at > PAUSE) typed = '';
  last = { event: native, target, at };
  const text = typed;
  const isInText = isTextField(target);
  const isStray = text !== '' && !isInText && !isChoice(text, target);
  const isLetter = key.length === 1 && !isInText && !ctrlKey && !metaKey && !altKey;
  if (isLetter && (key !== ' ' || isStray)) typed += key;
  else if (!MODIFIERS.includes(key)) typed = '';
  const isMeant = isLetter && (typed.length === TOO_LONG || /^\d$/.test(typed));
  // A list may hand it on to the field behind it.
  const tellUnlessTaken = () => target === document.activeElement && tell('What you typed');
  if (isMeant && !isChoice(typed, target)) notice = setTimeout(tellUnlessTaken);
  const isSave = (ctrlKey || metaKey) && key.toLowerCase() === 's';
  if (isStray && (isSave || key === 'ArrowDown' || key === 'ArrowUp')) tell(`"${text}"`);
  if (!isStray || !['Enter', 'Tab', ' '].includes(key)) return;
  event.preventDefault();
  event.stopPropagation();
  if (key !== ' ') tell(`"${text}"`);
}

/** What has been typed there so far. */
let typed = '';
/** Several editors may lie around the key that was pressed last. */
let last: { event?: Event; target?: EventTarget; at: number } = { at: 0 };
let notice: ReturnType<typeof setTimeout> | undefined;

/** For a whole window: the same wherever a press has left the keyboard on a button, or nowhere. */
export function useStrayText(): void {
  useEffect(() => {
    const listener = (event: globalThis.KeyboardEvent) => {
      const { target } = event;
      if (target instanceof Element && target.matches(BESIDE_FIELDS) && !target.closest(WITH_LETTERS)) {
        tellStrayText(event);
      }
    };
    document.addEventListener('keydown', listener, true);
    document.addEventListener('mouseup', refuseMarkedText);
    document.addEventListener('paste', tellStrayPaste);
    return () => {
      document.removeEventListener('keydown', listener, true);
      document.removeEventListener('mouseup', refuseMarkedText);
      document.removeEventListener('paste', tellStrayPaste);
    };
  }, []);
}

/** On Linux, the middle button also pastes what is marked anywhere. Whoever closes a tab with it means no text. */
function refuseMarkedText(event: MouseEvent): void {
  if (event.button === 1 && !isTextField(document.activeElement)) event.preventDefault();
}

/** Comes after all that may take it. */
function tellStrayPaste({ target, defaultPrevented, clipboardData }: ClipboardEvent): void {
  if (!defaultPrevented && !isTextField(target) && clipboardData?.getData('text')) tell('What you pasted');
}

const BESIDE_FIELDS = 'body, button, [role=dialog]';
/** These choose an entry by its letters, or tell of them in their own way. */
const WITH_LETTERS = '[role=grid], [role=tree], [role=listbox], [role=menu], [aria-haspopup=listbox]';

const MODIFIERS = ['Shift', 'Control', 'Meta', 'Alt'];

/** In milliseconds. */
const PAUSE = 5000;

/** So many letters are no slip any more. A digit may be all that there was to type. */
const TOO_LONG = 3;

function tell(what: string): void {
  notifyWarning(`${what} went nowhere, since the keyboard was not in a text field.`, 'stray text');
}

/** Whether a list has taken it. After a while, a letter begins another choice. */
function isChoice(text: string, target: EventTarget): boolean {
  if (!(target instanceof HTMLSelectElement)) return false;
  const isEntry = (typed: string) =>
    Array.from(target.options).some(({ label }) => label.toLowerCase().startsWith(typed.toLowerCase()));
  return isEntry(text) || isEntry(text.slice(-1));
}
