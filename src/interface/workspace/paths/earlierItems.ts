import type { ItemList, TabRecord } from '../../state/tabs';
import { asksForAllItems, rowSourceOf } from '../rowSource';
import { commonTypeOf, TYPE_SAMPLE, type TypeAtPath } from './heldTypes';

/** Tables whose items are kept. */
const MAX_TABLES = 20;

const NO_ITEMS: ItemList = [];

/** By table path, the last ones that were remembered at the end. */
const samples = new Map<string, ItemList>();

/**
 * Keeps the first items of the largest result that each table has shown since all of it was read: what its attributes
 * hold is not seen in the rows of a narrow search. Items that came with some of their attributes only say nothing of
 * the others.
 */
export function rememberItems(tab: TabRecord): void {
  const { tablePath, data, schema, rowsRequest, isStreaming, hasMore } = tab;
  const items = data?.Items ?? NO_ITEMS;
  const known = samples.get(tablePath) ?? NO_ITEMS;
  const isWholeTable = asksForAllItems(tab) && !isStreaming && !hasMore;
  if (items.length === 0 || (!isWholeTable && Math.min(items.length, TYPE_SAMPLE) < known.length)) return;
  if (!rowSourceOf({ tablePath, schema, rowsRequest }).complete) return;
  samples.delete(tablePath);
  samples.set(tablePath, items.slice(0, TYPE_SAMPLE));
  const [oldest] = samples.keys();
  if (samples.size > MAX_TABLES && oldest !== undefined) samples.delete(oldest);
}

export function earlierItemsOf(tablePath: string): ItemList {
  return samples.get(tablePath) ?? NO_ITEMS;
}

/** What the attributes of a table hold, as far as its rows tell, or those before them. */
export function typesIn(tablePath: string, rows: ItemList = NO_ITEMS): TypeAtPath {
  return path => commonTypeOf(rows, path, earlierItemsOf(tablePath));
}
