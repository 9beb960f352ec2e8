import Check from 'lucide-react/icons/check';
import X from 'lucide-react/icons/x';
import { type FocusEvent, type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '../../../../ui';

interface OpenEntryProps {
  saveLabel: string;
  cancelLabel: string;
  canSave: boolean;
  onSave: () => void;
  onCancel: () => void;
  /** What the Tab key does in the field, once that can be saved. */
  onNext?: (() => void) | undefined;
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
    const field =
      frame.current?.querySelector<HTMLElement>('input, textarea') ?? frame.current?.querySelector('select');
    field?.focus();
    frame.current?.scrollIntoView({ block: 'nearest' });
    if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select();
  }, []);

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Tab' && !event.shiftKey && event.target instanceof HTMLInputElement && onNext && canSave) {
      event.preventDefault();
      // The dialog around it would lead on from there.
      event.stopPropagation();
      onNext();
      return;
    }
    const isEnter =
      event.key === 'Enter' && !event.shiftKey && !event.altKey && !(event.target instanceof HTMLButtonElement);
    if (event.nativeEvent.isComposing || !(isEnter || event.key === 'Escape')) return;
    event.preventDefault();
    event.stopPropagation();
    if (!isEnter) onCancel();
    else if (canSave) onSave();
  }

  function onBlur({ currentTarget, relatedTarget }: FocusEvent) {
    // While another program is in front, the field stays the active one.
    if (!currentTarget.contains(relatedTarget) && !currentTarget.contains(document.activeElement)) onLeave();
  }

  return (
    // The fields are a little higher than a row, which keeps its height all the same.
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the fields inside
    <div ref={frame} className="-my-0.5 flex min-w-0 flex-1 items-start gap-1" onKeyDown={onKeyDown} onBlur={onBlur}>
      {children}
      <IconButton size="xs" className="mt-0.5" icon={Check} label={saveLabel} isDisabled={!canSave} onClick={onSave} />
      <IconButton size="xs" className="mt-0.5" icon={X} label={cancelLabel} onClick={onCancel} />
    </div>
  );
}
