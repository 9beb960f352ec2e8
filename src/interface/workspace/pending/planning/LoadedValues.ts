import { type Item, type LosslessValue, ownMember } from '../../../../shared/values';

/** Finds loaded rows by what only they have, at the price of one pass for each attribute that is asked for. */
export class LoadedValues {
  /** By the name of the attribute. Values that several rows have lead to none. */
  readonly #rows = new Map<string, ReadonlyMap<LosslessValue, Item | undefined>>();

  constructor(private readonly rows: Iterable<Item> = []) {}

  /** Finds only texts and numbers: others identify no item. */
  onlyRowWith(name: string, value: LosslessValue | undefined): Item | undefined {
    if (!isPlain(value)) return undefined;
    const rows = this.#rows.get(name) ?? this.#rowsBy(name);
    this.#rows.set(name, rows);
    return rows.get(value);
  }

  #rowsBy(name: string): ReadonlyMap<LosslessValue, Item | undefined> {
    const rows = new Map<LosslessValue, Item | undefined>();
    for (const row of this.rows) {
      const value = ownMember(row, name);
      if (isPlain(value)) rows.set(value, rows.has(value) ? undefined : row);
    }
    return rows;
  }
}

function isPlain(value: LosslessValue | undefined): value is string | number {
  return typeof value === 'string' || typeof value === 'number';
}
