import { type RefObject, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { messageOf } from '../../../shared/text/causes';
import { attributeValuesEqual, type Item, ownMember } from '../../../shared/values';
import { notifyInfo, notifyWarning } from '../../state/Notifications';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { type CellPosition, dismissToast, findRow, type GridHandle, type GridPopup } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useCommand } from '../../utils/useCommand';
import { useUnsavedWarning } from '../editor/useUnsavedWarning';
import { commonTypeOf } from '../paths/heldTypes';
import { type OpenedRow, openRow } from '../pending/openRow';
import type { ShownRows } from '../pending/rows/ShownRows';
import type { UpdatesManager } from '../types';
import { CellEditor } from './cells/CellEditor';
import { type CellDraft, draftOf, editableTypeOf, valueOfDraft } from './cells/cellEdit';
import { offerTypedText } from './cells/offerTypedText';
import { useNextCell } from './cells/useNextCell';
import type { ItemColumn } from './columns/ItemColumn';
import type { RowIdentities } from './rows/useRowIdentities';
import type { RowSelection } from './rows/useRowSelection';

const TOO_MUCH = 'Inline editing of sets, binary values, lists and maps is not supported. Use the item editor instead.';

/** Enough to know the text again. */
const MAX_EXCERPT = 40;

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
  deleteSelected: () => void;
  onOpenChange: (isOpen: boolean) => void;
}

/** With the row as it was when the editor opened: what has changed in it since is not the user's doing. */
interface EditedCell extends OpenedRow {
  id: number;
  /** Where the editor opened. */
  rowIndex: number;
  identity: string;
  column: ItemColumn;
  draft: CellDraft;
  /** The draft that the editor opened with, or that was saved last. */
  untouched: CellDraft;
  /** A save has found the editor open, and left it so. */
  isSaved?: boolean;
  /** An arrow has led here from another cell. */
  isByArrow: boolean;
  /** How often the editor had to get the focus back. */
  returns?: number;
}

/** The editor of one cell at a time. */
export function useCellEditing(options: CellEditingOptions) {
  const { tab, rows, identities, selection, whyReadOnly, columns, grid, updatesManager } = options;
  const { deleteSelected, onOpenChange } = options;
  const [edited, setEdited] = useState<EditedCell>();

  // The editor stays with its item wherever that moves. Who is typing goes on also when the item leaves the rows.
  const { rowIndex: firstIndex = 0, identity: rowKey } = edited ?? {};
  const foundIndex = useMemo(
    () => findRow({ rowIndex: firstIndex, rowKey }, identities),
    [firstIndex, rowKey, identities],
  );
  const isGone = foundIndex === undefined;
  const rowIndex = foundIndex ?? Math.max(0, Math.min(firstIndex, rows.length - 1));
  const leaveGoneRow = useEffectEvent(() => {
    if (!edited || isTouched(edited) || edited.isSaved) return;
    setEdited(undefined);
    notifyWarning('The rows moved while you were editing this cell; the edit was discarded.');
  });
  useEffect(() => {
    if (isGone) leaveGoneRow();
  }, [isGone]);
  useUnsavedWarning(edited !== undefined && isTouched(edited));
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
    const draft = draftFor(column, start.row);
    if (!draft) {
      notifyWarning(TOO_MUCH);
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

  /** What the editor of a cell opens with; nothing for a value that is too much, or would be as others have it. */
  function draftFor({ name, keyDefinition }: ItemColumn, row: Item): CellDraft | undefined {
    const value = ownMember(row, name);
    const type = editableTypeOf(value, keyDefinition);
    const commonType = type === 'Null' ? commonTypeOf(tab.data?.Items ?? [], [name]) : undefined;
    const isSimple = ['S', 'N', 'BOOL', undefined].includes(commonType);
    return type && isSimple ? { ...draftOf(type, value), commonType } : undefined;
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

  /** Closes the editor without saving. What was typed can still be kept. */
  function leave(cell: EditedCell | undefined): void {
    setEdited(undefined);
    if (!cell || !isTouched(cell)) return;
    const message = `What you typed into "${cell.column.name}" was not saved: ${excerptOf(cell.draft.text)}`;
    offerTypedText(message, { id: offerOf(cell), keep: () => keep(cell) });
  }

  /** The table may be out of view by now. */
  function keep(cell: EditedCell): boolean {
    const place = { tablePath: tab.tablePath, keySchema: tab.schema?.KeySchema };
    try {
      const { row: unedited, opened } = cell;
      const change = { item: imageOf(cell), unedited, opened, isLate: true, source: 'grid' as const };
      return updatesManager.editElsewhere(place, change) !== '';
    } catch (error) {
      notifyWarning(messageOf(error));
      return false;
    }
  }

  /** Gives the identity that the row has now; nothing when the editor stays open. */
  function save(cell: EditedCell): string | undefined {
    // A cell without a value must not get one because somebody looked at it.
    const saved = isTouched(cell) ? queue(cell) : cell;
    if (!saved) return undefined;
    close(saved);
    startFrom({ ...positionOf(saved), rowKey: saved.identity });
    return saved.identity;
  }

  /** Lets the change wait to be saved, and gives the cell with it; nothing when it was refused. */
  function queue(cell: EditedCell): EditedCell | undefined {
    const { row, column } = cell;
    try {
      if (whyReadOnly) throw new Error(whyReadOnly);
      const image = imageOf(cell);
      const isUnchanged = attributeValuesEqual(ownMember(row, column.name), ownMember(image, column.name));
      const enqueue = () => updatesManager.enqueue(tab.tablePath, 'PUT', image, true, row, 'grid') !== '';
      if (!isUnchanged && !(isGone ? keep(cell) : enqueue())) return undefined;
      if (!isUnchanged && isGone) notifyInfo('Your change waits to be saved. Its item is no longer among these rows.');
      dismissToast(offerOf(cell));
      const shown = rows.at(rowIndex);
      const isNew = shown && rows.changeOf(shown)?.state === 'new';
      const identity = isNew ? identities.of(image) : cell.identity;
      if (identity !== cell.identity) selection.renameRow(rowIndex, identity);
      return { ...cell, row: image, identity, untouched: cell.draft };
    } catch (error) {
      notifyWarning(messageOf(error));
      return undefined;
    }
  }

  const canEdit = (column: ItemColumn, shown: Item) => draftFor(column, rows.editedFor(shown)) !== undefined;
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
    const saved = queue(edited);
    if (!saved) return;
    // With another key, the item is now in another row, and leaves this one.
    const identity = identities.of(saved.row);
    if (identity !== saved.identity) grid.current?.focusCell(positionOf(saved), identity);
    setEdited({ ...returnTo(saved), identity, isSaved: true });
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

/** What was typed into a cell before is of no interest once it has got its text. */
function offerOf({ identity, column }: EditedCell): string {
  return `typed ${identity} ${column.key}`;
}

function excerptOf(text: string): string {
  return text.length > MAX_EXCERPT ? `"${text.slice(0, MAX_EXCERPT)}…"` : `"${text}"`;
}

/** Whoever saves in the middle of a text goes on there. A button may have taken the focus. */
function returnTo(cell: EditedCell): EditedCell {
  return { ...cell, returns: (cell.returns ?? 0) + 1 };
}

function isTouched({ draft, untouched }: EditedCell): boolean {
  return draft !== untouched;
}

/** The row with the entered value. Fails with a sentence for the user. */
function imageOf({ row, column, draft }: EditedCell): Item {
  const { [column.name]: _before, ...others } = row;
  const value = valueOfDraft(draft, column.keyDefinition && column.name);
  return value === undefined ? others : { ...row, [column.name]: value };
}
