import { fileURLToPath } from 'node:url';
import { build } from 'vite';

/** Builds the script that windows run before their page, as the program's own build does. */
export function buildPreload(directory: string): Promise<string> {
  return buildScript('src/shell/desktop/page/startPage.ts', { directory, name: 'shellPage', file: 'preload.js' });
}

/** Builds one plain script, whose exports are the members of a global with the name, and gives its path. */
export async function buildScript(
  entry: string,
  { directory, name, file }: { directory: string; name: string; file: string },
): Promise<string> {
  await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      lib: {
        entry: fileURLToPath(new URL(`../../../${entry}`, import.meta.url)),
        formats: ['iife'],
        name,
        fileName: () => file,
      },
      outDir: directory,
      emptyOutDir: false,
      target: 'es2023',
    },
  });
  return `${directory}/${file}`;
}
