import { logger } from '../../logging/logger';
import { membersOf, textOf } from '../foreignData';
import type { KeyValueStore } from '../settings/openKeyValueStore';
import { settingsStore } from '../settings/settingsStore';

/** The names of a region's tables as they were at a time (ISO text). */
export interface CachedTables {
  tables: string[];
  listedAt: string;
}

const SETTING = 'tableListCache';
/** Enough for 50 profiles with every region of AWS. */
const MAX_REGIONS = 2000;

/**
 * Remembers the tables of regions across restarts, so that they can be shown before AWS answers. Never fails: what
 * cannot be read or stored is logged. Profiles are named by their key (`profileKeyOf`).
 */
export class TableListCache {
  /** The oldest listing first, also in the store. */
  #regions: Promise<Map<string, CachedTables>> | undefined;
  #lastWrite = Promise.resolve();
  #nextWrite: Promise<void> | undefined;

  constructor(private readonly storage: KeyValueStore) {}

  async get(profileKey: string, region: string): Promise<CachedTables | undefined> {
    return (await this.#load()).get(keyOf(profileKey, region));
  }

  async set(profileKey: string, region: string, tables: string[]): Promise<void> {
    const regions = await this.#load();
    const key = keyOf(profileKey, region);
    regions.delete(key);
    regions.set(key, { tables, listedAt: new Date().toISOString() });
    const [oldest = ''] = regions.keys();
    if (regions.size > MAX_REGIONS) regions.delete(oldest);
    await this.#save(regions);
  }

  /** Does nothing for a region that was never listed. */
  async addTable(profileKey: string, region: string, table: string): Promise<void> {
    await this.#change(profileKey, region, tables => (tables.includes(table) ? tables : [...tables, table]));
  }

  async evictTable(profileKey: string, region: string, table: string): Promise<void> {
    await this.#change(profileKey, region, tables => tables.filter(name => name !== table));
  }

  async #change(profileKey: string, region: string, change: (tables: string[]) => string[]): Promise<void> {
    const regions = await this.#load();
    const cached = regions.get(keyOf(profileKey, region));
    if (!cached) return;
    const tables = change(cached.tables);
    if (tables.length === cached.tables.length) return;
    cached.tables = tables;
    await this.#save(regions);
  }

  #load(): Promise<Map<string, CachedTables>> {
    this.#regions ??= this.storage.getItem(SETTING).then(readRegions, error => {
      logger.warn('Failed to read the table list cache', error);
      return new Map();
    });
    return this.#regions;
  }

  /** Changes that come while one write runs share the next: a pass over all regions makes hundreds in a second. */
  #save(regions: Map<string, CachedTables>): Promise<void> {
    this.#nextWrite ??= this.#lastWrite.then(() => {
      this.#nextWrite = undefined;
      this.#lastWrite = this.storage
        .setItem(SETTING, Object.fromEntries(regions))
        .catch(error => logger.warn('Failed to persist the table list cache', error));
      return this.#lastWrite;
    });
    return this.#nextWrite;
  }
}

/** The one of the backend. */
export const tableListCache = new TableListCache(settingsStore);

function keyOf(profileKey: string, region: string): string {
  return `${profileKey}#${region}`;
}

function readRegions(stored: unknown): Map<string, CachedTables> {
  const regions = Object.entries(membersOf(stored)).flatMap(([key, value]): [string, CachedTables][] => {
    const { tables, listedAt } = membersOf(value);
    const isValid = Array.isArray(tables) && tables.every(name => typeof name === 'string');
    return isValid && textOf(listedAt) ? [[key, { tables, listedAt: String(listedAt) }]] : [];
  });
  return new Map(regions);
}
