/*
 * Pairs the name field of a key attribute with a select for its type. It keeps no state, and both
 * values come from the form and go back through callbacks.
 */
import type { KeyAttributeType } from '../../../../shared/protocol/tableSettings';
import { NativeSelect } from '../../../ui';
import { NamedInput } from './NamedInput';

export const KEY_ATTRIBUTE_TYPES = [
  { value: 'S', label: 'String' },
  { value: 'N', label: 'Number' },
  { value: 'B', label: 'Binary' },
] as const;

export interface KeyFieldsProps {
  label: string;
  /**
   * Start of the accessible names of both fields, to which "name" and "type" are added. It has to
   * differ between two uses on one page.
   */
  name: string;
  placeholder: string;
  attribute: string;
  type: KeyAttributeType;
  /**
   * Locks the type only, and explains why in a tooltip. The name stays editable, since another
   * name may unlock the type.
   */
  isLocked: boolean;
  isDisabled: boolean;
  /**
   * Disables the type without an explanation, as for an optional key that has no name yet.
   */
  isTypeDisabled?: boolean;
  onName: (attribute: string) => void;
  onType: (type: KeyAttributeType) => void;
}

/** A key attribute of a new index with its type, which is given where the table knows the attribute. */
export function KeyFields(props: KeyFieldsProps) {
  const { label, name, placeholder, attribute, type, isLocked, isDisabled, isTypeDisabled = false } = props;
  return (
    <div className="flex items-end gap-2">
      <NamedInput
        className="flex-1"
        label={label}
        aria-label={`${name} name`}
        placeholder={placeholder}
        value={attribute}
        onChange={props.onName}
        isDisabled={isDisabled}
      />
      <NativeSelect
        label="Type"
        aria-label={`${name} type`}
        options={KEY_ATTRIBUTE_TYPES}
        value={type}
        onChange={props.onType}
        isDisabled={isDisabled || isTypeDisabled || isLocked}
        title={isLocked ? 'This attribute is already a key on the table; its type cannot change.' : undefined}
      />
    </div>
  );
}
