import { DynamoTable } from '../table/DynamoTable';
import type { AwsProfile, ProfileRegion } from '../types';

/**
 * The tables that somebody has asked for, each made once. They go with the list of names that they stand in, since a
 * table on the next list may be another one of the same name, with other keys.
 */
export class ListedTables {
  readonly #tables = new WeakMap<readonly string[], Map<string, DynamoTable>>();

  constructor(private readonly profiles: () => ReadonlyMap<string, AwsProfile>) {}

  /** Returns undefined for a table that the region does not list. */
  find(profile: AwsProfile, region: ProfileRegion, tableName: string): DynamoTable | undefined {
    if (!region.tables.includes(tableName)) return undefined;
    const known = this.#tables.get(region.tables) ?? new Map<string, DynamoTable>();
    this.#tables.set(region.tables, known);
    const table = known.get(tableName) ?? this.#createTable(profile, region.name, tableName);
    known.set(tableName, table);
    return table;
  }

  /** The table follows its profile when that is loaded again, and keeps the last one when it is gone. */
  #createTable(profile: AwsProfile, region: string, tableName: string): DynamoTable {
    let latest = profile;
    return new DynamoTable(tableName, region, () => {
      latest = this.profiles().get(latest.name) ?? latest;
      return latest;
    });
  }
}
