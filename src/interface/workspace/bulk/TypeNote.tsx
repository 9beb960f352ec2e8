/*
 * Shows the advice of adviseType below a clause or condition, with a button that takes over the
 * advised type. Without advice there is no table row at all.
 */
import { useRef } from 'react';
import { Button } from '../../ui';
import { ResultNote } from '../filters/result/ResultNote';
import type { TypeAtPath } from '../paths/heldTypes';
import type { UpdateClause, UpdateCondition } from '../updates/updateClauses';
import type { UpdateValueType } from '../updates/valueTypes';
import { adviseType } from './adviseType';

interface TypeNoteProps<Row> {
  row: Row;
  typeAt: TypeAtPath;
  isDisabled: boolean;
  onChange: (row: Row) => void;
}

/** Under the row whose value would be the only one of its type. */
export function TypeNote<Row extends UpdateClause | UpdateCondition>(props: TypeNoteProps<Row>) {
  const { row, typeAt, isDisabled, onChange } = props;
  // The way to the fields: they belong to the table row before this one, which another component
  // draws.
  const place = useRef<HTMLTableRowElement>(null);
  const advice = adviseType(row, typeAt);
  if (!advice) return null;
  const { text, label, valueType } = advice;

  function takeType(valueType: UpdateValueType): void {
    // The note goes, and its button with the focus.
    const fields = place.current?.previousElementSibling?.querySelectorAll<HTMLElement>('input, textarea') ?? [];
    // The last field is the value, or the path if there is no value field. The focus moves before
    // onChange, while the button is still there.
    [...fields].at(-1)?.focus();
    onChange({ ...row, valueType });
  }

  return (
    <tr ref={place}>
      <td colSpan={5} className="p-0! *:border-b-0">
        <ResultNote>
          {text}
          {valueType && (
            <Button variant="link" size="xs" isDisabled={isDisabled} onClick={() => takeType(valueType)}>
              {label}
            </Button>
          )}
        </ResultNote>
      </td>
    </tr>
  );
}
