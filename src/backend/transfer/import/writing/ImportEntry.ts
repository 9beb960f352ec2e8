import type { Item } from '../../../../shared/values';
import type { RepeatedWrite } from '../../../tables/items/sendInDoubt';

/** A row that became an item. */
export interface ImportEntry extends RepeatedWrite {
  row: number;
  item: Item;
  /** The same text for items with the same key. */
  key: string;
  /** What the table holds under the key, once that was read. */
  stored?: Item | undefined;
}
