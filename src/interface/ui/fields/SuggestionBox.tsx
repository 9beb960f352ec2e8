import ChevronDown from 'lucide-react/icons/chevron-down';
import { type ComponentPropsWithRef, useContext, useEffect, useState } from 'react';
import { Button } from 'react-aria-components/Button';
import {
  ComboBox as AriaComboBox,
  Input as AriaInput,
  ComboBoxStateContext,
  useFilter,
} from 'react-aria-components/ComboBox';
import { Group } from 'react-aria-components/Group';
import { classNames } from '../classNames';
import { present } from '../passedAttributes';
import {
  type AttachPosition,
  attachClassName,
  type FieldSize,
  frameLook,
  frameSize,
  textFocusLook,
} from './fieldFrame';
import type { ColumnProps } from './fieldProps';
import { FieldTexts } from './fieldTexts';
import { type ChoiceOption, LONG_LIST, OptionList } from './OptionList';
import { passEnterOn } from './passEnterOn';
import { useFieldColumn } from './useFieldColumn';

export interface SuggestionBoxProps {
  column: ColumnProps;
  /** Attributes of the native input. */
  native: Omit<ComponentPropsWithRef<'input'>, 'value' | 'onChange' | 'size' | 'className'>;
  options: readonly ChoiceOption[];
  text: string;
  onTextChange: (text: string) => void;
  chosenKey: string | null;
  /** Also called with the key that is chosen already. */
  onChoose: (key: string) => void;
  /** The field was left with a text that is no option: what was chosen before stands. */
  onRestore: () => void;
  allowsCustomValue: boolean;
  hideChevron: boolean;
  attach: AttachPosition | undefined;
  size: FieldSize;
  frameClassName: string | undefined;
}

/** A text field that offers the options which contain its text. The open list marks the one that Enter and Tab take. */
export function SuggestionBox({
  column,
  native,
  options,
  text,
  onTextChange,
  chosenKey,
  onChoose,
  onRestore,
  allowsCustomValue,
  hideChevron,
  attach,
  size,
  frameClassName,
}: SuggestionBoxProps) {
  const { outer, texts } = useFieldColumn(column);
  const [isEdited, setEdited] = useState(false);
  const { contains } = useFilter({ sensitivity: 'base' });
  // As long as the field shows one of the options it is no search: the others are wanted.
  const isSearch = text !== '' && (isEdited || !options.some(({ label }) => label === text));
  const shown = isSearch ? options.filter(({ label }) => contains(label, text)) : options;

  // Only where any text may be entered does one that is an option already need no suggestion.
  const isComplete = allowsCustomValue && shown.some(({ label }) => label === text);
  const isSuggesting = isEdited && text !== '' && !isComplete;
  const completion = shown.find(({ label }) => label.toLowerCase().startsWith(text.toLowerCase()));
  // A name that only has the text somewhere in it is another one than the user types.
  const suggested = isSuggesting ? (completion ?? (allowsCustomValue ? undefined : shown[0])) : undefined;

  function edit(edited: string) {
    setEdited(true);
    onTextChange(edited);
  }

  return (
    <AriaComboBox
      {...outer}
      items={shown}
      inputValue={text}
      onInputChange={edit}
      value={chosenKey}
      onSelectionChange={key => (key === null ? onRestore() : onChoose(String(key)))}
      onOpenChange={isOpen => isOpen || setEdited(false)}
      allowsCustomValue={allowsCustomValue}
      menuTrigger="focus"
    >
      <FieldTexts {...texts}>
        <Group
          role="presentation"
          className={classNames(frameLook, textFocusLook, frameSize[size], attachClassName(attach), frameClassName)}
        >
          <SuggestionInput
            native={native}
            suggestedKey={suggested?.value}
            isReplaced={!allowsCustomValue && !isEdited}
          />
          {!hideChevron && (
            <Button
              aria-label="Show suggestions"
              className="flex h-full w-6 shrink-0 items-center justify-center pr-1 text-faint data-hovered:text-normal"
            >
              <ChevronDown aria-hidden className="size-3.5" />
            </Button>
          )}
        </Group>
      </FieldTexts>
      <OptionList options={shown} isLong={options.length >= LONG_LIST} className="max-w-96" />
    </AriaComboBox>
  );
}

interface SuggestionInputProps {
  native: SuggestionBoxProps['native'];
  /** Marked in the open list, so that Enter and Tab take it. */
  suggestedKey: string | undefined;
  /** The text is a choice, and whoever clicks on it wants to type another. */
  isReplaced: boolean;
}

function SuggestionInput({ native, suggestedKey, isReplaced }: SuggestionInputProps) {
  const list = useContext(ComboBoxStateContext);
  // The list forgets its mark some time after each letter. Whoever types on at once means the suggestion all the same.
  function mark() {
    const isUnmarked = list?.isOpen && list.selectionManager.focusedKey === null;
    if (isUnmarked && suggestedKey !== undefined) list.selectionManager.setFocusedKey(suggestedKey);
  }
  useEffect(mark);
  return (
    <AriaInput
      {...present(native)}
      data-uui-control
      className="h-full w-full min-w-0 rounded-[inherit] px-2.5 disabled:cursor-not-allowed"
      onClick={event => {
        // The focus has opened the list, but the user may have closed it since.
        list?.open(null, 'manual');
        if (isReplaced) event.currentTarget.select();
      }}
      render={({ onKeyDown, ...domProps }) => (
        <input
          {...domProps}
          onKeyDown={event => {
            if (event.key === 'Enter' || event.key === 'Tab') mark();
            passEnterOn(onKeyDown)(event);
          }}
        />
      )}
    />
  );
}
