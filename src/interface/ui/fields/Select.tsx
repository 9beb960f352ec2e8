/*
 * Offers one choice from a list in two forms: a button with a popover, or a text field that
 * searches. Select picks the form and checks what comes back from it, while the chosen value stays
 * with the caller. In the button form the Select of React Aria links the button, the shown value
 * and OptionList, which draws only the rows in sight from 200 options on.
 */
import ChevronDown from 'lucide-react/icons/chevron-down';
import type { Ref } from 'react';
import { Button } from 'react-aria-components/Button';
import { Select as AriaSelect, SelectValue } from 'react-aria-components/Select';
import { classNames } from '../classNames';
import { present } from '../passedAttributes';
import { type AttachPosition, attachClassName, type FieldSize, frameLook, frameSize } from './fieldFrame';
import { type FieldProps, partFieldProps } from './fieldProps';
import { FieldTexts } from './fieldTexts';
import { type ChoiceOption, LONG_LIST, OptionList } from './OptionList';
import { SearchableSelect } from './SearchableSelect';
import { useFieldColumn } from './useFieldColumn';

export interface SelectProps<Value extends string = string> extends FieldProps<HTMLElement> {
  options: readonly (ChoiceOption & { value: Value })[];
  value?: Value | undefined;
  onChange?: ((value: Value) => void) | undefined;
  size?: FieldSize | undefined;
  /** Makes it a text field that searches the options, for long lists. */
  isSearchable?: boolean | undefined;
  attach?: AttachPosition | undefined;
  name?: string | undefined;
  /** The button, or the input when searchable. */
  ref?: Ref<HTMLElement> | undefined;
}

/** A choice from a list that opens under the control. */
export function Select<Value extends string>({ isSearchable = false, onChange, ...props }: SelectProps<Value>) {
  function choose(value: string) {
    // The controls deal in plain strings. Finding the option gives back the exact type, and a
    // string that belongs to no option does not reach the caller.
    const option = props.options.find(option => option.value === value);
    if (option) onChange?.(option.value);
  }
  const Control = isSearchable ? SearchableSelect : ListSelect;
  // The placeholder stands before the spread, so that one from the caller replaces it.
  return <Control placeholder="Select…" {...props} onChange={choose} />;
}

/**
 * A missing value is passed on as null, which means that nothing is chosen and leaves the choice
 * with the caller; with undefined React Aria would remember a choice by itself. A null that comes
 * back is not reported.
 */
function ListSelect({ options, value, onChange, size = 'sm', attach, name, ref, ...props }: SelectProps) {
  const { column, native } = partFieldProps(props);
  // A button has no placeholder, so AriaSelect gets it, and SelectValue shows it while nothing is
  // chosen.
  const { placeholder, onKeyDown, ...attributes } = native;
  const { outer, texts } = useFieldColumn(column);
  return (
    <AriaSelect
      {...outer}
      {...present({ name, placeholder })}
      value={value ?? null}
      onChange={key => key !== null && onChange?.(String(key))}
    >
      <FieldTexts {...texts}>
        <Button
          {...present({ ...attributes, ref: ref as Ref<HTMLButtonElement> | undefined })}
          className={classNames(
            frameLook,
            'gap-2 pr-2 pl-2.5 text-left font-medium focus-visible:outline-0',
            'data-focus-visible:inset-ring-2 data-focus-visible:inset-ring-focus aria-expanded:inset-ring-2 aria-expanded:inset-ring-focus',
            frameSize[size],
            attachClassName(attach),
          )}
        >
          <SelectValue className="min-w-0 flex-1 truncate data-placeholder:font-normal data-placeholder:text-faint" />
          <ChevronDown aria-hidden className="size-3.5 shrink-0 text-faint" />
        </Button>
      </FieldTexts>
      <OptionList options={options} isLong={options.length >= LONG_LIST} />
    </AriaSelect>
  );
}
