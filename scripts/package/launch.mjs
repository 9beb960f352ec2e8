// Starts the packed program, with the code of earlier starts compiled already.
import { mkdirSync } from 'node:fs';
import { enableCompileCache, registerHooks } from 'node:module';
import { homedir } from 'node:os';
import { join } from 'node:path';

const dataDirectory = process.env.SORVANTA_DATA_DIR || join(homedir(), '.sorvanta');
try {
  mkdirSync(dataDirectory, { recursive: true, mode: 0o700 });
  enableCompileCache(join(dataDirectory, 'compiled'));
} catch {
  // The program itself says in a dialog that the directory cannot be written.
}

/** An update takes away the code that a running program has not loaded yet. */
const program = new URL('./dist/', import.meta.url).href;
registerHooks({
  resolve(name, context, next) {
    try {
      return next(name, context);
    } catch (cause) {
      if (!name.startsWith('.') || !context.parentURL?.startsWith(program)) throw cause;
      throw new Error('Sorvanta was updated while it was running. Close it and start it again.', { cause });
    }
  },
});
await import('./dist/main.js');
