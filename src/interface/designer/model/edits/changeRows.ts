import type { DesignerModel, DesignerRow } from '../types';

/** Changes row by row. A model in which no row becomes another one stays the same object. */
export function changeRows(model: DesignerModel, change: (row: DesignerRow) => DesignerRow): DesignerModel {
  const data = model.data.map(change);
  return data.every((row, index) => row === model.data[index]) ? model : { ...model, data };
}

export function removeRows(model: DesignerModel, isRemoved: (row: DesignerRow) => boolean): DesignerModel {
  const data = model.data.filter(row => !isRemoved(row));
  return data.length === model.data.length ? model : { ...model, data };
}
