/*
 * Chooses the context menu for the place in the designer grid that was hit. An index leads
 * straight to its own menu; a cell is first resolved to its row in the current model, and its role
 * then picks the builder.
 */
import type { MenuEntry } from '../../ui';
import type { ContextMenuTarget } from '../grid/types';
import type { ModelStore } from '../model';
import { designerCellMenuItems } from './designerCellMenuItems';
import { indexMenuItems, partitionKeyCellMenuItems, sortKeyCellMenuItems } from './keyMenuItems';
import type { CellTarget } from './types';

/** What can be done with what the secondary click has hit. */
export function contextMenuItems(store: ModelStore, target: ContextMenuTarget): MenuEntry[] {
  if (target.kind === 'gsi') return indexMenuItems(store, target.indexName);
  const row = store.model.data.find(({ __id }) => __id === target.rowId);
  // The target holds only the id of a row, which may no longer be in the model. One disabled entry
  // then keeps the menu from being empty.
  if (!row) return [{ id: 'none', label: 'No actions', isDisabled: true }];
  const hit: CellTarget = { store, row, attribute: target.attribute };
  // There is no default case, so a role added to the type is reported by TypeScript until it gets
  // a menu.
  switch (target.role) {
    case 'partition':
      return partitionKeyCellMenuItems(hit);
    case 'sort':
      return sortKeyCellMenuItems(hit);
    case 'attribute':
      return designerCellMenuItems(hit);
  }
}
