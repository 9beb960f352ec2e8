/*
 * Keeps the list of a model's indexes and which of them is selected. The first entry is the key of
 * the table itself and serves as the fallback selection, so the list must never be empty and its
 * first place must not change. The edits of rows ask selectedIndexOf which attribute is the
 * partition key.
 */
import type { DesignerIndex, DesignerModel } from '../types';

/** The index whose keys the grid shows. */
export function selectedIndexOf({ indexes }: Pick<DesignerModel, 'indexes'>): DesignerIndex {
  return indexes.find(({ isSelected }) => isSelected) ?? indexes[0]!;
}

export function selectIndex(model: DesignerModel, name: string): DesignerModel {
  // Choosing the index that is already selected returns the same model and so makes no step for
  // undo.
  if (model.indexes.every(index => index.isSelected === (index.name === name))) return model;
  return { ...model, indexes: model.indexes.map(index => ({ ...index, isSelected: index.name === name })) };
}

export function addIndex(model: DesignerModel, index: DesignerIndex): DesignerModel {
  // The new index comes in unselected, whatever it says itself, so that no second one is selected.
  return { ...model, indexes: [...model.indexes, { ...index, isSelected: false }] };
}

/** The key of the table itself, which is the first index, always stays. */
export function removeIndex(model: DesignerModel, name: string): DesignerModel {
  const indexes = model.indexes.filter((index, position) => position === 0 || index.name !== name);
  if (indexes.length === model.indexes.length) return model;
  // The selected index is still there, so the selection stays.
  if (indexes.some(({ isSelected }) => isSelected)) return { ...model, indexes };
  // The selected index was the one removed, so the selection goes back to the table's key.
  return { ...model, indexes: indexes.map((index, position) => ({ ...index, isSelected: position === 0 })) };
}
