import { fileURLToPath } from 'node:url';
import { build } from 'vite';

/** Builds the script that windows run before their page, as the program's own build does. */
export async function buildPreload(directory: string): Promise<string> {
  await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      lib: {
        entry: fileURLToPath(new URL('../../../src/shell/desktop/page/startPage.ts', import.meta.url)),
        formats: ['iife'],
        name: 'shellPage',
        fileName: () => 'preload.js',
      },
      outDir: directory,
      emptyOutDir: false,
      target: 'es2023',
    },
  });
  return `${directory}/preload.js`;
}
