/*
 * Shows the value of a row, or its editor while the row is open, and turns what the user does into
 * actions for the form's store. It keeps no state itself.
 */
import { use } from 'react';
import { ValueEditor } from '../fields/ValueEditor';
import type { FormRow } from '../formRows';
import { ItemFormContext } from '../ItemFormContext';
import { FirstEntryButton, ValueButtons } from './entryButtons';
import { ValueView } from './ValueView';

interface ValueCellProps {
  /** Of the element with the value. */
  id: string;
  row: FormRow;
  isOpen: boolean;
  hasButtons: boolean;
}

export function ValueCell({ id, row, isOpen, hasButtons }: ValueCellProps) {
  const run = use(ItemFormContext);
  const { path, value } = row;
  if (isOpen) {
    // Mounted only while open, so its draft starts from the stored value each time. A direction in
    // next makes the store open the neighbouring simple value after saving.
    return (
      <ValueEditor
        currentValue={value}
        onUpdate={(data, next) => run({ type: 'updateDataOfPath', path, data, next })}
        onCancel={() => run({ type: 'setEditMode', editMode: undefined })}
      />
    );
  }
  // The element with the id exists only in this closed state; the row takes part of its label from
  // it.
  return (
    <>
      <div id={id} className="flex min-w-0 items-center gap-2 py-1">
        <ValueView value={value} onSwitch={() => run({ type: 'switchValue', path })} />
      </div>
      {/* Keeps the room of its buttons, so that a long text does not move when they appear. */}
      <div className="ml-1 flex w-18 shrink-0 items-center">
        {hasButtons && <ValueButtons path={path} value={value} />}
        {hasButtons && <FirstEntryButton path={path} value={value} />}
      </div>
    </>
  );
}
