import { createHash } from 'node:crypto';
import { join } from 'node:path';

/** Where the browser keeps what the pages store. */
export function profileDirectory(browserPath: string, dataDirectory: string, home: string): string {
  if (!browserPath.startsWith('/snap/')) return join(dataDirectory, 'window');
  // A browser from a snap package may not enter hidden folders, only this one of its own.
  const name = createHash('sha256').update(dataDirectory).digest('hex').slice(0, 16);
  return join(home, 'snap', 'chromium', 'common', `window-${name}`);
}
