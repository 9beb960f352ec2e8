import type { Item } from '../../../../shared/values';
import { type ItemList, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';

export type ItemComparison = (a: Item, b: Item) => number;
/** What tells rows that were written from rows that were read again. */
export type SortedTab = Pick<TabRecord, 'rowsRequest' | 'schema' | 'data'>;

/** Stands before every item. */
const FIRST = null;
/** The items as which others are sorted. */
type Places = ReadonlyMap<Item, Item | typeof FIRST>;
const OWN_PLACES: Places = new Map();

/**
 * Sorts the rows of one table again and again. Where rows were only added, it goes on from the last order. Until they
 * are read again, rows that are written keep their places, so that nobody loses sight of what was just saved.
 */
export class RowSorter {
  #rows: ItemList = [];
  #sorted: readonly Item[] = [];
  #comparison: ItemComparison | undefined;
  #rowsRequest: TabRecord['rowsRequest'];
  #places = OWN_PLACES;

  sort(rows: ItemList, comparison: ItemComparison | undefined, tab?: SortedTab): ItemList {
    if (!comparison) return rows;
    const isSameOrder = comparison === this.#comparison;
    if (rows !== this.#rows || !isSameOrder) {
      const isContinued = isSameOrder && startsWith(rows, this.#rows);
      const isWritten = isSameOrder && tab?.rowsRequest && tab.rowsRequest === this.#rowsRequest;
      if (!isContinued) this.#places = isWritten ? this.#placesAfterWrite(rows, tab) : OWN_PLACES;
      const known = isContinued ? this.#sorted : [];
      this.#sorted = [...known, ...rows.slice(known.length)].sort(comparePlaces(comparison, this.#places));
      this.#rows = rows;
      this.#comparison = comparison;
    }
    this.#rowsRequest = tab?.rowsRequest;
    return this.#sorted;
  }

  /** New items stay at the top, where they have waited. */
  #placesAfterWrite(rows: ItemList, { schema, data }: SortedTab): Places {
    const earlier = new ItemsByKey(
      keyAttributeNames(schema),
      Array.from(this.#rows, item => [item, { place: placeOf(item, this.#places) }]),
    );
    const added = new Set(data?.addedItems);
    const places = new Map<Item, Item | typeof FIRST>();
    for (const item of rows) {
      const { place } = earlier.get(item) ?? { place: added.has(item) ? FIRST : item };
      if (place !== item) places.set(item, place);
    }
    return places;
  }
}

function comparePlaces(comparison: ItemComparison, places: Places): ItemComparison {
  if (places.size === 0) return comparison;
  return (a, b) => {
    const placeA = placeOf(a, places);
    const placeB = placeOf(b, places);
    if (placeA && placeB) return comparison(placeA, placeB);
    return Number(placeB === FIRST) - Number(placeA === FIRST);
  };
}

function placeOf(item: Item, places: Places): Item | typeof FIRST {
  const place = places.get(item);
  return place === undefined ? item : place;
}

function startsWith(rows: ItemList, start: ItemList): boolean {
  let index = 0;
  while (index < start.length && rows.at(index) === start.at(index)) index++;
  return index === start.length;
}
