import type { Item } from '../../../../shared/values';
import type { RepeatedWrite } from '../../../tables/items/sendInDoubt';

/** A row that became an item. */
export interface ImportEntry extends RepeatedWrite {
  row: number;
  item: Item;
  /** The same text for items with the same key. */
  key: string;
  /** What became of it when the table had an item with the same key. */
  conflict?: 'skipped' | 'merged' | undefined;
}
