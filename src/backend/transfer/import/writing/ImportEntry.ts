import type { Item } from '../../../../shared/values';
import type { RepeatedWrite } from '../../../tables/items/sendInDoubt';

/** A row that became an item. */
export interface ImportEntry extends RepeatedWrite {
  row: number;
  item: Item;
  /** The same text for items with the same key. */
  key: string;
  /** What the table held under the key when that was last read. */
  stored?: Item | undefined;
  /** What the table is to hold in its place; nothing when the stored item stays. */
  replacement?: Item | undefined;
  /** The latest attempt did not learn what the table holds, and so wrote nothing. */
  isUnread?: boolean | undefined;
}
