import Shapes from 'lucide-react/icons/shapes';
import type { MenuEntry } from '../../ui';
import { addItem, type Cells, cellOf, type EntityModel, entityModels, populatedCell, selectedIndexOf } from '../model';
import type { CellTarget } from './types';

/** Adds an item of a known entity type to the partition of the cell. */
export function insertModelInstanceMenu({ store, row }: CellTarget): MenuEntry {
  const { entityTypeAttributeName } = store.model;
  const { hash } = selectedIndexOf(store.model);
  const partition = cellOf(row, hash);
  const entities = entityModels(store.model, entityTypeAttributeName).filter(({ type }) => type !== '');
  return {
    id: 'insert-model',
    label: 'Insert Model Instance',
    icon: Shapes,
    isDisabled: entities.length === 0 || !partition,
    items: entities.map(entity => ({
      id: `model-${entity.type}`,
      label: entity.type,
      onSelect: () =>
        partition &&
        store.edit(model => addItem(model, partition, cellsOfEntity(entity, { hash, entityTypeAttributeName }))),
    })),
  };
}

function cellsOfEntity(
  { type, attributes }: EntityModel,
  { hash, entityTypeAttributeName }: { hash: string; entityTypeAttributeName: string },
): Cells {
  const others = Object.entries(attributes).filter(([name]) => name !== hash);
  return Object.fromEntries([
    ...others.map(([name, attribute]) => [name, populatedCell(undefined, attribute)] as const),
    [entityTypeAttributeName, { type: 'string', value: type }],
  ]);
}
