/*
 * Draws one condition as a table row of path, operator, type and value, with a note on the type
 * below it where there is advice. It holds no state: every field hands a full copy of the
 * condition with its own part replaced to onChange, and the new condition comes back through the
 * props.
 */
import X from 'lucide-react/icons/x';
import { firstClick, IconButton, Input, NativeSelect, typeOn } from '../../ui';
import type { TypeAtPath } from '../paths/heldTypes';
import { type UpdateCondition, VALUELESS_CONDITION_OPERATORS } from '../updates/updateClauses';
import { UPDATE_VALUE_TYPES } from '../updates/valueTypes';
import { TypeNote } from './TypeNote';
import { ValueCells } from './ValueCells';

const CONDITION_OPERATORS = [
  '=',
  '<>',
  '<',
  '<=',
  '>',
  '>=',
  'attribute_exists',
  'attribute_not_exists',
  'begins_with',
  'contains',
];

interface ConditionRowProps {
  condition: UpdateCondition;
  /** From 1. */
  number: number;
  typeAt: TypeAtPath;
  isDisabled: boolean;
  /**
   * Gets the whole condition with its id unchanged, as the section uses the id for the row's key.
   */
  onChange: (condition: UpdateCondition) => void;
  onRemove: () => void;
}

export function ConditionRow(props: ConditionRowProps) {
  const { condition, number, typeAt, isDisabled, onChange, onRemove } = props;
  // An operator such as attribute_exists compares with nothing, so ValueCells gets no types to
  // offer. The condition keeps its type and value all the same, and they are there again when the
  // user goes back to "=".
  const hasValue = !VALUELESS_CONDITION_OPERATORS.includes(condition.operator);
  // Two table rows side by side, hence the fragment. TypeNote looks for the fields in the element
  // just before its own, so nothing may come between them.
  return (
    <>
      <tr>
        <td>
          <Input
            aria-label={`Path of condition ${number}`}
            placeholder="attribute"
            value={condition.path}
            onChange={path => onChange({ ...condition, path })}
            isDisabled={isDisabled}
            inputProps={{ spellCheck: false, autoComplete: 'off', autoFocus: true }}
          />
        </td>
        <td>
          <NativeSelect
            aria-label={`Operator of condition ${number}`}
            options={CONDITION_OPERATORS}
            value={condition.operator}
            onChange={operator => onChange({ ...condition, operator })}
            onKeyDown={typeOn}
            isDisabled={isDisabled}
          />
        </td>
        <ValueCells
          rowName={`condition ${number}`}
          types={hasValue ? UPDATE_VALUE_TYPES : []}
          valueType={condition.valueType}
          value={condition.value}
          isDisabled={isDisabled}
          onChange={change => onChange({ ...condition, ...change })}
        />
        <td>
          <IconButton
            icon={X}
            size="xs"
            label={`Remove condition ${number}`}
            isDisabled={isDisabled}
            onClick={firstClick(onRemove)}
          />
        </td>
      </tr>
      <TypeNote row={condition} typeAt={typeAt} isDisabled={isDisabled} onChange={onChange} />
    </>
  );
}
