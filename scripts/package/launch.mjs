// Starts the packed program, with the code of earlier starts compiled already.
import { mkdirSync } from 'node:fs';
import { enableCompileCache } from 'node:module';
import { homedir } from 'node:os';
import { join } from 'node:path';

const dataDirectory = process.env.SORVANTA_DATA_DIR || join(homedir(), '.sorvanta');
try {
  mkdirSync(dataDirectory, { recursive: true, mode: 0o700 });
  enableCompileCache(join(dataDirectory, 'compiled'));
} catch {
  // The program itself says in a dialog that the directory cannot be written.
}
await import('./dist/main.js');
