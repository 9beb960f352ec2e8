/*
 * Builds the menu of a cell that is not part of the key. It joins entries shared with the key
 * menus to its own edits of the attribute. The edits differ in reach: emptying concerns one cell,
 * while removing and hiding are not tied to the row that was hit.
 */
import Eraser from 'lucide-react/icons/eraser';
import EyeOff from 'lucide-react/icons/eye-off';
import Trash2 from 'lucide-react/icons/trash-2';
import type { MenuEntry } from '../../ui';
import { entityTypeOf, excludeColumn, removeAttribute, updateCell } from '../model';
import { copyItemEntry } from './copyItem';
import { generateValueMenu } from './generateValueMenu';
import { insertModelInstanceMenu } from './insertModelInstanceMenu';
import { duplicateEntry } from './keyMenuItems';
import type { CellTarget } from './types';

export function designerCellMenuItems(target: CellTarget): MenuEntry[] {
  const { store, row, attribute } = target;
  // Read when the menu is built, so the removal applies to the entity type the row had at that
  // moment.
  const entityType = entityTypeOf(row, store.model.entityTypeAttributeName);
  return [
    duplicateEntry(target),
    copyItemEntry(row),
    { type: 'separator' },
    {
      id: 'empty',
      label: 'Empty Attribute',
      icon: Eraser,
      // The new cell is a string without a value, whatever type the attribute had before.
      onSelect: () =>
        store.edit(model => updateCell(model, { rowId: row.__id, attribute, cell: { type: 'string', template: '' } })),
    },
    {
      id: 'remove-from-model',
      label: 'Remove Attribute from Model',
      icon: Trash2,
      danger: true,
      // Passes the entity type instead of the row id, so the edit is about the attribute of that
      // type and not about this one item.
      onSelect: () => store.edit(model => removeAttribute(model, attribute, entityType)),
    },
    {
      id: 'hide',
      label: 'Hide Attribute',
      icon: EyeOff,
      // Takes just the name of the attribute: hiding works by column.
      onSelect: () => store.edit(model => excludeColumn(model, attribute)),
    },
    { type: 'separator' },
    generateValueMenu(target),
    insertModelInstanceMenu(target),
  ];
}
