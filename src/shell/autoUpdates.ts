import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import writeFileAtomic from 'write-file-atomic';
import { dataDirectory } from '../backend/connections/settings/dataDirectory';

const FILE_NAME = 'auto-updates.json';

/** Whether the program may update itself: yes, unless the user has switched it off. */
export function readAutoUpdatesSetting(directory = dataDirectory()): boolean {
  try {
    const stored: unknown = JSON.parse(readFileSync(join(directory, FILE_NAME), 'utf8'));
    return !(typeof stored === 'object' && stored !== null && 'enabled' in stored && stored.enabled === false);
  } catch {
    return true;
  }
}

/** Takes effect at the next start. Fails when the file cannot be written. */
export function writeAutoUpdatesSetting(value: unknown, directory = dataDirectory()): void {
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  writeFileAtomic.sync(join(directory, FILE_NAME), JSON.stringify({ enabled: value !== false }, null, 2), {
    mode: 0o600,
  });
}
