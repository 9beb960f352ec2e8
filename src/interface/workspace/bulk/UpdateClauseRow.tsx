/*
 * Draws one update clause as a table row of action, path, type and value, with a note on the type
 * below it where there is advice. Like a condition row it holds no state and reports each change
 * as a full copy of the clause. Only a change of action touches a second field, as withAction
 * keeps the type fitting.
 */
import X from 'lucide-react/icons/x';
import { firstClick, IconButton, Input, NativeSelect } from '../../ui';
import type { TypeAtPath } from '../paths/heldTypes';
import { ACTION_VALUE_TYPES, type UpdateActionName, type UpdateClause } from '../updates/updateClauses';
import { TypeNote } from './TypeNote';
import { ValueCells } from './ValueCells';

const BULK_ACTIONS: readonly UpdateActionName[] = ['SET', 'ADD', 'REMOVE', 'DELETE'];

interface UpdateClauseRowProps {
  clause: UpdateClause;
  /** From 1. */
  number: number;
  typeAt: TypeAtPath;
  isDisabled: boolean;
  /**
   * False for the only clause left, so that the list does not become empty.
   */
  canRemove: boolean;
  onChange: (clause: UpdateClause) => void;
  onRemove: () => void;
}

export function UpdateClauseRow(props: UpdateClauseRowProps) {
  const { clause, number, typeAt, isDisabled, canRemove, onChange, onRemove } = props;
  // Row 1 only carries a data-autofocus mark, while later rows take the focus as they appear, so a
  // press on "Add clause" leads straight to the new path.
  return (
    <>
      <tr>
        <td>
          <NativeSelect
            aria-label={`Action of row ${number}`}
            options={BULK_ACTIONS}
            value={clause.action}
            onChange={action => onChange(withAction(clause, action))}
            isDisabled={isDisabled}
          />
        </td>
        <td>
          <Input
            aria-label={`Path of row ${number}`}
            placeholder="attribute or nested.path[0]"
            value={clause.path}
            onChange={path => onChange({ ...clause, path })}
            isDisabled={isDisabled}
            inputProps={{
              spellCheck: false,
              autoComplete: 'off',
              ...(number === 1 ? { 'data-autofocus': '' } : { autoFocus: true }),
            }}
          />
        </td>
        <ValueCells
          rowName={`row ${number}`}
          types={ACTION_VALUE_TYPES[clause.action]}
          valueType={clause.valueType}
          value={clause.value}
          isDisabled={isDisabled}
          onChange={change => onChange({ ...clause, ...change })}
        />
        <td>
          <IconButton
            icon={X}
            size="xs"
            label={`Remove row ${number}`}
            isDisabled={isDisabled || !canRemove}
            onClick={firstClick(onRemove)}
          />
        </td>
      </tr>
      <TypeNote row={clause} typeAt={typeAt} isDisabled={isDisabled} onChange={onChange} />
    </>
  );
}

/** Another action may not take a value of the same type. */
function withAction(clause: UpdateClause, action: UpdateActionName): UpdateClause {
  const types = ACTION_VALUE_TYPES[action];
  // A type that the new action also takes is kept. Otherwise the first type in the action's list
  // replaces it, or 'string' if that list is empty.
  const valueType = types.includes(clause.valueType) ? clause.valueType : (types[0] ?? 'string');
  // The typed value stays as it is, even when its type has changed.
  return { ...clause, action, valueType };
}
