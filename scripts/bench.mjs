// npm run bench NAME: builds bench/NAME.ts and runs it. It fails when the measured ratio is above its limit.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';

const root = fileURLToPath(new URL('..', import.meta.url));
const name = process.argv[2];
if (!name || !existsSync(`${root}bench/${name}.ts`)) {
  console.error('Usage: npm run bench NAME, where bench/NAME.ts exists');
  process.exit(2);
}

await build({
  configFile: false,
  root,
  logLevel: 'warn',
  build: {
    ssr: `bench/${name}.ts`,
    target: 'node20',
    outDir: '.cache/bench',
    emptyOutDir: false,
    minify: false,
    rollupOptions: { output: { entryFileNames: `${name}.js` } },
  },
});

const { status } = spawnSync(process.execPath, ['--expose-gc', `.cache/bench/${name}.js`, ...process.argv.slice(3)], {
  cwd: root,
  stdio: 'inherit',
  env: { NODE_ENV: 'production', ...process.env },
});
process.exit(status ?? 1);
