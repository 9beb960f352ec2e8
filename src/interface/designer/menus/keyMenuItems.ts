/*
 * Builds the menus for partition keys, sort keys and indexes, and the entry for duplicating an
 * item that other cell menus share. Each entry carries its own edit and runs it through the store,
 * so building a menu changes nothing. Whether an entry is disabled is settled when the menu is
 * built.
 */
import CopyPlus from 'lucide-react/icons/copy-plus';
import Plus from 'lucide-react/icons/plus';
import Trash2 from 'lucide-react/icons/trash-2';
import type { MenuEntry } from '../../ui';
import {
  addItem,
  addPartition,
  cellOf,
  duplicateRow,
  type ModelStore,
  removeIndex,
  removePartition,
  removeRow,
} from '../model';
import { copyItemEntry } from './copyItem';
import { generateValueMenu } from './generateValueMenu';
import type { CellTarget } from './types';

export function partitionKeyCellMenuItems({ store, row, attribute }: CellTarget): MenuEntry[] {
  // The row may lack this attribute. Adding to a partition or deleting it needs the key cell, so
  // both entries are disabled without it; adding a new partition stays possible.
  const cell = cellOf(row, attribute);
  return [
    { id: 'add-partition', label: 'Add Partition', icon: Plus, onSelect: () => store.edit(addPartition) },
    {
      id: 'add-item',
      label: 'Add Item',
      icon: Plus,
      isDisabled: !cell,
      // The cell is tested again because the disabled flag tells TypeScript nothing about it.
      onSelect: () => cell && store.edit(model => addItem(model, cell)),
    },
    { type: 'separator' },
    {
      id: 'delete-partition',
      label: 'Delete Partition',
      icon: Trash2,
      danger: true,
      isDisabled: !cell,
      // The partition is named by its key cell, not by the row, so the edit concerns the partition
      // as a whole.
      onSelect: () => cell && store.edit(model => removePartition(model, cell)),
    },
  ];
}

export function sortKeyCellMenuItems(target: CellTarget): MenuEntry[] {
  const { store, row } = target;
  return [
    copyItemEntry(row),
    duplicateEntry(target),
    { type: 'separator' },
    {
      id: 'delete',
      label: 'Delete Item',
      icon: Trash2,
      danger: true,
      // Found by id, so other rows with the same key values are not meant.
      onSelect: () => store.edit(model => removeRow(model, row.__id)),
    },
    { type: 'separator' },
    generateValueMenu(target),
  ];
}

/**
 * Needs only the row of the target; the attribute that was hit plays no part.
 */
export function duplicateEntry({ store, row }: CellTarget): MenuEntry {
  return {
    id: 'duplicate',
    label: 'Duplicate Item',
    icon: CopyPlus,
    onSelect: () => store.edit(model => duplicateRow(model, row.__id)),
  };
}

export function indexMenuItems(store: ModelStore, name: string): MenuEntry[] {
  return [
    {
      id: 'delete-gsi',
      label: 'Delete GSI',
      icon: Trash2,
      danger: true,
      // The first one is the key of the table itself.
      isDisabled: store.model.indexes[0]?.name === name,
      onSelect: () => store.edit(model => removeIndex(model, name)),
    },
  ];
}
