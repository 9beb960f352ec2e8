import { useRef } from 'react';

interface AttributeNameFieldProps {
  value: string;
  onChange: (name: string) => void;
  /** After Enter, and when the user leaves the field. */
  onFinish: () => void;
  onCancel: () => void;
  className?: string;
}

/** Asks for the name of a new attribute, where that will stand. */
export function AttributeNameField({ value, onChange, onFinish, onCancel, className = '' }: AttributeNameFieldProps) {
  // The field may lose the focus because it goes away.
  const isCancelled = useRef(false);
  function cancel(): void {
    isCancelled.current = true;
    onCancel();
  }
  return (
    <input
      // biome-ignore lint/a11y/noAutofocus: the user has just asked for the field
      autoFocus
      aria-label="New attribute name"
      placeholder="Attribute Name"
      className={`designer-name-field ${className}`}
      value={value}
      onChange={event => onChange(event.target.value)}
      onBlur={() => !isCancelled.current && onFinish()}
      onKeyDown={event => {
        if (event.key === 'Enter') onFinish();
        if (event.key === 'Escape') cancel();
      }}
    />
  );
}
