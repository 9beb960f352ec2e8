import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { logger } from '../../logging/logger';
import { membersOf, textOf } from '../foreignData';
import { dataDirectory } from '../settings/dataDirectory';
import { SharedRecords } from '../settings/SharedRecords';

/** The names of a region's tables as they were at a time (ISO text). */
export interface CachedTables {
  tables: string[];
  listedAt: string;
}

/** Between two writes: a pass over all regions makes hundreds of changes in a second. */
const PAUSE_MS = 200;

/**
 * Remembers the tables of regions across restarts, so that they can be shown before AWS answers. Never fails: what
 * cannot be read or stored is logged. Profiles are named by their key (`profileKeyOf`).
 */
export class TableListCache {
  #regions: Promise<Map<string, CachedTables>> | undefined;
  /** What this instance has listed and not yet stored. */
  #unsaved = new Map<string, CachedTables>();
  #nextWrite: Promise<void> | undefined;
  #pause: Promise<void> = Promise.resolve();

  constructor(private readonly storage: SharedRecords) {}

  async get(profileKey: string, region: string): Promise<CachedTables | undefined> {
    return (await this.#load()).get(keyOf(profileKey, region));
  }

  async set(profileKey: string, region: string, tables: readonly string[]): Promise<void> {
    const cached = { tables: [...tables], listedAt: new Date().toISOString() };
    this.#put(await this.#load(), keyOf(profileKey, region), cached);
    await this.#nextWrite;
  }

  /** Does nothing for a region that was never listed. */
  async addTable(profileKey: string, region: string, table: string): Promise<void> {
    await this.#change(profileKey, region, tables => (tables.includes(table) ? tables : [...tables, table]));
  }

  async evictTable(profileKey: string, region: string, table: string): Promise<void> {
    await this.#change(profileKey, region, tables => tables.filter(name => name !== table));
  }

  /** Forgets all regions. */
  async clear(): Promise<void> {
    this.#regions = undefined;
    this.#unsaved.clear();
    await this.storage.clear().catch(error => logger.warn('Failed to clear the table list cache', error));
  }

  async #change(profileKey: string, region: string, change: (tables: string[]) => string[]): Promise<void> {
    const regions = await this.#load();
    const key = keyOf(profileKey, region);
    const cached = regions.get(key);
    if (!cached) return;
    const tables = change(cached.tables);
    if (tables.length !== cached.tables.length) this.#put(regions, key, { ...cached, tables });
    await this.#nextWrite;
  }

  #load(): Promise<Map<string, CachedTables>> {
    this.#regions ??= this.storage.read().then(readRegions, error => {
      logger.warn('Failed to read the table list cache', error);
      return new Map();
    });
    return this.#regions;
  }

  #put(regions: Map<string, CachedTables>, key: string, cached: CachedTables): void {
    regions.set(key, cached);
    this.#unsaved.set(key, cached);
    this.#nextWrite ??= this.#pause.then(() => this.#write());
  }

  async #write(): Promise<void> {
    const changes = this.#unsaved;
    this.#unsaved = new Map();
    this.#nextWrite = undefined;
    const written = this.storage
      .add(changes)
      .catch(error => logger.warn('Failed to persist the table list cache', error));
    this.#pause = written.then(() => sleep(PAUSE_MS, undefined, { ref: false }));
    await written;
  }
}

/** The one of the backend. */
export const tableListCache = new TableListCache(new SharedRecords(() => join(dataDirectory(), 'table-lists')));

function keyOf(profileKey: string, region: string): string {
  return `${profileKey}#${region}`;
}

function readRegions(stored: ReadonlyMap<string, unknown>): Map<string, CachedTables> {
  const regions = [...stored].flatMap(([key, value]): [string, CachedTables][] => {
    const { tables, listedAt } = membersOf(value);
    const isValid = Array.isArray(tables) && tables.every(name => typeof name === 'string');
    return isValid && textOf(listedAt) ? [[key, { tables, listedAt: String(listedAt) }]] : [];
  });
  return new Map(regions);
}
