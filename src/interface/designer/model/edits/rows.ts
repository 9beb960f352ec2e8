/*
 * Changes, adds, copies and removes the items of a model, one at a time or by partition. What
 * counts as the partition is the hash of the selected index, so the same edit can work on another
 * attribute once another index is selected. Most results are sorted by that hash again, while
 * updateRow and addPartition leave the order alone. An edit that changes nothing returns the model
 * it was given, which ModelStore.edit relies on to skip a step for undo.
 */
import { cellText, sortRowsBy, valueText } from '../cellText';
import { cellOf, newRow, unfilledCell, withoutHighlight } from '../rows';
import type { Cells, DesignerAttributeValue, DesignerModel, DesignerRow } from '../types';
import { changeRows, removeRows } from './changeRows';
import { selectedIndexOf } from './indexes';

/**
 * Puts the cell into the row. A partition key is renamed in all rows that share it, unless a template makes it.
 */
export function updateCell(
  model: DesignerModel,
  { rowId, attribute, cell }: { rowId: string; attribute: string; cell: DesignerAttributeValue },
): DesignerModel {
  const current = findCell(model, rowId, attribute);
  // Other rows follow only if this row's own key is plain and not empty. Otherwise all rows with
  // an empty key would be renamed together.
  const isPartition = attribute === selectedIndexOf(model).hash && !current?.template && cellText(current) !== '';
  const isShared = (other: DesignerAttributeValue | undefined) =>
    isPartition && !other?.template && cellText(other) === cellText(current);
  const changed = changeRows(model, row => {
    const own = cellOf(row, attribute);
    // The row itself is meant even when nothing is shared, for example for an attribute that is no
    // key.
    const isMeant = row.__id === rowId || isShared(own);
    // An equal cell leaves the row object untouched, so changeRows can tell that nothing happened.
    return isMeant && !isSameCell(own, cell) ? { ...row, [attribute]: cell } : row;
  });
  return changed === model ? model : sortedByPartition(changed);
}

function findCell(model: DesignerModel, rowId: string, attribute: string): DesignerAttributeValue | undefined {
  const row = model.data.find(({ __id }) => __id === rowId);
  return row && cellOf(row, attribute);
}

function isSameCell(a: DesignerAttributeValue | undefined, b: DesignerAttributeValue): boolean {
  // A missing template and an empty one count as the same.
  if (!a || a.type !== b.type || (a.template || '') !== (b.template || '')) return false;
  // Values that are separate objects are compared by their text. The check of typeof comes first
  // so that the number 1 and the text "1" stay different.
  return a.value === b.value || (typeof a.value === typeof b.value && valueText(a.value) === valueText(b.value));
}

/** Sets the given attributes; others stay. A template stays where its cell keeps the text that it gave. */
export function updateRow(model: DesignerModel, rowId: string, cells: Cells): DesignerModel {
  return changeRows(model, row => {
    if (row.__id !== rowId) return row;
    const changed = Object.entries(cells).flatMap(([name, cell]) => {
      const current = cellOf(row, name);
      // A templated cell is compared by text alone, so its type and template are not looked at. A
      // plain cell must agree in type, template and value.
      const isKept = current?.template ? cellText(current) === cellText(cell) : isSameCell(current, cell);
      return isKept ? [] : [[name, cell] as const];
    });
    return changed.length > 0 ? { ...row, ...Object.fromEntries(changed) } : row;
  });
}

/** Adds an item to the partition that the cell names. What lacks a key gets one to fill in. */
export function addItem(model: DesignerModel, partition: DesignerAttributeValue, cells: Cells = {}): DesignerModel {
  if (partition.value === undefined || partition.value === null || partition.value === '') return model;
  const { hash, sort } = selectedIndexOf(model);
  // Only type and value are taken over, so a template on the given cell does not come along.
  const { type, value } = partition;
  const given: Cells = { [hash]: { type, value }, ...cells, ...(sort && { [sort]: unfilledCell() }) };
  return sortedByPartition(withRow(model, newRow(withTableKey(model, given))));
}

function withTableKey({ indexes }: DesignerModel, cells: Cells): Cells {
  // The table's own key is needed even while another index is selected, when the partition and
  // sort key just given may be different attributes.
  const { hash, sort } = indexes[0]!;
  // A table may have no sort key, hence the check for undefined. A key that is present stays, even
  // if its value is empty.
  const missing = [hash, sort].filter(name => name !== undefined && !Object.hasOwn(cells, name)) as string[];
  return { ...cells, ...Object.fromEntries(missing.map(name => [name, unfilledCell()])) };
}

/** Adds an item with a partition of its own, at the end. */
export function addPartition(model: DesignerModel): DesignerModel {
  const { hash, sort } = selectedIndexOf(model);
  // There is no sorting here, which is what keeps the new row at the end.
  return withRow(model, newRow({ [hash]: unfilledCell(), ...(sort && { [sort]: unfilledCell() }) }));
}

export function removePartition(model: DesignerModel, partition: DesignerAttributeValue): DesignerModel {
  const { hash } = selectedIndexOf(model);
  return removeRows(model, row => {
    const cell = cellOf(row, hash);
    // Rows without the key stay. The number 1 and the text "1" are different partitions, though
    // their texts agree. Unlike the renaming in updateCell, this does not spare cells made by a
    // template.
    return cell !== undefined && typeof cell.value === typeof partition.value && cellText(cell) === cellText(partition);
  });
}

export function removeRow(model: DesignerModel, rowId: string): DesignerModel {
  return removeRows(model, ({ __id }) => __id === rowId);
}

export function duplicateRow(model: DesignerModel, rowId: string): DesignerModel {
  const row = model.data.find(({ __id }) => __id === rowId);
  if (!row) return model;
  // The copy needs an id of its own because edits find rows by id, and the marks made for the
  // screen must not become part of it.
  return sortedByPartition(withRow(model, { ...withoutHighlight(row), __id: crypto.randomUUID() }));
}

function withRow(model: DesignerModel, row: DesignerRow): DesignerModel {
  return { ...model, data: [...model.data, row] };
}

function sortedByPartition(model: DesignerModel): DesignerModel {
  // If sorting hands back the same array, the model also stays the same object.
  const data = sortRowsBy(model.data, selectedIndexOf(model).hash);
  return data === model.data ? model : { ...model, data };
}
