// npm run dev: the interface from the development server, renewed at every change. The main process is built once.
import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { checkNode, ensureBrowser, ensureBuild, ensurePackages } from './setup.mjs';

checkNode();
ensurePackages();
ensureBuild();
await ensureBrowser();
const { createServer } = await import('vite');
const root = fileURLToPath(new URL('..', import.meta.url));
const server = await createServer({ root: `${root}src/interface`, configFile: `${root}vite.config.ts` });
await server.listen();
const program = spawn(process.execPath, ['dist/main.js'], {
  cwd: root,
  stdio: 'inherit',
  env: { ...process.env, SORVANTA_DEVELOPMENT: '1' },
});
program.on('exit', () => void server.close());
