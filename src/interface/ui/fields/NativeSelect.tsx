/*
 * Wraps a native select in a frame with an arrow of its own and an optional label above. Options
 * given as plain texts are first turned into objects, and that one list serves both for drawing
 * and for finding the choice again, so the positions agree. Attributes not handled here go to the
 * select, while className goes to the outermost element.
 */
import ChevronDown from 'lucide-react/icons/chevron-down';
import { type ChangeEvent, type ComponentPropsWithRef, type ReactNode, useId } from 'react';
import { classNames } from '../classNames';
import { type AttachPosition, attachClassName, type FieldSize, frameLook, frameSize } from './fieldFrame';
import { Label } from './fieldTexts';

export interface NativeOption<Value extends string> {
  value: Value;
  label: string;
  disabled?: boolean | undefined;
}

export interface NativeSelectProps<Value extends string>
  extends Omit<ComponentPropsWithRef<'select'>, 'value' | 'onChange' | 'size' | 'children'> {
  /** A text stands for an option whose value and label it is. */
  options: readonly (NativeOption<Value> | Value)[];
  /**
   * Without it the browser keeps the choice. Literal texts in the options set the type: with
   * ['asc', 'desc'] it can only be one of these two.
   */
  value?: Value | undefined;
  onChange?: ((value: Value, event: ChangeEvent<HTMLSelectElement>) => void) | undefined;
  label?: ReactNode;
  /**
   * Wins over the native "disabled" when both are given: false here keeps the control usable even
   * if that one is true.
   */
  isDisabled?: boolean | undefined;
  /** At "xs", in bars, the control is only as wide as its choice. */
  size?: FieldSize | undefined;
  attach?: AttachPosition | undefined;
  /** Keeps the room of the control but hides it. */
  invisible?: boolean | undefined;
  selectClassName?: string | undefined;
  [data: `data-${string}`]: string | number | boolean | undefined;
}

/** The system's own drop-down list. */
export function NativeSelect<const Value extends string>({
  options,
  value,
  onChange,
  label,
  disabled = false,
  isDisabled = disabled,
  size = 'sm',
  attach,
  invisible = false,
  selectClassName,
  className,
  id,
  ...native
}: NativeSelectProps<Value>) {
  const ownId = useId();
  // The label points to this id, so there has to be one even when the caller gives none. useId
  // keeps several selects on a page apart.
  const selectId = id ?? `native-select-${ownId}`;
  const choices = options.map(option => (typeof option === 'string' ? { value: option, label: option } : option));

  function choose(event: ChangeEvent<HTMLSelectElement>) {
    // Found by position, since the event has only a plain string and the option has the exact
    // type. Index 2 is the third choice; with nothing selected the index is -1, which finds no
    // option, and onChange is not called.
    const option: NativeOption<Value> | undefined = choices[event.target.selectedIndex];
    if (option) onChange?.(option.value, event);
  }

  return (
    <div className={classNames('flex min-w-0 flex-col gap-1', invisible && 'invisible', className)}>
      {label !== undefined && <Label htmlFor={selectId}>{label}</Label>}
      <span
        data-disabled={isDisabled || undefined}
        className={classNames(
          'relative has-focus-visible:inset-ring-2 has-focus-visible:inset-ring-focus',
          frameLook,
          frameSize[size],
          attachClassName(attach),
        )}
      >
        <select
          {...native}
          id={selectId}
          value={value}
          onChange={choose}
          disabled={isDisabled}
          data-uui-control
          className={classNames(
            'h-full w-full min-w-0 appearance-none truncate rounded-[inherit] font-medium disabled:cursor-not-allowed [&>option]:bg-raised [&>option]:text-normal',
            size === 'xs' ? 'field-sizing-content pr-6 pl-2' : 'pr-7 pl-2.5',
            selectClassName,
          )}
        >
          {choices.map(option => (
            <option key={option.value} value={option.value} disabled={option.disabled}>
              {option.label}
            </option>
          ))}
        </select>
        <ChevronDown aria-hidden className="pointer-events-none absolute right-2 size-3.5 text-faint" />
      </span>
    </div>
  );
}
