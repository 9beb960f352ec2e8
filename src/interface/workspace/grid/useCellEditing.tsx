import { type RefObject, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { attributeValuesEqual, type Item, ownMember } from '../../../shared/values';
import { notifyWarning } from '../../state/Notifications';
import { TabsContext } from '../../state/tabs';
import { type CellPosition, findRow, type GridHandle, type GridPopup } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useCommand } from '../../utils/useCommand';
import { useTypedText } from '../editor/useTypedText';
import { openRow } from '../pending/openRow';
import { CellEditor } from './cells/CellEditor';
import { draftFor, type EditedCell, imageOf, isTouched, returnTo } from './cells/editedCell';
import { type CellRows, followCell, offerCellText, queueCell } from './cells/queueCell';
import { useNextCell } from './cells/useNextCell';
import type { ItemColumn } from './columns/ItemColumn';

const TOO_MUCH = 'Inline editing of sets, binary values, lists and maps is not supported. Use the item editor instead.';
const TOO_MUCH_ELSEWHERE =
  'Other items have sets, binary values, lists or maps here. Use the item editor to give this one a value.';

interface CellEditingOptions extends CellRows {
  columns: readonly ItemColumn[];
  grid: RefObject<GridHandle | null>;
  deleteSelected: () => void;
  onOpenChange: (isOpen: boolean) => void;
}

const isSameIn = (name: string, row: Item, other: Item) =>
  attributeValuesEqual(ownMember(row, name), ownMember(other, name));

/** The editor of one cell at a time. */
export function useCellEditing(options: CellEditingOptions) {
  const { tab, rows, identities, selection, columns, grid, deleteSelected, onOpenChange } = options;
  const [edited, setEdited] = useState<EditedCell>();

  // The editor stays with its item wherever that moves. Who is typing goes on also when the item leaves the rows.
  const { rowIndex: firstIndex = 0, identity: rowKey } = edited ?? {};
  const foundIndex = useMemo(
    () => findRow({ rowIndex: firstIndex, rowKey }, identities),
    [firstIndex, rowKey, identities],
  );
  const isGone = foundIndex === undefined;
  const [lastIdentities, setLastIdentities] = useState(identities);
  if (lastIdentities !== identities) {
    setLastIdentities(identities);
    const moved = edited && isGone ? followCell(edited, options) : undefined;
    if (moved && findRow({ rowIndex: 0, rowKey: moved.identity }, identities) !== undefined) setEdited(moved);
  }
  // A cell that was saved shows what has become of it since, as its row does.
  const savedRow = edited?.isSaved && foundIndex !== undefined ? rows.at(foundIndex) : undefined;
  const newRow = savedRow && rows.editedFor(savedRow);
  if (edited && newRow && !isSameIn(edited.column.name, edited.row, newRow)) {
    const draft = draftFor(edited.column, newRow, tab, rows.storedAt(foundIndex!));
    setEdited(draft && { ...edited, row: newRow, draft, untouched: draft });
  }
  const rowIndex = foundIndex ?? Math.max(0, Math.min(firstIndex, rows.length - 1));
  const leaveGoneRow = useEffectEvent(() => {
    if (!edited || isTouched(edited) || edited.isSaved) return;
    setEdited(undefined);
    notifyWarning('This cell was closed, since its item has left these rows. You had not typed anything yet.');
  });
  useEffect(() => {
    if (isGone) leaveGoneRow();
  }, [isGone]);
  useTypedText(edited !== undefined && isTouched(edited));
  // The tab can be closed by its keys, without a press anywhere.
  const leaveWithTab = useEffectEvent(() => leave(edited));
  useEffect(() => () => leaveWithTab(), []);

  // Rows that are read again leave a saved cell as it is.
  const hasEditor = edited !== undefined && !edited.isSaved;
  useEffect(() => onOpenChange(hasEditor), [hasEditor, onOpenChange]);

  /** Says why, when the value is too much for a cell. */
  function edit(position: CellPosition, isByArrow = false): void {
    const shown = rows.at(position.rowIndex);
    const column = columns[position.columnIndex];
    if (!shown || !column?.isEditable) return;
    const identity = identities.of(shown);
    if (edited?.identity === identity && edited.column.key === column.key) {
      // What is typed there goes on, with the focus.
      setEdited(returnTo(edited));
      return;
    }
    const start = openRow(tab, rows, shown);
    if (!start) return;
    const draft = draftFor(column, start.row, tab, rows.storedAt(position.rowIndex));
    if (!draft) {
      notifyWarning((ownMember(start.row, column.name) ?? null) === null ? TOO_MUCH_ELSEWHERE : TOO_MUCH);
      return;
    }
    leave(edited);
    setEdited({
      id: (edited?.id ?? 0) + 1,
      ...start,
      rowIndex: position.rowIndex,
      identity,
      column,
      draft,
      untouched: draft,
      isByArrow,
    });
  }

  /** Items that come meanwhile may bring columns before this one. */
  function positionOf({ column }: EditedCell): CellPosition {
    return { rowIndex, columnIndex: columns.findIndex(({ key }) => key === column.key) };
  }

  /** The keyboard stays where it is: an item that waits for another key can be edited in its former row as well. */
  function close(cell: EditedCell): void {
    setEdited(undefined);
    grid.current?.focusCell(positionOf(cell), cell.identity);
  }

  /** Whether the row shows already what was typed: somebody has taken a slip back. */
  function isAsShown(cell: EditedCell): boolean {
    const shown = foundIndex === undefined ? undefined : rows.at(foundIndex);
    if (!shown) return false;
    try {
      return isSameIn(cell.column.name, imageOf(cell), rows.editedFor(shown));
    } catch {
      return false;
    }
  }

  /** Closes the editor without saving. What was typed can still be kept. */
  function leave(cell: EditedCell | undefined): void {
    setEdited(undefined);
    if (cell && isTouched(cell) && !isAsShown(cell)) offerCellText(cell, options);
  }

  /** Gives the identity that the row has now; nothing when the editor stays open. */
  function save(cell: EditedCell): string | undefined {
    // A cell without a value must not get one because somebody looked at it.
    const saved = isTouched(cell) ? queueCell(cell, foundIndex, options) : cell;
    if (!saved) return undefined;
    close(saved);
    // With another key, the item has come into a new row at the top.
    const identity = identities.of(saved.row);
    if (identity !== saved.identity) grid.current?.acceptRow(identity);
    startFrom({ ...positionOf(saved), rowKey: saved.identity });
    return saved.identity;
  }

  const canEdit = (column: ItemColumn, shown: Item) => draftFor(column, rows.editedFor(shown), tab) !== undefined;
  const selectRow = (index: number) => selection.setSelectedRows([index]);
  const { goTo, startFrom, passOn } = useNextCell({ rows, identities, columns, grid, canEdit, edit, selectRow });
  /** Saves, and goes one column on. Gives whether the cell could be left. */
  function goOn(cell: EditedCell, direction: 1 | -1): boolean {
    const columnIndex = positionOf(cell).columnIndex + direction;
    const rowKey = save(cell);
    if (rowKey && !isGone) goTo({ rowIndex, rowKey, columnIndex });
    return rowKey !== undefined;
  }

  /** The same for the row below or above. */
  function goToRow(cell: EditedCell, direction: 1 | -1, isTyping: boolean): boolean {
    const { columnIndex } = positionOf(cell);
    const nextRow = rowIndex + direction;
    const rowKey = nextRow < 0 ? undefined : identities.at(nextRow);
    if (!save(cell)) return false;
    if (rowKey !== undefined && !isGone) {
      selectRow(nextRow);
      goTo({ rowIndex: nextRow, rowKey, columnIndex, isByArrow: true, staysClosed: !isTyping });
    }
    return true;
  }

  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tab.key);
  useCommand('UI/SAVE_CHANGES', () => {
    if (!isSelected) return;
    if (!edited) {
      grid.current?.tellLostText();
      return;
    }
    if (!isTouched(edited)) {
      setEdited(returnTo(edited));
      return;
    }
    const isTyping = document.activeElement?.matches('input, textarea') ?? false;
    if (!isTyping || isGone) {
      save(edited);
      return;
    }
    const saved = queueCell(edited, foundIndex, options);
    if (!saved) return;
    const next = { ...returnTo(saved), identity: identities.of(saved.row), isSaved: true };
    if (next.identity !== saved.identity) {
      // With another key, the item is now in a new row at the top. A stored one further down may have that key as well.
      next.rowIndex = 0;
      grid.current?.focusCell({ ...positionOf(saved), rowIndex: 0 }, next.identity);
    }
    setEdited(next);
  });

  function deleteRow(): void {
    if (edited) close(edited);
    deleteSelected();
  }

  const popup: GridPopup | undefined = edited
    ? {
        id: edited.id,
        returns: edited.returns,
        position: positionOf(edited),
        'aria-label': 'Edit Attribute',
        onDismiss: isByKey => (isByKey ? close(edited) : leave(edited)),
        content: (
          <CellEditor
            draft={edited.draft}
            isKey={edited.column.keyDefinition !== undefined}
            isGone={isGone}
            isPartial={!edited.opened.isWhole}
            onChange={draft => setEdited({ ...edited, draft, isSaved: false, isByArrow: false })}
            // The key opens a cell as well, and may be meant so.
            onEnter={() => (edited.isByArrow ? setEdited({ ...edited, isByArrow: false }) : save(edited))}
            onSave={() => save(edited)}
            onNext={direction => goOn(edited, direction)}
            onArrow={(direction, isTyping) => goToRow(edited, direction, isTyping)}
            isAmongCells={edited.isByArrow || edited.draft.text === ''}
            onDelete={isTouched(edited) || edited.isSaved ? undefined : deleteRow}
            onCancel={() => close(edited)}
          />
        ),
      }
    : undefined;
  return { popup, edit, passOn };
}
