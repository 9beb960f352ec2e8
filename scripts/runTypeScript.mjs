import { spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';

const root = fileURLToPath(new URL('..', import.meta.url));

/** Builds a TypeScript program of this checkout and runs it until it ends. Gives its exit code. */
export async function runTypeScript({ entry, nodeOptions = [], programArguments = [], environment = {} }) {
  await build({
    configFile: false,
    root,
    logLevel: 'warn',
    build: {
      ssr: entry,
      target: 'node20',
      outDir: '.cache/programs',
      emptyOutDir: false,
      minify: false,
      rollupOptions: { output: { entryFileNames: '[name].js' } },
    },
  });
  const built = `.cache/programs/${entry.replace(/^.*\//, '').replace(/\.ts$/, '.js')}`;
  const { status } = spawnSync(process.execPath, [...nodeOptions, built, ...programArguments], {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...environment },
  });
  return status ?? 1;
}
