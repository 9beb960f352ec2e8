import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useDesigner } from '../DesignerContext';
import type { DesignerAttributeValue, DesignerRow } from '../model';
import { commitCellText } from './commitCellText';
import { moveBetweenFields } from './moveBetweenFields';
import { editedText, shownText } from './shownText';

interface CellTextFieldProps {
  row: DesignerRow;
  position: number;
  attribute: string;
  cell: DesignerAttributeValue | undefined;
  isNumber: boolean;
  isSortKey?: boolean;
}

/** Keeps what is typed to itself until the user leaves the field: a key stroke draws nothing but the field. */
export function CellTextField({ row, position, attribute, cell, isNumber, isSortKey = false }: CellTextFieldProps) {
  const { store } = useDesigner();
  const [isFocused, setFocused] = useState(false);
  /** Nothing until the user types: the cell may get another value while the focus is on it. */
  const [draft, setDraft] = useState<string>();
  /** The same, until it is in the model or given up. */
  const typed = useRef<string>(undefined);

  function commit(): void {
    const text = typed.current;
    typed.current = undefined;
    if (text !== undefined) commitCellText({ store, row, attribute, cell, text, isSortKey });
  }
  // A command may show another screen while the user types. A field that goes away tells of no blur.
  const commitAtEnd = useEffectEvent(commit);
  useEffect(() => () => commitAtEnd(), []);
  useEffect(() => {
    if (!isFocused) return;
    const commitWithPage = () => commitAtEnd();
    addEventListener('pagehide', commitWithPage);
    return () => removeEventListener('pagehide', commitWithPage);
  }, [isFocused]);

  function change(text: string): void {
    typed.current = text;
    setDraft(text);
  }

  function leave(): void {
    setFocused(false);
    setDraft(undefined);
    commit();
  }

  function pressKey(event: KeyboardEvent<HTMLInputElement>): void {
    // The keys that choose among the words of an input method are not meant for the grid.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') typed.current = undefined;
    if (event.key === 'Escape' || event.key === 'Enter') event.currentTarget.blur();
    else moveBetweenFields(event);
  }

  return (
    <input
      id={`input-${attribute}-${position}`}
      aria-label={attribute}
      className="editable-cell-input"
      inputMode={isNumber ? 'decimal' : undefined}
      spellCheck={false}
      autoComplete="off"
      value={draft ?? (isFocused ? editedText(cell) : shownText(cell, row))}
      onFocus={() => setFocused(true)}
      onChange={event => change(event.target.value)}
      onBlur={leave}
      onKeyDown={pressKey}
    />
  );
}
