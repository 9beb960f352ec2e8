import { type ComponentPropsWithRef, type Ref, useMemo, useState } from 'react';
import type { AttachPosition, FieldSize } from './fieldFrame';
import { type FieldProps, partFieldProps } from './fieldProps';
import type { ChoiceOption } from './OptionList';
import { SuggestionBox } from './SuggestionBox';

export interface ComboBoxProps extends FieldProps<HTMLInputElement> {
  /** A text stands for an option whose value and label it is. */
  options: readonly (ChoiceOption | string)[];
  /** The text of the field, which keeps its own without it. */
  value?: string | undefined;
  /** Receives the text on every change, also when a suggestion fills it in. */
  onChange?: ((text: string) => void) | undefined;
  /** Receives the value of the chosen option, or nothing when the choice no longer stands. */
  onSelect?: ((value: string | undefined) => void) | undefined;
  /** Whether a text that is no option may stand; true unless given. */
  allowsCustomValue?: boolean | undefined;
  hideChevron?: boolean | undefined;
  size?: FieldSize | undefined;
  attach?: AttachPosition | undefined;
  /** Further attributes of the native input. */
  inputProps?: Omit<ComponentPropsWithRef<'input'>, 'value' | 'onChange' | 'size' | 'className'> | undefined;
  frameClassName?: string | undefined;
  ref?: Ref<HTMLInputElement> | undefined;
}

/** A text field with suggestions. */
export function ComboBox({
  options,
  value,
  onChange,
  onSelect,
  allowsCustomValue = true,
  hideChevron = false,
  size = 'sm',
  attach,
  inputProps,
  frameClassName,
  ...props
}: ComboBoxProps) {
  const choices = useMemo(
    () => options.map(option => (typeof option === 'string' ? { value: option, label: option } : option)),
    [options],
  );
  const [ownText, setOwnText] = useState('');
  const text = value ?? ownText;
  const [lastChosen, setLastChosen] = useState<ChoiceOption>();
  // The caller may have replaced the text since.
  const isChosen = allowsCustomValue ? lastChosen?.label === text : text !== '';
  const chosen = isChosen ? lastChosen : undefined;

  function change(changed: string) {
    setOwnText(changed);
    if (changed !== text) onChange?.(changed);
  }

  function edit(edited: string) {
    change(edited);
    // A text that only searches leaves the choice as it is.
    const keepsChoice = !allowsCustomValue && edited !== '';
    setLastChosen(keepsChoice ? chosen : undefined);
    if (chosen && !keepsChoice) onSelect?.(undefined);
  }

  function choose(key: string) {
    const choice = choices.find(option => option.value === key);
    change(choice?.label ?? '');
    setLastChosen(choice);
    if (key !== chosen?.value) onSelect?.(key);
  }

  function restore() {
    if (!allowsCustomValue) change(chosen?.label ?? '');
  }

  return (
    <SuggestionBox
      {...partFieldProps({ ...props, ...inputProps })}
      options={choices}
      text={text}
      onTextChange={edit}
      chosenKey={chosen?.value ?? null}
      onChoose={choose}
      onRestore={restore}
      allowsCustomValue={allowsCustomValue}
      hideChevron={hideChevron}
      attach={attach}
      size={size}
      frameClassName={frameClassName}
    />
  );
}
