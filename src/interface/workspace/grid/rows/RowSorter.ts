import type { Item } from '../../../../shared/values';
import { type ItemList, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';

export type ItemComparison = (a: Item, b: Item) => number;
/** What tells rows that were written from rows that were read again. */
export type SortedTab = Pick<TabRecord, 'rowsRequest' | 'schema' | 'data'>;

/** What waits to be saved for the rows. */
export interface WaitingChanges {
  applyTo(item: Item): Item;
}

/** Stands before every item. */
const FIRST = null;

/**
 * Sorts the rows of one table again and again. Where rows were only added, it goes on from the last order. Until they
 * are read again, rows that are written keep their places, so that nobody loses sight of what was just saved. A change
 * that waits counts from the next new order on.
 */
export class RowSorter {
  #rows: ItemList = [];
  #sorted: readonly Item[] = [];
  #comparison: ItemComparison | undefined;
  #rowsRequest: TabRecord['rowsRequest'];
  /** For written and changed items, those as which they are sorted. */
  readonly #places = new Map<Item, Item | typeof FIRST>();

  sort(
    rows: ItemList,
    comparison: ItemComparison | undefined,
    tab?: SortedTab,
    changesNow?: () => WaitingChanges,
  ): ItemList {
    if (!comparison) return rows;
    if (rows !== this.#rows || comparison !== this.#comparison) {
      this.#sorted = (this.#arrange(rows, comparison, tab) ?? this.#arrangeAnew(rows, changesNow?.())).sort((a, b) =>
        this.#compare(comparison, a, b),
      );
      this.#rows = rows;
      this.#comparison = comparison;
    }
    this.#rowsRequest = tab?.rowsRequest;
    return this.#sorted;
  }

  /** All rows, as far as possible in their order. Nothing when they need a new one. */
  #arrange(rows: ItemList, comparison: ItemComparison, tab: SortedTab | undefined): Item[] | undefined {
    if (comparison !== this.#comparison) return undefined;
    if (startsWith(rows, this.#rows)) return [...this.#sorted, ...rows.slice(this.#rows.length)];
    return tab?.rowsRequest && tab.rowsRequest === this.#rowsRequest ? this.#withWritten(rows, tab) : undefined;
  }

  #arrangeAnew(rows: ItemList, changes: WaitingChanges | undefined): Item[] {
    this.#places.clear();
    const items = [...rows];
    for (const item of changes ? items : []) {
      const changed = changes!.applyTo(item);
      if (changed !== item) this.#places.set(item, changed);
    }
    return items;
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
