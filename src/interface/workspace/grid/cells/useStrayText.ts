import { type KeyboardEvent, useRef } from 'react';
import { notifyWarning } from '../../../state/Notifications';

/** Tells of a text that is typed at a button or a list, where it goes nowhere. What would end it does nothing else. */
export function useStrayText(): (event: KeyboardEvent) => void {
  const typed = useRef('');
  return event => {
    const { key, target, ctrlKey, metaKey, altKey } = event;
    const text = typed.current;
    const isStray = text !== '' && hasNoPlaceFor(text, target);
    const isLetter = key.length === 1 && !ctrlKey && !metaKey && !altKey;
    if (isLetter && (key !== ' ' || isStray)) typed.current += key;
    else if (key !== 'Shift') typed.current = '';
    if (!isStray || !['Enter', 'Tab', ' '].includes(key)) return;
    event.preventDefault();
    event.stopPropagation();
    if (key !== ' ') notifyWarning(`"${text}" went nowhere, since the keyboard was not in a text field.`);
  };
}

function hasNoPlaceFor(text: string, target: EventTarget): boolean {
  if (target instanceof HTMLButtonElement) return true;
  if (!(target instanceof HTMLSelectElement)) return false;
  return ![...target.options].some(({ label }) => label.toLowerCase().startsWith(text.toLowerCase()));
}
