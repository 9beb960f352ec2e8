import type { Item } from '../../../../shared/values';
import type { TypesGenerator } from '../codeTargets';
import { typesOfItems } from '../typesOfItems';

/** Writes types one run after the other: a table that is still being read brings new items all the time. */
export class ItemTypes {
  #last: { items: Iterable<Item>; generate: TypesGenerator; types: Promise<string> } | undefined;

  /** What nobody waits for any more by the time of its turn is not written. */
  async typesFor(items: Iterable<Item>, generate: TypesGenerator, isWanted: () => boolean): Promise<string> {
    await this.#last?.types;
    if (!isWanted()) return '';
    if (this.#last?.items !== items || this.#last.generate !== generate) {
      this.#last = { items, generate, types: typesOfItems(generate, [...items]) };
    }
    return this.#last.types;
  }
}
