import type { AttributeDefinition } from '../../../../shared/protocol/tables';
import type { Item, ItemPath } from '../../../../shared/values';
import type { GridColumn } from '../../../ui';

export interface ItemColumn extends GridColumn<Item> {
  /** Where in an item the column's values lie. Attributes have a path of one step. */
  path: ItemPath;
  /** Otherwise the user made the column from a path. */
  isAttribute: boolean;
  /** Simple values can be edited in their cells. */
  isEditable: boolean;
  /** Of an attribute of the table's key. */
  keyDefinition?: AttributeDefinition | undefined;
}
