/*
 * Renders one bracket as a toggle button that keeps no state. A click reports the opposite of
 * isPressed, and the look changes only when the caller passes the new value back.
 */
import { classNames } from '../../../ui';

interface FilterGroupToggleProps {
  sign: '(' | ')';
  label: string;
  isPressed: boolean;
  onToggle: (isPressed: boolean) => void;
}

/** A bracket around filters that belong together. */
export function FilterGroupToggle({ sign, label, isPressed, onToggle }: FilterGroupToggleProps) {
  return (
    <button
      type="button"
      aria-label={label}
      aria-pressed={isPressed}
      title={label}
      onClick={() => onToggle(!isPressed)}
      className={classNames(
        'h-7 w-4 shrink-0 rounded-[4px] font-code text-body text-faint hover:bg-hover hover:text-normal',
        'aria-pressed:bg-selected aria-pressed:font-semibold aria-pressed:text-accent-soft',
      )}
    >
      {sign}
    </button>
  );
}
