import ChevronDown from 'lucide-react/icons/chevron-down';
import { type ChangeEvent, type ComponentPropsWithRef, type ReactNode, useId } from 'react';
import { classNames } from '../classNames';
import { type AttachPosition, attachClassName, frameHeight, frameLook } from './fieldFrame';
import { Label } from './fieldTexts';

export interface NativeOption<Value extends string> {
  value: Value;
  label: string;
  disabled?: boolean | undefined;
}

export interface NativeSelectProps<Value extends string>
  extends Omit<ComponentPropsWithRef<'select'>, 'value' | 'onChange' | 'size' | 'children'> {
  options: readonly NativeOption<Value>[];
  value?: Value | undefined;
  onChange?: ((value: Value, event: ChangeEvent<HTMLSelectElement>) => void) | undefined;
  label?: ReactNode;
  isDisabled?: boolean | undefined;
  attach?: AttachPosition | undefined;
  /** Keeps the room of the control but hides it. */
  invisible?: boolean | undefined;
  selectClassName?: string | undefined;
  [data: `data-${string}`]: string | number | boolean | undefined;
}

/** The system's own drop-down list. */
export function NativeSelect<Value extends string>({
  options,
  value,
  onChange,
  label,
  disabled = false,
  isDisabled = disabled,
  attach,
  invisible = false,
  selectClassName,
  className,
  id,
  ...native
}: NativeSelectProps<Value>) {
  const ownId = useId();
  const selectId = id ?? `native-select-${ownId}`;

  function choose(event: ChangeEvent<HTMLSelectElement>) {
    const option = options[event.target.selectedIndex];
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
          frameHeight.sm,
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
            'h-full w-full min-w-0 appearance-none truncate rounded-[inherit] pr-7 pl-2.5 font-medium disabled:cursor-not-allowed [&>option]:bg-raised [&>option]:text-normal',
            selectClassName,
          )}
        >
          {options.map(option => (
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
