import type { Item } from '../../../../shared/values';
import { type ItemList, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';

export type ItemComparison = (a: Item, b: Item) => number;
/** What tells rows that were written from rows that were read again. */
export type SortedTab = Pick<TabRecord, 'rowsRequest' | 'schema' | 'data'>;

/** Stands before every item. */
const FIRST = null;

/**
 * Sorts the rows of one table again and again. Where rows were only added, it goes on from the last order. Until they
 * are read again, rows that are written keep their places, so that nobody loses sight of what was just saved.
 */
export class RowSorter {
  #rows: ItemList = [];
  #sorted: readonly Item[] = [];
  #comparison: ItemComparison | undefined;
  #rowsRequest: TabRecord['rowsRequest'];
  /** For written items, those as which they are sorted. */
  readonly #places = new Map<Item, Item | typeof FIRST>();

  sort(rows: ItemList, comparison: ItemComparison | undefined, tab?: SortedTab): ItemList {
    if (!comparison) return rows;
    if (rows !== this.#rows || comparison !== this.#comparison) {
      this.#sorted = this.#arrange(rows, comparison, tab).sort((a, b) => this.#compare(comparison, a, b));
      this.#rows = rows;
      this.#comparison = comparison;
    }
    this.#rowsRequest = tab?.rowsRequest;
    return this.#sorted;
  }

  /** All rows, as far as possible in their order. */
  #arrange(rows: ItemList, comparison: ItemComparison, tab: SortedTab | undefined): Item[] {
    if (comparison === this.#comparison) {
      if (startsWith(rows, this.#rows)) return [...this.#sorted, ...rows.slice(this.#rows.length)];
      if (tab?.rowsRequest && tab.rowsRequest === this.#rowsRequest) return this.#withWritten(rows, tab);
    }
    this.#places.clear();
    return [...rows];
  }

  /** New items stay at the top, where they have waited. */
  #withWritten(rows: ItemList, { schema, data }: SortedTab): Item[] {
    const earlier = new Set(this.#rows);
    const current = new Set(rows);
    const others = new Set(Array.from(rows).filter(item => !earlier.has(item)));
    const written = ItemsByKey.of(keyAttributeNames(schema), others);
    const known = this.#sorted.flatMap<Item>(item => {
      if (current.has(item)) return item;
      const successor = written.get(item);
      if (successor && others.delete(successor)) this.#places.set(successor, this.#placeOf(item));
      this.#places.delete(item);
      return successor ?? [];
    });
    const added = (data?.addedItems ?? []).filter(item => others.delete(item));
    for (const item of added) this.#places.set(item, FIRST);
    return [...added, ...known, ...others];
  }

  #compare(comparison: ItemComparison, a: Item, b: Item): number {
    if (this.#places.size === 0) return comparison(a, b);
    const [placeA, placeB] = [this.#placeOf(a), this.#placeOf(b)];
    if (placeA && placeB) return comparison(placeA, placeB);
    return Number(placeB === FIRST) - Number(placeA === FIRST);
  }

  #placeOf(item: Item): Item | typeof FIRST {
    const place = this.#places.get(item);
    return place === undefined ? item : place;
  }
}

function startsWith(rows: ItemList, start: ItemList): boolean {
  let index = 0;
  while (index < start.length && rows.at(index) === start.at(index)) index++;
  return index === start.length;
}
