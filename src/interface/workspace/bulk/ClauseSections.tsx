/*
 * Shows the two editable lists of a bulk edit: the clauses that change an item and the conditions
 * that an item must meet. Neither section keeps state of its own. Rows come from EditableRows,
 * each row reports a whole changed row through change, and the modal builds its request from the
 * result.
 */
import Plus from 'lucide-react/icons/plus';
import { Button, SectionLabel, Toggle } from '../../ui';
import type { TypeAtPath } from '../paths/heldTypes';
import { newUpdateClause, newUpdateCondition, type UpdateClause, type UpdateCondition } from '../updates/updateClauses';
import { ClauseTable } from './ClauseTable';
import { ConditionRow } from './ConditionRow';
import { UpdateClauseRow } from './UpdateClauseRow';
import type { EditableRows } from './useEditableRows';

interface UpdateClausesProps {
  clauses: EditableRows<UpdateClause>;
  /**
   * Handed through to the rows, whose type notes ask it.
   */
  typeAt: TypeAtPath;
  isDisabled: boolean;
}

/** What happens to each item. */
export function UpdateClauses({ clauses, typeAt, isDisabled }: UpdateClausesProps) {
  // The last clause cannot be removed: canRemove is false while there is only one row.
  const { rows, add, change, remove } = clauses;
  // Rows are keyed by id and numbered by place. When row 1 of 3 goes, the others become 1 and 2
  // but keep their fields and the focus.
  return (
    <section className="flex flex-col items-start gap-1.5">
      <SectionLabel as="h3">Update clauses</SectionLabel>
      <ClauseTable columns={['Action', 'Path', 'Type', 'Value']}>
        {rows.map((clause, index) => (
          <UpdateClauseRow
            key={clause.id}
            clause={clause}
            number={index + 1}
            typeAt={typeAt}
            isDisabled={isDisabled}
            canRemove={rows.length > 1}
            onChange={change}
            onRemove={() => remove(clause)}
          />
        ))}
      </ClauseTable>
      <Button size="xs" icon={Plus} isDisabled={isDisabled} onClick={() => add(newUpdateClause())}>
        Add clause
      </Button>
    </section>
  );
}

interface UpdateConditionsProps {
  conditions: EditableRows<UpdateCondition>;
  typeAt: TypeAtPath;
  /**
   * Applies with or without condition rows, and is not one of them: the modal sends it as a
   * separate field.
   */
  skipMissing: boolean;
  setSkipMissing: (skipMissing: boolean) => void;
  isDisabled: boolean;
}

/** Which items are left as they are. */
export function UpdateConditions(props: UpdateConditionsProps) {
  const { conditions, typeAt, skipMissing, setSkipMissing, isDisabled } = props;
  // Unlike clauses, conditions may all be removed.
  const { rows, add, change, remove } = conditions;
  // Without rows the table is left out, so no empty header stands above the button.
  return (
    <section className="flex flex-col items-start gap-1.5">
      <SectionLabel as="h3">Condition (optional, all must hold)</SectionLabel>
      {rows.length > 0 && (
        <ClauseTable columns={['Path', 'Operator', 'Type', 'Value']}>
          {rows.map((condition, index) => (
            <ConditionRow
              key={condition.id}
              condition={condition}
              number={index + 1}
              typeAt={typeAt}
              isDisabled={isDisabled}
              onChange={change}
              onRemove={() => remove(condition)}
            />
          ))}
        </ClauseTable>
      )}
      <Button size="xs" icon={Plus} isDisabled={isDisabled} onClick={() => add(newUpdateCondition())}>
        Add condition
      </Button>
      <Toggle
        label="Skip items that no longer exist (never create items)"
        isSelected={skipMissing}
        onChange={setSkipMissing}
        isDisabled={isDisabled}
      />
    </section>
  );
}
