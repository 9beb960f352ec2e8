/*
 * Lets NumberField from React Aria read, step and format a number, and puts the frame, the texts
 * and two stepper buttons around its input. A number it reports is raised to the minimum where
 * needed and then goes to the caller, whose value is shown next. The input is rendered by hand so
 * that passEnterOn can wrap the key handler that React Aria gives it.
 */
import ChevronDown from 'lucide-react/icons/chevron-down';
import ChevronUp from 'lucide-react/icons/chevron-up';
import type { ComponentPropsWithRef, Ref } from 'react';
import { Button } from 'react-aria-components/Button';
import { Group } from 'react-aria-components/Group';
import { Input as AriaInput, NumberField } from 'react-aria-components/NumberField';
import { classNames } from '../classNames';
import { type Icon, renderIcon } from '../icons';
import { present } from '../passedAttributes';
import { type FieldSize, frameLook, frameSize, textFocusLook } from './fieldFrame';
import { type FieldProps, partFieldProps } from './fieldProps';
import { FieldTexts } from './fieldTexts';
import { passEnterOn } from './passEnterOn';
import { useFieldColumn } from './useFieldColumn';

export interface NumberInputProps extends FieldProps<HTMLInputElement> {
  /** Absent or NaN for an empty field. */
  value?: number | undefined;
  /** Receives the number once the field is left or stepped, or NaN when it was emptied. */
  onChange?: ((value: number) => void) | undefined;
  /**
   * A lower number is raised to this one before onChange receives it.
   */
  minValue?: number | undefined;
  /** How far the arrow keys and the stepper buttons go; any other number can be typed. */
  step?: number | undefined;
  size?: FieldSize | undefined;
  /** Further attributes of the native input. */
  inputProps?: Omit<ComponentPropsWithRef<'input'>, 'value' | 'onChange' | 'size' | 'className'> | undefined;
  ref?: Ref<HTMLInputElement> | undefined;
}

/**
 * Shows 1234567 without separators. Intl would round to three decimal places by default, so that
 * 0.12345 appeared as 0.123; here up to 20 places remain.
 */
const format: Intl.NumberFormatOptions = { useGrouping: false, maximumFractionDigits: 20 };

/**
 * Takes a missing value as NaN, since undefined would leave NumberField to keep a number of its
 * own, and the field would not become empty when the caller takes the number away.
 */
export function NumberInput({
  value = Number.NaN,
  onChange,
  minValue,
  step,
  size = 'sm',
  inputProps,
  ...props
}: NumberInputProps) {
  const { column, native } = partFieldProps({ ...props, ...inputProps });
  const { outer, texts } = useFieldColumn(column);
  // With commitBehavior "validate" NumberField does not raise a number that is too low, so that
  // happens here. For a minimum of 0, -5 becomes 0 and 3 stays. The NaN of an emptied field
  // compares as false and passes unchanged.
  const keepInBounds = (typed: number) => (minValue !== undefined && typed < minValue ? minValue : typed);
  return (
    <NumberField
      {...outer}
      {...present({ minValue, step })}
      value={value}
      onChange={typed => onChange?.(keepInBounds(typed))}
      // Otherwise a typed number would jump to the nearest step.
      commitBehavior="validate"
      isWheelDisabled
      formatOptions={format}
      incrementAriaLabel="Increase"
      decrementAriaLabel="Decrease"
    >
      <FieldTexts {...texts}>
        <Group role="presentation" className={classNames(frameLook, textFocusLook, frameSize[size])}>
          <AriaInput
            {...present(native)}
            data-uui-control
            className="h-full w-full min-w-0 rounded-l-[inherit] px-2.5 tabular-nums disabled:cursor-not-allowed"
            render={domProps => <input {...domProps} onKeyDown={passEnterOn(domProps.onKeyDown)} />}
          />
          <span className="flex h-full w-6 shrink-0 flex-col border-line-strong border-l text-faint">
            <Stepper slot="increment" icon={ChevronUp} className="rounded-tr-[inherit]" />
            <Stepper slot="decrement" icon={ChevronDown} className="rounded-br-[inherit]" />
          </span>
        </Group>
      </FieldTexts>
    </NumberField>
  );
}

/**
 * By its slot, "increment" or "decrement", NumberField knows the button and gives it its action,
 * its label and its disabled state.
 */
function Stepper({ slot, icon, className }: { slot: string; icon: Icon; className: string }) {
  return (
    <Button
      slot={slot}
      className={classNames(
        'flex min-h-0 flex-1 items-center justify-center data-hovered:bg-hover data-hovered:text-normal data-disabled:opacity-40',
        className,
      )}
    >
      {renderIcon(icon, 'size-3')}
    </Button>
  );
}
