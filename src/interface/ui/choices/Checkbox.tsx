/*
 * Draws a checkbox with its label and an optional hint. React Aria keeps the state and hands it to
 * a render function, which passes it to the drawn box; the box has no state of its own.
 */
import { CheckboxButton, CheckboxField } from 'react-aria-components/Checkbox';
import { classNames } from '../classNames';
import {
  ChoiceHint,
  ChoiceLabel,
  type ChoiceMarkProps,
  type ChoiceProps,
  choiceButtonLook,
  choiceField,
  choiceFocusLook,
} from './choiceParts';

export function Checkbox(props: ChoiceProps) {
  // The hint stands outside the `CheckboxButton`, so a click on it does not toggle the box. The
  // label is compared with undefined, so even an empty one moves the box down by a pixel.
  return (
    <CheckboxField {...choiceField(props)}>
      <CheckboxButton className={choiceButtonLook}>
        {state => (
          <>
            <CheckboxBase {...state} className={props.label !== undefined && 'mt-px'} />
            <ChoiceLabel>{props.label}</ChoiceLabel>
          </>
        )}
      </CheckboxButton>
      <ChoiceHint className="pl-6">{props.hint}</ChoiceHint>
    </CheckboxField>
  );
}

/** The box itself. */
export function CheckboxBase({ isSelected, isDisabled, isFocusVisible, className }: ChoiceMarkProps) {
  // Hidden from assistive technology, since the control around it already tells whether it is
  // checked.
  return (
    <span
      aria-hidden
      className={classNames(
        'flex size-4 shrink-0 items-center justify-center rounded-[4px] border',
        isSelected ? 'border-accent bg-accent text-accent-text' : 'border-line-control bg-raised',
        isDisabled && 'opacity-50',
        isFocusVisible && choiceFocusLook,
        className,
      )}
    >
      {isSelected && (
        <svg aria-hidden viewBox="0 0 12 12" className="size-3 fill-none stroke-2 stroke-current">
          <path d="M2.5 6.2 5 8.7 9.5 3.6" strokeLinecap="round" strokeLinejoin="round" />
        </svg>
      )}
    </span>
  );
}
