import { pageStorage } from '../utils/pageStorage';

const LIMIT = 5;

/** Table paths, the latest first. */
export function readRecentTables(): readonly string[] {
  return pageStorage.recentTables.read();
}

export function recordRecentTable(tablePath: string): void {
  const recent = [tablePath, ...readRecentTables().filter(path => path !== tablePath)];
  pageStorage.recentTables.write(recent.slice(0, LIMIT));
}

/** For a table that does not exist any more. */
export function forgetRecentTable(tablePath: string): void {
  pageStorage.recentTables.write(readRecentTables().filter(path => path !== tablePath));
}
