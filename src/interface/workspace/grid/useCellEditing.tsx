import { type RefObject, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { messageOf } from '../../../shared/text/causes';
import { attributeValuesEqual, type Item, ownMember } from '../../../shared/values';
import { notifyInfo, notifyWarning } from '../../state/Notifications';
import { type ItemList, type TabRecord, TabsContext } from '../../state/tabs';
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
  /** The draft that the editor opened with. */
  untouched: CellDraft;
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
    if (!edited || isTouched(edited)) return;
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

  const hasEditor = edited !== undefined;
  useEffect(() => onOpenChange(hasEditor), [hasEditor, onOpenChange]);

  /** Says why, when the value is too much for a cell. */
  function edit(position: CellPosition): void {
    const shown = rows.at(position.rowIndex);
    const column = columns[position.columnIndex];
    if (!shown || !column?.isEditable) return;
    const identity = identities.of(shown);
    if (edited?.identity === identity && edited.column.key === column.key) {
      // What is typed there goes on, with the focus.
      setEdited({ ...edited, id: edited.id + 1 });
      return;
    }
    const start = openRow(tab, rows, shown);
    if (!start) return;
    const { row } = start;
    const value = ownMember(row, column.name);
    const type = editableTypeOf(value, column.keyDefinition);
    if (!type) {
      notifyWarning(TOO_MUCH);
      return;
    }
    const commonType = type === 'Null' ? commonTypeOf(tab.data?.Items ?? [], [column.name]) : undefined;
    const draft = { ...draftOf(type, value), commonType };
    leave(edited);
    setEdited({
      id: (edited?.id ?? 0) + 1,
      ...start,
      rowIndex: position.rowIndex,
      identity,
      column,
      draft,
      untouched: draft,
    });
  }

  /** Items that come meanwhile may bring columns before this one. */
  function positionOf({ column }: EditedCell): CellPosition {
    return { rowIndex, columnIndex: columns.findIndex(({ key }) => key === column.key) };
  }

  /** The keyboard stays where it is: an item that waits for another key can be edited in its former row as well. */
  function close(cell: EditedCell, identity = cell.identity): void {
    setEdited(undefined);
    grid.current?.focusCell(positionOf(cell), identity);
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
    const { row, column } = cell;
    // A cell without a value must not get one because somebody looked at it.
    if (!isTouched(cell)) {
      close(cell);
      return cell.identity;
    }
    try {
      if (whyReadOnly) throw new Error(whyReadOnly);
      const image = imageOf(cell);
      const isUnchanged = attributeValuesEqual(ownMember(row, column.name), ownMember(image, column.name));
      const queue = () => updatesManager.enqueue(tab.tablePath, 'PUT', image, true, row, 'grid') !== '';
      // A refused change stays in the editor.
      if (!isUnchanged && !(isGone ? keep(cell) : queue())) return undefined;
      if (!isUnchanged && isGone) notifyInfo('Your change waits to be saved. Its item is no longer among these rows.');
      dismissToast(offerOf(cell));
      const shown = rows.at(rowIndex);
      const isNew = shown && rows.changeOf(shown)?.state === 'new';
      const identity = isNew ? identities.of(image) : cell.identity;
      if (identity !== cell.identity) selection.followRow(rowIndex, identity);
      close(cell, identity);
      return identity;
    } catch (error) {
      notifyWarning(messageOf(error));
      return undefined;
    }
  }

  // What was saved has to be in the row before its next cell opens.
  const [next, setNext] = useState<CellPosition & { rowKey: string }>();
  const openNext = useEffectEvent(({ columnIndex, ...row }: NonNullable<typeof next>) => {
    setNext(undefined);
    // A new key has put another row above it.
    const nextRow = findRow(row, identities);
    if (nextRow === undefined) return;
    const position = { rowIndex: nextRow, columnIndex };
    grid.current?.showCell(position);
    edit(position);
  });
  useEffect(() => {
    if (next) openNext(next);
  }, [next]);
  /** Gives whether the cell could be left. */
  function goOn(cell: EditedCell, direction: 1 | -1): boolean {
    const { columnIndex } = positionOf(cell);
    const isNext = (column: ItemColumn) => isSimple(column, cell.row, tab.data?.Items ?? []);
    const nextIndex =
      direction > 0
        ? columns.findIndex((column, index) => index > columnIndex && isNext(column))
        : columns.findLastIndex((column, index) => index < columnIndex && isNext(column));
    const rowKey = save(cell);
    if (rowKey && nextIndex >= 0 && !isGone) setNext({ rowIndex, rowKey, columnIndex: nextIndex });
    return rowKey !== undefined;
  }

  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tab.key);
  useCommand('UI/SAVE_CHANGES', () => {
    if (!edited || !isSelected) return;
    if (isTouched(edited)) save(edited);
    // Whoever saves in the middle of a row goes on in the cell that is open. A button may have taken the focus.
    else setEdited({ ...edited, id: edited.id + 1 });
  });

  function deleteRow(): void {
    if (edited) close(edited);
    deleteSelected();
  }

  const popup: GridPopup | undefined = edited
    ? {
        id: edited.id,
        position: positionOf(edited),
        'aria-label': 'Edit Attribute',
        onDismiss: isByKey => (isByKey ? close(edited) : leave(edited)),
        content: (
          <CellEditor
            draft={edited.draft}
            isKey={edited.column.keyDefinition !== undefined}
            isGone={isGone}
            onChange={draft => setEdited({ ...edited, draft })}
            onSave={() => save(edited)}
            onNext={direction => goOn(edited, direction)}
            onDelete={isTouched(edited) ? undefined : deleteRow}
            onCancel={() => close(edited)}
          />
        ),
      }
    : undefined;
  return { popup, edit };
}

/** Whether the cell can be edited in its place, and is, in an item without it, where others have such a value. */
function isSimple({ isEditable, name, keyDefinition }: ItemColumn, row: Item, rows: ItemList): boolean {
  const type = editableTypeOf(ownMember(row, name), keyDefinition);
  if (!isEditable || !type) return false;
  return type !== 'Null' || ['S', 'N', 'BOOL', undefined].includes(commonTypeOf(rows, [name]));
}

/** What was typed into a cell before is of no interest once it has got its text. */
function offerOf({ identity, column }: EditedCell): string {
  return `typed ${identity} ${column.key}`;
}

function excerptOf(text: string): string {
  return text.length > MAX_EXCERPT ? `"${text.slice(0, MAX_EXCERPT)}…"` : `"${text}"`;
}

function isTouched({ draft, untouched }: EditedCell): boolean {
  return draft !== untouched;
}

/** The row with the entered value. Fails with a sentence for the user. */
function imageOf({ row, column, draft }: EditedCell): Item {
  return { ...row, [column.name]: valueOfDraft(draft, column.keyDefinition && column.name) };
}
