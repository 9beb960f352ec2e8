/*
 * Builds a submenu that adds an item shaped like one of the entity types already in the model. The
 * new item goes into the partition of the row that was hit.
 */
import Shapes from 'lucide-react/icons/shapes';
import type { MenuEntry } from '../../ui';
import { addItem, cellOf, cellsOfEntity, entityModels, selectedIndexOf } from '../model';
import type { CellTarget } from './types';

/** Adds an item of a known entity type to the partition of the cell. */
export function insertModelInstanceMenu({ store, row }: CellTarget): MenuEntry {
  // Taken from the hash attribute of the selected index, not from the attribute that was hit. A
  // row without that cell belongs to no partition there, and the whole submenu is disabled.
  const partition = cellOf(row, selectedIndexOf(store.model).hash);
  const entities = entityModels(store.model).filter(({ type }) => type !== '');
  return {
    id: 'insert-model',
    label: 'Insert Model Instance',
    icon: Shapes,
    isDisabled: entities.length === 0 || !partition,
    items: entities.map(entity => ({
      id: `model-${entity.type}`,
      label: entity.type,
      onSelect: () => partition && store.edit(model => addItem(model, partition, cellsOfEntity(model, entity))),
    })),
  };
}
