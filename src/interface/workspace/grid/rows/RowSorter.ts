import type { Item } from '../../../../shared/values';
import type { ItemList } from '../../../state/tabs';

export type ItemComparison = (a: Item, b: Item) => number;

/** Sorts the rows of one table again and again. Where rows were only added, it goes on from the last order. */
export class RowSorter {
  #rows: ItemList = [];
  #sorted: readonly Item[] = [];
  #comparison: ItemComparison | undefined;

  sort(rows: ItemList, comparison: ItemComparison | undefined): ItemList {
    if (!comparison) return rows;
    if (rows !== this.#rows || comparison !== this.#comparison) {
      const known = comparison === this.#comparison && startsWith(rows, this.#rows) ? this.#sorted : [];
      this.#sorted = [...known, ...rows.slice(known.length)].sort(comparison);
      this.#rows = rows;
      this.#comparison = comparison;
    }
    return this.#sorted;
  }
}

function startsWith(rows: ItemList, start: ItemList): boolean {
  let index = 0;
  while (index < start.length && rows.at(index) === start.at(index)) index++;
  return index === start.length;
}
