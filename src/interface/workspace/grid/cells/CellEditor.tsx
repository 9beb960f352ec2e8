import { type KeyboardEvent, useState } from 'react';
import { tellStrayText } from '../../../state/strayText';
import { Button, CloseButton, goOnToField, HelperText, keepChoice, NativeSelect, openTypes } from '../../../ui';
import { CellValueInput } from './CellValueInput';
import { type CellDraft, changeText, changeType, EDITABLE_TYPES, NO_VALUE } from './cellEdit';
import { useCellArrows } from './useCellArrows';

interface CellEditorProps {
  draft: CellDraft;
  /** The attribute is part of the key, whose type the table gives. */
  isKey: boolean;
  /** The item is no longer among the rows, so another one may stand in its place. */
  isGone: boolean;
  /** Only some attributes of the item were loaded. */
  isPartial: boolean;
  onChange: (draft: CellDraft) => void;
  /** The key was pressed in the field. */
  onEnter: () => void;
  onSave: () => void;
  /** Saves, and edits the next cell of the row, or the one before. Gives false when this one stays open. */
  onNext: (direction: 1 | -1) => boolean;
  /** The same for the cell below or above, which only opens for whoever is typing. */
  onArrow: (direction: 1 | -1, isTyping: boolean) => boolean;
  /** The arrows lead to other cells, also before something is typed. */
  isAmongCells: boolean;
  /** The user means the row. Absent once something was typed. */
  onDelete: (() => void) | undefined;
  onCancel: () => void;
}

/** Edits one simple value beside its cell. */
export function CellEditor(props: CellEditorProps) {
  const { draft, isKey, isGone, onChange, onEnter, onSave, onNext, onArrow, isAmongCells, onDelete, onCancel } = props;
  const [wasAbsent] = useState(draft.isAbsent || draft.emptied?.isAbsent);
  // Nobody knows whether the item has a value that was not loaded.
  const absence = { value: NO_VALUE, label: props.isPartial ? 'As is' : NO_VALUE } as const;
  const arrows = useCellArrows({
    isNumber: draft.type === 'Number',
    isAmongCells,
    onArrow: (direction, isTyping, editor) => onArrow(direction, isTyping) || focusSave(editor),
  });
  function pressKey(event: KeyboardEvent): void {
    const action = actionOf(event);
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  }
  function actionOf(event: KeyboardEvent) {
    const { key, target, currentTarget, shiftKey, altKey, ctrlKey, metaKey, nativeEvent } = event;
    // A composed character is only being finished.
    if (nativeEvent.isComposing) return undefined;
    const next = () => onNext(shiftKey ? -1 : 1) || focusSave(currentTarget);
    // What kept the cell open may be over by now.
    if (target instanceof HTMLButtonElement) {
      return key === 'Tab' && !shiftKey && target.type === 'submit' ? next : undefined;
    }
    // With these keys, Enter begins a new line in a text.
    if (key === 'Enter' && !shiftKey && !altKey) return onEnter;
    const isInList = target instanceof HTMLSelectElement && !target.dataset.autofocus;
    if (key === 'Tab' && !isInList) return next;
    if (key === 'ArrowDown' && altKey && !isInList) return () => openTypes(currentTarget);
    if (isInList) return undefined;
    return key === 'Delete' && (ctrlKey || metaKey) && isAllSelected(target) ? onDelete : arrows.actionOf(event);
  }
  return (
    <form
      className="flex w-85 flex-col gap-2 p-2.5"
      onSubmit={event => {
        event.preventDefault();
        onSave();
      }}
      onMouseDown={event => {
        arrows.moveCursor();
        // Beside the fields there is nothing to type into.
        if (event.target instanceof Element && !event.target.closest(FIELDS)) event.preventDefault();
      }}
      onKeyDownCapture={tellStrayText}
      onKeyDown={pressKey}
    >
      <div className="flex items-center justify-between">
        <span className="font-semibold text-bar text-soft">Edit Attribute</span>
        <CloseButton label="Close attribute editor" size="xs" className="-my-1 -mr-1 size-6" onPress={onCancel} />
      </div>
      <div className="flex items-start gap-2">
        <NativeSelect
          aria-label="Attribute type"
          options={isKey ? [draft.type] : wasAbsent ? [absence, ...EDITABLE_TYPES] : EDITABLE_TYPES}
          value={draft.isAbsent ? NO_VALUE : draft.type}
          onChange={(type, { target }) => {
            onChange(changeType(draft, type));
            // What was just typed there goes on.
            goOnToField(target, { isMarked: onDelete !== undefined });
          }}
          isDisabled={isKey}
          onKeyDown={keepChoice}
          aria-keyshortcuts="Alt+ArrowDown"
          title="Alt+↓ in the field"
          className="w-24 shrink-0"
        />
        <CellValueInput draft={draft} onChange={text => onChange(changeText(draft, text))} />
      </div>
      {isGone && <HelperText>The item has left these rows. What you type is kept for it.</HelperText>}
      <div className="flex flex-row-reverse gap-2">
        <Button size="xs" variant="accent" aria-label="Save attribute value" type="submit">
          Save
        </Button>
        <Button size="xs" variant="ghost" aria-label="Cancel attribute editing" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </form>
  );
}

const FIELDS = 'input, textarea, select, button';

/** What follows is meant for the next cell, and must not join the text of this one. */
function focusSave(editor: Element): void {
  editor.querySelector<HTMLElement>('[type=submit]')?.focus();
}

/** As when the editor opens. Whoever has moved the cursor means the text. */
function isAllSelected(target: EventTarget): boolean {
  const isText = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
  return !isText || (target.selectionStart === 0 && target.selectionEnd === target.value.length);
}
