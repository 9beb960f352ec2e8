/*
 * Searches with a text of its own while the choice stays with the caller, and returns to the label
 * of that choice when SuggestionBox asks to restore it.
 */
import { type Ref, useState } from 'react';
import { partFieldProps } from './fieldProps';
import type { SelectProps } from './Select';
import { SuggestionBox } from './SuggestionBox';

/** A `Select` with a text field that searches its options. */
export function SearchableSelect({ options, value, onChange, size = 'sm', attach, ref, ...props }: SelectProps) {
  const label = options.find(option => option.value === value)?.label ?? '';
  const [field, setField] = useState({ label, text: label });
  // Set while rendering, so that a value changed from outside replaces the text before the old one
  // is seen. The label kept beside the text tells such a change from mere typing.
  if (field.label !== label) setField({ label, text: label });

  function choose(key: string) {
    setField({ label, text: options.find(option => option.value === key)?.label ?? '' });
    // Picking the current option again only brings its label back.
    if (key !== value) onChange?.(key);
  }

  return (
    <SuggestionBox
      {...partFieldProps({ ...props, ref: ref as Ref<HTMLInputElement> | undefined })}
      options={options}
      text={field.text}
      onTextChange={text => setField({ label, text })}
      chosenKey={label ? (value ?? null) : null}
      onChoose={choose}
      onRestore={() => setField({ label, text: label })}
      allowsCustomValue={false}
      hideChevron={false}
      attach={attach}
      size={size}
      frameClassName={undefined}
    />
  );
}
