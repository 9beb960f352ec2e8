// npm run bench NAME: builds bench/NAME.ts and runs it. It fails when the measured ratio is above its limit.
import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { checkNode, ensurePackages } from './setup.mjs';

const [name, ...programArguments] = process.argv.slice(2);
if (!name || !existsSync(fileURLToPath(new URL(`../bench/${name}.ts`, import.meta.url)))) {
  console.error('Usage: npm run bench NAME, where bench/NAME.ts exists');
  process.exit(2);
}

checkNode();
ensurePackages();
const { runTypeScript } = await import('./runTypeScript.mjs');
process.exitCode = await runTypeScript({
  entry: `bench/${name}.ts`,
  nodeOptions: ['--expose-gc'],
  programArguments,
  environment: { NODE_ENV: 'production' },
});
