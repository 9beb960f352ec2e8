import { type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react';
import { notifyWarning } from './Notifications';

/**
 * Tells of a text that is typed beside the fields of an editor: at a closed row, a button, or a list without such an
 * entry. What would end it does nothing else.
 */
export function useStrayText(): (event: KeyboardEvent | globalThis.KeyboardEvent) => void {
  const typed = useRef('');
  const last = useRef<{ target?: EventTarget; at: number }>({ at: 0 });
  const notice = useRef<ReturnType<typeof setTimeout>>(undefined);
  return event => {
    const { key, target, currentTarget, ctrlKey, metaKey, altKey, timeStamp: at } = event;
    clearTimeout(notice.current);
    // A menu that was opened here has letters of its own.
    if (!(target instanceof Node && currentTarget instanceof Node && currentTarget.contains(target))) return;
    // What comes later or elsewhere does not end that text.
    if (last.current.target !== target || at - last.current.at > PAUSE) typed.current = '';
    last.current = { target, at };
    const text = typed.current;
    const isInText = target instanceof Element && target.matches('input:not([type=checkbox]), textarea');
    const isStray = text !== '' && !isInText && !isChoice(text, target);
    const isLetter = key.length === 1 && !isInText && !ctrlKey && !metaKey && !altKey;
    if (isLetter && (key !== ' ' || isStray)) typed.current += key;
    else if (!MODIFIERS.includes(key)) typed.current = '';
    const isMeant = isLetter && (typed.current.length === TOO_LONG || /^\d$/.test(typed.current));
    // A list may hand it on to the field behind it.
    const tellUnlessTaken = () => target === document.activeElement && tell('What you typed');
    if (isMeant && !isChoice(typed.current, target)) notice.current = setTimeout(tellUnlessTaken);
    const isSave = (ctrlKey || metaKey) && key.toLowerCase() === 's';
    if (isStray && (isSave || key === 'ArrowDown' || key === 'ArrowUp')) tell(`"${text}"`);
    if (!isStray || !['Enter', 'Tab', ' '].includes(key)) return;
    event.preventDefault();
    event.stopPropagation();
    if (key !== ' ') tell(`"${text}"`);
  };
}

/** The same for the whole window, when a press on an empty place has left the keyboard nowhere. */
export function useLostText(): void {
  const tellStrayText = useStrayText();
  const listen = useEffectEvent((event: globalThis.KeyboardEvent) => {
    if (event.target === document.body) tellStrayText(event);
  });
  useEffect(() => {
    const { body } = document;
    const listener = (event: globalThis.KeyboardEvent) => listen(event);
    body.addEventListener('keydown', listener);
    return () => body.removeEventListener('keydown', listener);
  }, []);
}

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
