// Builds the program into dist/: the main process, the interface in dist/build.
import { rm, writeFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';

const root = fileURLToPath(new URL('..', import.meta.url));

/** Bundled with its libraries: one file loads in a fraction of the time of thousands. Native modules stay outside. */
const mainProcess = {
  configFile: false,
  root,
  logLevel: 'warn',
  build: {
    ssr: true,
    target: 'node20',
    outDir: 'dist',
    emptyOutDir: false,
    minify: false,
    rollupOptions: {
      input: {
        main: 'src/shell/main.ts',
        'browser-worker': 'src/shell/browserWorker.ts',
        findBrowser: 'src/shell/desktop/findBrowser.ts',
      },
      output: { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name]-[hash].js' },
    },
  },
  ssr: { noExternal: true, external: ['@napi-rs/keyring'] },
};

/** Runs in every window before its page: one plain script. */
const preload = {
  configFile: false,
  root,
  logLevel: 'warn',
  build: {
    lib: {
      entry: 'src/shell/desktop/page/startPage.ts',
      formats: ['iife'],
      name: 'shellPage',
      fileName: () => 'preload.js',
    },
    outDir: 'dist',
    emptyOutDir: false,
    target: 'es2023',
  },
};

try {
  await rm(new URL('../dist', import.meta.url), { recursive: true, force: true });
  await Promise.all([
    build(mainProcess),
    build(preload),
    build({ root: `${root}src/interface`, configFile: `${root}vite.config.ts`, logLevel: 'warn' }),
  ]);
  await writeFile(new URL('../dist/built', import.meta.url), '');
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
