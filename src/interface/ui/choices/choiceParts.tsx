import type { ReactNode, Ref } from 'react';
import { Text } from 'react-aria-components/Text';
import { classNames } from '../classNames';
import { type PassedAttributes, present, renderTitled } from '../passedAttributes';

/** What check boxes and switches take. */
export interface ChoiceProps extends PassedAttributes {
  label?: ReactNode;
  /** Explains the choice; a click on it changes nothing. */
  hint?: ReactNode;
  isSelected?: boolean | undefined;
  checked?: boolean | undefined;
  onChange?: ((isSelected: boolean) => void) | undefined;
  isDisabled?: boolean | undefined;
  disabled?: boolean | undefined;
  /** Shows the state, which cannot be changed. */
  isReadOnly?: boolean | undefined;
  name?: string | undefined;
  className?: string | undefined;
  ref?: Ref<HTMLDivElement> | undefined;
}

/** The properties of the outer element, with one value where two names mean the same. */
export function choiceField({
  label: _label,
  hint: _hint,
  checked = false,
  isSelected = checked,
  disabled = false,
  isDisabled = disabled,
  isReadOnly = false,
  className,
  ...rest
}: ChoiceProps) {
  return {
    ...present(rest),
    isSelected,
    isDisabled,
    isReadOnly,
    className: classNames('flex flex-col items-start', className),
    render: renderTitled(rest.title),
  };
}

/** The clickable row of mark and label. */
export const choiceButtonLook =
  'group inline-flex cursor-pointer items-start gap-2 data-disabled:cursor-not-allowed data-readonly:cursor-default';

export const choiceFocusLook = 'outline-2 outline-offset-2 outline-focus';

export function ChoiceLabel({ children, className }: { children: ReactNode; className?: string }) {
  if (children === undefined) return null;
  return (
    <span className={classNames('select-none font-medium group-data-disabled:opacity-50', className)}>{children}</span>
  );
}

/** Stands under the label and outside the clickable row. */
export function ChoiceHint({ children, className }: { children: ReactNode; className: string }) {
  if (!children) return null;
  return (
    <Text slot="description" className={classNames('text-bar text-faint', className)}>
      {children}
    </Text>
  );
}

/** The state that a mark draws: the box, the circle or the track. */
export interface ChoiceMarkProps {
  isSelected?: boolean;
  isDisabled?: boolean;
  isFocusVisible?: boolean;
  className?: string | false | undefined;
}
