import Check from 'lucide-react/icons/check';
import X from 'lucide-react/icons/x';
import { type FocusEvent, type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { IconButton, openTypes } from '../../../../ui';
import { useCellArrows } from '../../../grid/cells/useCellArrows';
import type { Direction } from '../itemFormStore';

interface OpenEntryProps {
  saveLabel: string;
  cancelLabel: string;
  canSave: boolean;
  onSave: () => void;
  onCancel: () => void;
  /** Saves, and goes on by the Tab key. */
  onNext: (direction: Direction) => void;
  /** The user went on to something else. */
  onLeave: () => void;
  /** The fields; the first one gets the focus. */
  children: ReactNode;
}

/** The frame of a key or a value that is being edited. Enter saves it, Escape cancels. */
export function OpenEntry(props: OpenEntryProps) {
  const { saveLabel, cancelLabel, canSave, onSave, onCancel, onNext, onLeave, children } = props;
  const frame = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const field = fieldIn(frame.current!);
    field?.focus();
    frame.current!.scrollIntoView({ block: 'nearest' });
    if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select();
  }, []);

  // As in the rows, the arrows lead on while values are typed one after the other.
  const arrows = useCellArrows({
    isNumber: false,
    isAmongCells: false,
    onArrow: (direction, isTyping) => isTyping && goOn(direction),
  });
  /** What follows is meant for the next entry, and must not join what can't be saved here. */
  function goOn(direction: Direction): void {
    if (canSave) onNext(direction);
    else frame.current?.focus();
  }

  function onKeyDown(event: KeyboardEvent) {
    const action = actionOf(event);
    if (!action) return;
    event.preventDefault();
    // The dialog around it has its own use for these keys.
    event.stopPropagation();
    action();
  }

  function actionOf(event: KeyboardEvent) {
    const { key, target, currentTarget, shiftKey, altKey, nativeEvent } = event;
    // A composed character is only being finished.
    if (nativeEvent.isComposing) return undefined;
    if (key === 'Escape') return onCancel;
    if (target instanceof HTMLButtonElement) return undefined;
    const field = fieldIn(currentTarget);
    if (key === 'Enter' && !shiftKey && !altKey) return canSave ? onSave : () => field?.focus();
    if (target !== field) return undefined;
    if (key === 'Tab') return () => goOn(shiftKey ? -1 : 1);
    return key === 'ArrowDown' && altKey ? () => openTypes(currentTarget) : arrows.actionOf(event);
  }

  function onBlur({ currentTarget, relatedTarget }: FocusEvent) {
    // While another program is in front, the field stays the active one.
    if (!currentTarget.contains(relatedTarget) && !currentTarget.contains(document.activeElement)) onLeave();
  }

  return (
    // The fields are a little higher than a row, which keeps its height all the same.
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the fields inside
    <div
      ref={frame}
      tabIndex={-1}
      data-open-entry=""
      className="-my-0.5 flex min-w-0 flex-1 items-start gap-1"
      onMouseDown={arrows.moveCursor}
      onKeyDown={onKeyDown}
      onBlur={onBlur}
    >
      {children}
      <IconButton size="xs" className="mt-0.5" icon={Check} label={saveLabel} isDisabled={!canSave} onClick={onSave} />
      <IconButton size="xs" className="mt-0.5" icon={X} label={cancelLabel} onClick={onCancel} />
    </div>
  );
}

/** Whatever can be typed into, or else the list of types. */
function fieldIn(frame: Element) {
  return frame.querySelector<HTMLElement>('input, textarea') ?? frame.querySelector('select');
}
