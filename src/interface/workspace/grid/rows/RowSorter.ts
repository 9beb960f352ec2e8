import type { Item } from '../../../../shared/values';
import { type ItemList, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';

export type ItemComparison = (a: Item, b: Item) => number;
/** What tells rows that were written from rows that were read again. */
export type SortedTab = Pick<TabRecord, 'rowsRequest' | 'schema' | 'data'>;

interface Changes {
  applyTo(item: Item): Item;
}

/** What waits to be saved for the rows. */
export interface WaitingChanges {
  /** Another value for every time that the rows are read. */
  read: unknown;
  now(): Changes;
}

/** Stands before every item. */
const FIRST = null;

/**
 * Sorts the rows of one table again and again. Where rows were only added, it goes on from the last order. Until they
 * are read again, rows that are written keep their places, so that nobody loses sight of what was just saved. So do rows
 * that are changed, until the user sorts them or reads them again.
 */
export class RowSorter {
  #rows: ItemList = [];
  #sorted: readonly Item[] = [];
  #comparison: ItemComparison | undefined;
  #rowsRequest: TabRecord['rowsRequest'];
  #read: unknown;
  /** Those that have waited when the order was made. */
  #changes: Changes | undefined;
  /** For written and changed items, those as which they are sorted. */
  readonly #places = new Map<Item, Item | typeof FIRST>();

  sort(rows: ItemList, comparison: ItemComparison | undefined, tab?: SortedTab, waiting?: WaitingChanges): ItemList {
    if (!comparison) return rows;
    if (rows !== this.#rows || comparison !== this.#comparison) {
      if (comparison !== this.#comparison || waiting?.read !== this.#read) this.#changes = waiting?.now();
      this.#read = waiting?.read;
      this.#sorted = this.#arrange(rows, comparison, tab, waiting).sort((a, b) => this.#compare(comparison, a, b));
      this.#rows = rows;
      this.#comparison = comparison;
    }
    this.#rowsRequest = tab?.rowsRequest;
    return this.#sorted;
  }

  /** All rows, as far as possible in their order. */
  #arrange(rows: ItemList, comparison: ItemComparison, tab?: SortedTab, waiting?: WaitingChanges): Item[] {
    if (comparison === this.#comparison) {
      if (startsWith(rows, this.#rows)) {
        return [...this.#sorted, ...this.#withPlaces(rows.slice(this.#rows.length), waiting?.now())];
      }
      if (tab?.rowsRequest && tab.rowsRequest === this.#rowsRequest) return this.#withWritten(rows, tab);
    }
    this.#places.clear();
    return this.#withPlaces([...rows], this.#changes);
  }

  #withPlaces(items: Item[], changes: Changes | undefined): Item[] {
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
