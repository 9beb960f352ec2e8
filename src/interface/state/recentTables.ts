import { readStoredJson, storeIfPossible } from '../utils/storedJson';

const STORAGE_KEY = 'recentlyOpenedTables';
const LIMIT = 5;

/** Table paths, the latest first. */
export function readRecentTables(): string[] {
  const stored = readStoredJson(STORAGE_KEY);
  return Array.isArray(stored) ? stored.filter(path => typeof path === 'string') : [];
}

export function recordRecentTable(tablePath: string): void {
  const recent = [tablePath, ...readRecentTables().filter(path => path !== tablePath)];
  storeIfPossible(STORAGE_KEY, JSON.stringify(recent.slice(0, LIMIT)));
}
