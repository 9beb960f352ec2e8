/*
 * Draws a labelled switch whose state stays with the caller. `choiceField` turns the props into
 * one selected and one disabled value for the field, and the button passes the resulting state to
 * `ToggleBase`, which only paints it.
 */
import { SwitchButton, SwitchField } from 'react-aria-components/Switch';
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

/** An on/off switch. */
export function Toggle(props: ChoiceProps) {
  // The hint's `pl-11` (44px) lines it up with the label: the track's `w-9` (36px) plus the row's
  // `gap-2` (8px). Change them together.
  return (
    <SwitchField {...choiceField(props)}>
      <SwitchButton className={choiceButtonLook}>
        {state => (
          <>
            <ToggleBase {...state} />
            <ChoiceLabel className="mt-px">{props.label}</ChoiceLabel>
          </>
        )}
      </SwitchButton>
      <ChoiceHint className="pl-11">{props.hint}</ChoiceHint>
    </SwitchField>
  );
}

/** The track with its knob. */
export function ToggleBase({ isSelected, isDisabled, isFocusVisible, className }: ChoiceMarkProps) {
  // The 36px track less 2px padding on both sides leaves 32px, so the 16px knob reaches the far
  // end by moving 16px, `translate-x-4`.
  return (
    <span
      aria-hidden
      className={classNames(
        'inline-flex h-5 w-9 shrink-0 rounded-full p-0.5 transition-colors duration-150',
        isSelected ? 'bg-accent group-data-hovered:bg-accent-hover' : 'bg-line-control',
        isDisabled && 'opacity-50',
        isFocusVisible && choiceFocusLook,
        className,
      )}
    >
      <span
        className={classNames(
          'size-4 rounded-full bg-accent-text shadow-control transition-transform duration-150',
          isSelected && 'translate-x-4',
        )}
      />
    </span>
  );
}
