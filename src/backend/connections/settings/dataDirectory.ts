import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where the program keeps its files: SORVANTA_DATA_DIR, or ".sorvanta" in the home directory. */
export function dataDirectory(): string {
  return process.env.SORVANTA_DATA_DIR || join(homedir(), '.sorvanta');
}
