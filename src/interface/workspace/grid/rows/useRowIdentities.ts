import { useMemo } from 'react';
import { canonicalJson, type Item, keyFingerprint } from '../../../../shared/values';
import { type ItemList, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import type { GridRows } from '../../../ui';

/** Texts that stay with the items of a table when these are read or sorted again. */
export interface RowIdentities extends GridRows<string> {
  /** Of any item of the table, shown or not. */
  of(item: Item): string;
  /** Whether earlier ones are the beginning of these, as far as that is known without a look at the items. */
  continues?(earlier: GridRows<string>): boolean;
}

export function useRowIdentities(
  { tablePath, schema }: Pick<TabRecord, 'tablePath' | 'schema'>,
  rows: ItemList,
): RowIdentities {
  const identify = useMemo(() => createIdentify(tablePath, keyAttributeNames(schema)), [tablePath, schema]);
  return useMemo(() => new IdentitiesOfRows(rows, identify), [rows, identify]);
}

class IdentitiesOfRows implements RowIdentities {
  readonly length: number;

  constructor(
    private readonly rows: ItemList,
    readonly of: (item: Item) => string,
  ) {
    this.length = rows.length;
  }

  at(index: number): string | undefined {
    const row = this.rows.at(index);
    return row && this.of(row);
  }

  continues(earlier: GridRows<string>): boolean {
    if (!(earlier instanceof IdentitiesOfRows) || earlier.of !== this.of) return false;
    return this.rows.continues?.(earlier.rows) ?? false;
  }
}

function createIdentify(tablePath: string, keyNames: readonly string[]): (row: Item) => string {
  // With many rows selected, all of them are asked for again whenever a page arrives.
  const known = new WeakMap<Item, string>();
  return row => {
    const identity = known.get(row) ?? JSON.stringify([tablePath, keyTextOf(row, keyNames)]);
    known.set(row, identity);
    return identity;
  };
}

function keyTextOf(row: Item, keyNames: readonly string[]): string {
  const key = keyNames.map(name => [name, row[name]]);
  const isComplete = key.length > 0 && key.every(([, value]) => value !== undefined);
  return isComplete ? keyFingerprint(Object.fromEntries(key)) : canonicalJson(row);
}
