/*
 * Joins a key attribute's name field and type list into one control, used for the table's keys and
 * for those of its indexes. Edits become changes to the whole table, made by renameKey and
 * retypeKey, because attributes of the same name must share one type wherever they occur.
 */
import { useId } from 'react';
import { attachClassName, FormField, Input, InputGroup, NativeSelect } from '../../../ui';
import { KEY_ATTRIBUTE_TYPES } from '../../settings/editors/KeyFields';
import { renameKey, retypeKey } from '../table/keyAttributes';
import type { KeyAttribute, TableChange } from '../table/NewTable';
import { PLAIN_TEXT } from './plainText';

export interface KeyAttributeInputProps {
  label: string;
  placeholder?: string;
  hint?: string;
  attribute: KeyAttribute;
  /**
   * Takes a change of the table, not of the attribute, so a parent can pass its own onChange on as
   * it is.
   */
  onChange: (change: TableChange) => void;
}

/** The name of a key attribute with its type. */
export function KeyAttributeInput({ label, placeholder, hint, attribute, onChange }: KeyAttributeInputProps) {
  // Ties the visible label to the name input and stays distinct when several of these fields are
  // on the screen.
  const id = useId();
  return (
    <FormField label={label} htmlFor={id} hint={hint}>
      <InputGroup>
        <Input
          id={id}
          aria-label={label}
          className="flex-1"
          wrapperClassName={attachClassName('start')}
          placeholder={placeholder}
          value={attribute.AttributeName}
          onChange={name => onChange(renameKey(attribute, name))}
          inputProps={PLAIN_TEXT}
        />
        <NativeSelect
          aria-label={`${label} type`}
          attach="end"
          className="w-28 shrink-0"
          options={KEY_ATTRIBUTE_TYPES}
          value={attribute.AttributeType}
          onChange={type => onChange(retypeKey(attribute, type))}
        />
      </InputGroup>
    </FormField>
  );
}
