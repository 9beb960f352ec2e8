import { GrowingTextArea, NativeSelect, typeOn } from '../../ui';
import { type UpdateValueType, VALUE_TYPE_LABELS } from '../updates/valueTypes';

interface ValueCellsProps {
  /** Names the row: "row 1", "condition 2". */
  rowName: string;
  /** None when there is no value to give. */
  types: readonly UpdateValueType[];
  valueType: UpdateValueType;
  value: string;
  isDisabled: boolean;
  onChange: (change: { valueType?: UpdateValueType; value?: string }) => void;
}

/** The type of a value and the value itself, in two cells. */
export function ValueCells({ rowName, types, valueType, value, isDisabled, onChange }: ValueCellsProps) {
  return (
    <>
      <td>
        {types.length > 0 && (
          <NativeSelect
            aria-label={`Type of ${rowName}`}
            options={types.map(type => ({ value: type, label: VALUE_TYPE_LABELS[type] }))}
            value={valueType}
            onChange={type => onChange({ valueType: type })}
            // A letter chooses a type. All else, such as "-5" or a pasted text, is for the value.
            onKeyDown={event => (event.ctrlKey || event.metaKey || !/^[a-z]$/i.test(event.key)) && typeOn(event)}
            isDisabled={isDisabled}
          />
        )}
      </td>
      <td>
        {types.length > 0 && valueType !== 'null' && (
          <GrowingTextArea
            aria-label={`Value of ${rowName}`}
            placeholder={placeholders[valueType] ?? 'value'}
            value={value}
            onChange={text => onChange({ value: text })}
            isDisabled={isDisabled}
          />
        )}
      </td>
    </>
  );
}

const placeholders: Partial<Record<UpdateValueType, string>> = {
  'string-set': 'a, b, c',
  'number-set': 'a, b, c',
  json: '{"nested": true}',
};
