/*
 * Makes the model that a new design starts from: one row with unfilled cells for the key
 * attributes and the entity type, and one index for the key of the table.
 */
import { newRow, unfilledCell } from './rows';
import type { DesignerModel } from './types';

export interface NewModel {
  modelName: string;
  partitionKey: string;
  /**
   * Without it the index has no sort member at all, and the row gets no cell for it.
   */
  sortKey?: string | undefined;
  entityTypeAttributeName: string;
  createdAt?: string | undefined;
}

/** The names must have been checked. */
export function createDesignerModel(wanted: NewModel): DesignerModel {
  const { modelName, partitionKey, sortKey, entityTypeAttributeName, createdAt = designerTime() } = wanted;
  // The names become keys of one object, so a name given twice would leave a single cell. That is
  // why they have to be checked before.
  const attributes = [partitionKey, entityTypeAttributeName, ...(sortKey ? [sortKey] : [])];
  return {
    modelName,
    createdAt,
    entityTypeAttributeName,
    data: [newRow(Object.fromEntries(attributes.map(name => [name, unfilledCell()])))],
    indexes: [{ name: 'primary', hash: partitionKey, isSelected: true, ...(sortKey && { sort: sortKey }) }],
    excludedColumns: [],
  };
}

/** The time as models hold it, such as "Sun, 06 Nov 1994 08:49:37 GMT". */
export function designerTime(date = new Date()): string {
  // Always in GMT, whatever the time zone of the machine.
  return date.toUTCString();
}
