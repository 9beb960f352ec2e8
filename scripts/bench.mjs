// npm run bench NAME: runs bench/NAME.ts on a program that is up to date. It fails when the measured ratio is above its limit.
import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { checkNode, ensureBuild, ensurePackages } from './setup.mjs';

const [name, ...programArguments] = process.argv.slice(2);
if (!name || !existsSync(fileURLToPath(new URL(`../bench/${name}.ts`, import.meta.url)))) {
  console.error('Usage: npm run bench NAME, where bench/NAME.ts exists');
  process.exit(2);
}

checkNode();
ensurePackages();
// Some measure the program itself.
ensureBuild();
const { runTypeScript } = await import('./runTypeScript.mjs');
process.exitCode = await runTypeScript({
  entry: `bench/${name}.ts`,
  nodeOptions: ['--expose-gc'],
  programArguments,
  environment: { NODE_ENV: 'production' },
});
