import { type RefObject, useEffect, useState } from 'react';
import { attributeValuesEqual, ownMember } from '../../../shared/values';
import { notifyWarning } from '../../state/Notifications';
import type { TabRecord } from '../../state/tabs';
import type { CellPosition, GridHandle, GridPopup } from '../../ui';
import type { ShownRows } from '../pending/rows/ShownRows';
import type { UpdatesManager } from '../types';
import { CellEditor } from './cells/CellEditor';
import { type CellDraft, draftOf, editableTypeOf, valueOfDraft } from './cells/cellEdit';
import type { ItemColumn } from './columns/ItemColumn';
import type { RowIdentities } from './rows/useRowIdentities';
import type { RowSelection } from './rows/useRowSelection';

const TOO_MUCH = 'Inline editing of sets, binary values, lists and maps is not supported. Use the item editor instead.';

interface CellEditingOptions {
  tab: TabRecord;
  rows: ShownRows;
  identities: RowIdentities;
  selection: RowSelection;
  /** Absent when the rows can be changed. */
  whyReadOnly: string | undefined;
  columns: readonly ItemColumn[];
  grid: RefObject<GridHandle | null>;
  updatesManager: UpdatesManager;
  onOpenChange: (isOpen: boolean) => void;
}

interface EditedCell {
  position: CellPosition;
  /** Of the row on which the editor opened. */
  identity: string;
  column: ItemColumn;
  draft: CellDraft;
}

/** The editor of one cell at a time. */
export function useCellEditing(options: CellEditingOptions) {
  const { tab, rows, identities, selection, whyReadOnly, columns, grid, updatesManager, onOpenChange } = options;
  const [edited, setEdited] = useState<EditedCell>();

  const hasMoved = edited !== undefined && identities.at(edited.position.rowIndex) !== edited.identity;
  useEffect(() => {
    if (!hasMoved) return;
    setEdited(undefined);
    notifyWarning('The rows moved while you were editing this cell; the edit was discarded.');
  }, [hasMoved]);

  const hasEditor = edited !== undefined;
  useEffect(() => onOpenChange(hasEditor), [hasEditor, onOpenChange]);

  /** Says why, when the value is too much for a cell. */
  function edit(position: CellPosition): void {
    const row = rows.at(position.rowIndex);
    const column = columns[position.columnIndex];
    if (!row || !column?.isEditable) return;
    const value = ownMember(row, column.name);
    const type = editableTypeOf(value, column.keyDefinition);
    if (type) setEdited({ position, identity: identities.of(row), column, draft: draftOf(type, value) });
    else notifyWarning(TOO_MUCH);
  }

  /** Items that come meanwhile may bring columns before this one. */
  function positionOf({ position, column }: EditedCell): CellPosition {
    return { ...position, columnIndex: columns.findIndex(({ key }) => key === column.key) };
  }

  /** Keyboard and selection stay with the item, which may have another key now. */
  function close(cell: EditedCell, identity = cell.identity): void {
    setEdited(undefined);
    if (identity !== cell.identity) selection.followKey(cell.identity, identity);
    grid.current?.focusCell(positionOf(cell), identity);
  }

  function save(cell: EditedCell): void {
    const { position, column, draft } = cell;
    const row = rows.at(position.rowIndex);
    if (!row) return;
    try {
      if (whyReadOnly) throw new Error(whyReadOnly);
      const value = valueOfDraft(draft, column.keyDefinition && column.name);
      const image = { ...row, [column.name]: value };
      const isUnchanged = attributeValuesEqual(ownMember(row, column.name), value);
      const id = isUnchanged ? '' : updatesManager.enqueue(tab.tablePath, 'PUT', image, true, row, 'grid');
      // A refused change stays in the editor.
      if (id || isUnchanged) close(cell, identities.of(image));
    } catch (error) {
      notifyWarning(error instanceof Error ? error.message : String(error));
    }
  }

  const popup: GridPopup | undefined = edited && {
    position: positionOf(edited),
    'aria-label': 'Edit Attribute',
    onDismiss: isByKey => (isByKey ? close(edited) : setEdited(undefined)),
    content: (
      <CellEditor
        draft={edited.draft}
        isKey={edited.column.keyDefinition !== undefined}
        onChange={draft => setEdited({ ...edited, draft })}
        onSave={() => save(edited)}
        onCancel={() => close(edited)}
      />
    ),
  };
  return { popup, edit };
}
