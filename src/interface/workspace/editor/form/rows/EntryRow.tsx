import { type KeyboardEvent, memo, type Ref, use, useId } from 'react';
import type { FormRow } from '../formRows';
import { ItemFormContext } from '../ItemFormContext';
import type { EditMode } from '../itemFormStore';
import { InsertAfterButton } from './entryButtons';
import { KeyCell } from './KeyCell';
import { keyColumn } from './keyColumn';
import { useActiveRow } from './useActiveRow';
import { ValueCell } from './ValueCell';

interface EntryRowProps {
  row: FormRow;
  /** Among all rows. */
  index: number;
  /** Pixels from the first row. */
  top: number;
  isTabStop: boolean;
  /** What of the entry is being edited. */
  openPart: EditMode['target'] | undefined;
  ref: Ref<HTMLDivElement>;
}

/** One entry of the item, with its buttons. */
export const EntryRow = memo(function EntryRow({ row, index, top, isTabStop, openPart, ref }: EntryRowProps) {
  const run = use(ItemFormContext);
  const { isActive, rowEvents } = useActiveRow();
  const level = row.path.length;
  const [keyId, valueId] = [useId(), useId()];

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.target !== event.currentTarget) return;
    event.preventDefault();
    run({ type: 'setEditMode', editMode: { target: 'value', path: row.path } });
  }

  return (
    <div
      ref={ref}
      data-index={index}
      role="treeitem"
      aria-level={level}
      aria-labelledby={`${keyId} ${valueId}`}
      tabIndex={isTabStop ? 0 : -1}
      style={{ top }}
      className="absolute inset-x-0 flex items-start pr-2 hover:bg-hover focus:bg-selected focus:outline-none focus-visible:inset-ring focus-visible:inset-ring-focus"
      {...rowEvents}
      onKeyDown={onKeyDown}
    >
      <div className="flex h-7 w-9 shrink-0 items-center justify-center">
        {isActive && <InsertAfterButton row={row} />}
      </div>
      <div {...keyColumn(level)}>
        <KeyCell id={keyId} row={row} isOpen={openPart === 'key'} hasButtons={isActive} />
      </div>
      <div data-value="" className="flex min-h-7 min-w-0 flex-1 items-center">
        <ValueCell id={valueId} row={row} isOpen={openPart === 'value'} hasButtons={isActive} />
      </div>
    </div>
  );
}, hasSameContent);

/**
 * The rows are listed anew after every change of the item; nearly all of them say the same as before.
 * Their siblings are of interest only when the key is opened, which draws the row.
 */
function hasSameContent({ row: before, ...drawn }: EntryRowProps, { row: after, ...next }: EntryRowProps): boolean {
  return (
    before.id === after.id &&
    before.value === after.value &&
    before.parentKind === after.parentKind &&
    before.position === after.position &&
    drawn.index === next.index &&
    drawn.top === next.top &&
    drawn.isTabStop === next.isTabStop &&
    drawn.openPart === next.openPart
  );
}
