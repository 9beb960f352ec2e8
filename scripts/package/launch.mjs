// Starts the packed program, with the code of earlier starts compiled already.
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { enableCompileCache, registerHooks } from 'node:module';
import { homedir } from 'node:os';
import { join } from 'node:path';

const dataDirectory = process.env.SORVANTA_DATA_DIR || join(homedir(), '.sorvanta');
try {
  const { version } = JSON.parse(readFileSync(new URL('./package.json', import.meta.url), 'utf8'));
  const compiled = join(dataDirectory, 'compiled');
  // What an earlier version has left is of no use to this one.
  if (!existsSync(join(compiled, version))) rmSync(compiled, { recursive: true, force: true });
  mkdirSync(dataDirectory, { recursive: true, mode: 0o700 });
  enableCompileCache(join(compiled, version));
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
