/*
 * Draws a group of radio buttons from a list of options and reports the choice by its value. The
 * caller holds the chosen value: a click goes through `choose` to `onChange`, and the mark moves
 * once the new `value` comes back in.
 */
import type { ReactNode } from 'react';
import {
  RadioButton as AriaRadioButton,
  RadioGroup as AriaRadioGroup,
  RadioField,
} from 'react-aria-components/RadioGroup';
import { classNames } from '../classNames';
import { type PassedAttributes, present, renderTitled } from '../passedAttributes';
import { ChoiceHint, ChoiceLabel, type ChoiceMarkProps, choiceButtonLook, choiceFocusLook } from './choiceParts';

export interface RadioOption {
  /**
   * Must be unique within the group, as it serves as the React key and `choose` finds the option
   * by it.
   */
  value: string;
  label: ReactNode;
  /** Explains the option; a click on it chooses nothing. */
  hint?: ReactNode;
  isDisabled?: boolean | undefined;
}

export interface RadioGroupProps<Value extends string> extends PassedAttributes {
  /**
   * Ties the options to `Value`, so that `onChange` gets one of the caller's own literals instead
   * of any string.
   */
  options: readonly (RadioOption & { value: Value })[];
  value?: Value | undefined;
  onChange?: ((value: Value) => void) | undefined;
  orientation?: 'vertical' | 'horizontal' | undefined;
  name?: string | undefined;
  /**
   * Reaches the whole group through `rest`; an option can also be disabled by itself.
   */
  isDisabled?: boolean | undefined;
  className?: string | undefined;
}

export function RadioGroup<Value extends string>({
  options,
  value,
  onChange,
  orientation = 'vertical',
  className,
  ...rest
}: RadioGroupProps<Value>) {
  // React Aria reports a plain string. Looking the option up gives its value back as `Value`
  // without a cast, and a string that matches no option calls nothing.
  function choose(chosen: string) {
    const option = options.find(({ value }) => value === chosen);
    if (option) onChange?.(option.value);
  }
  // With no `value`, null stands for "nothing chosen" and leaves the caller in charge. Given
  // undefined, React Aria would keep a selection of its own.
  return (
    <AriaRadioGroup
      {...present(rest)}
      value={value ?? null}
      onChange={choose}
      orientation={orientation}
      render={renderTitled(rest.title)}
      className={classNames('flex', orientation === 'vertical' ? 'flex-col gap-2' : 'flex-wrap gap-4', className)}
    >
      {options.map(option => (
        <RadioButton key={option.value} {...option} />
      ))}
    </AriaRadioGroup>
  );
}

/**
 * Passes its own state to the circle, while the hint stays outside the pressable part.
 */
function RadioButton({ value, label, hint, isDisabled = false }: RadioOption) {
  return (
    <RadioField value={value} isDisabled={isDisabled} className="flex flex-col items-start">
      <AriaRadioButton className={choiceButtonLook}>
        {state => (
          <>
            <RadioButtonBase {...state} className="mt-px" />
            <ChoiceLabel>{label}</ChoiceLabel>
          </>
        )}
      </AriaRadioButton>
      <ChoiceHint className="pl-6">{hint}</ChoiceHint>
    </RadioField>
  );
}

/** The circle itself. */
export function RadioButtonBase({ isSelected, isDisabled, isFocusVisible, className }: ChoiceMarkProps) {
  // Purely visual, like the box of a checkbox: the radio input around it carries the state for
  // screen readers.
  return (
    <span
      aria-hidden
      className={classNames(
        'flex size-4 shrink-0 items-center justify-center rounded-full border',
        isSelected ? 'border-accent bg-accent' : 'border-line-control bg-raised',
        isDisabled && 'opacity-50',
        isDisabled && !isSelected && 'bg-sunken',
        isFocusVisible && choiceFocusLook,
        className,
      )}
    >
      {isSelected && <span className="size-1.5 rounded-full bg-accent-text" />}
    </span>
  );
}
