import type { Item } from '../../../../shared/values';
import type { ItemList } from '../../../state/tabs';
import { addedItemOf } from '../queuedWrites';
import { type RowChange, RowChanges } from './RowChanges';

const NO_CHANGES = new RowChanges();

/**
 * The rows on the screen: the items as the table holds them, with the writes that wait laid over them. New items stand
 * first, the latest at the top. A row stays the same object as long as its item and its write do, and only the rows
 * that somebody asks for are made.
 */
export class ShownRows implements ItemList {
  readonly length: number;
  readonly #items: ItemList;
  readonly #changes: RowChanges;

  constructor(items: ItemList, changes = NO_CHANGES) {
    this.#items = items;
    this.#changes = changes;
    this.length = changes.added.length + items.length;
  }

  at(index: number): Item | undefined {
    const { added } = this.#changes;
    const position = index < 0 ? index + this.length : index;
    if (position < added.length) return added[position];
    return this.#changes.applyTo(this.#items.at(position - added.length));
  }

  /** The item of the row as the table holds it; nothing for a new one. */
  storedAt(index: number): Item | undefined {
    const position = index - this.#changes.added.length;
    return position < 0 ? undefined : this.#items.at(position);
  }

  changeOf(row: Item): RowChange | undefined {
    return this.#changes.of(row);
  }

  /** The row to edit for this one: an item that waits for another key has its changes in a new row. */
  editedFor(row: Item): Item {
    const change = this.changeOf(row);
    return (change?.state === 'deleted' && addedItemOf(change.write)) || row;
  }

  /** Those of the rows that stay when everything is saved: neither deleted nor stored under another key. */
  remainingOf(rows: Iterable<Item>): Item[] {
    return Array.from(rows).filter(row => this.changeOf(row)?.state !== 'deleted');
  }

  slice(start?: number, end?: number): Item[] {
    return [...this].slice(start, end);
  }

  continues(earlier: ItemList): boolean {
    if (!(earlier instanceof ShownRows) || earlier.#changes !== this.#changes) return false;
    return this.#items.continues?.(earlier.#items) ?? false;
  }

  *[Symbol.iterator](): Iterator<Item> {
    yield* this.#changes.added;
    for (const item of this.#items) yield this.#changes.applyTo(item);
  }
}
