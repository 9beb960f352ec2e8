import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cp, readFile, rm, symlink } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { findBrowser } from '../src/shell/desktop/findBrowser';
import { createHome } from '../test/support/home';
import { startScreen } from '../test/support/window/startScreen';
import { compare, conclude } from './harness';

/** From the command to the first painted screen that talks to the backend, against the same browser with an empty page. */
const [screen, home, reference] = await Promise.all([startScreen(), createHome(), createHome()]);
const logFile = home.path('.sorvanta', 'logs', 'main.log');

/** What is measured stays as it is now, whoever edits or builds the checkout meanwhile. */
const checkout = home.path('checkout');
for (const name of [
  'package.json',
  'package-lock.json',
  'tsconfig.base.json',
  'vite.config.ts',
  'scripts',
  'src',
  'dist',
]) {
  await cp(name, `${checkout}/${name}`, { recursive: true, preserveTimestamps: true });
}
await symlink(resolve('node_modules'), `${checkout}/node_modules`);

/** Another program may be measured in its place, such as the packed one: npm run bench startup /usr/bin/sorvanta */
const [command = process.execPath, ...commandArguments] = process.argv[2]
  ? [process.argv[2]]
  : [process.execPath, `${checkout}/scripts/start.mjs`];

const memory: number[] = [];
async function startSorvanta(): Promise<number> {
  await rm(logFile, { force: true });
  const start = performance.now();
  const program = spawn(command, commandArguments, {
    stdio: 'inherit',
    env: { ...home.environment, DISPLAY: screen.display },
  });
  // The page asks for the profiles once its first screen stands.
  await until(async () => (await readFile(logFile, 'utf8').catch(() => '')).includes('Loading profiles'));
  const time = performance.now() - start;
  await pause(2000);
  memory.push(await residentMemory(program));
  program.kill('SIGTERM');
  await once(program, 'exit');
  return time;
}

const emptyPage = `<!doctype html><title>Empty</title><p>Empty</p><script>
  requestAnimationFrame(() => requestAnimationFrame(() => fetch('/painted')));
</script>`;
let painted = () => {};
const server = createServer((request, response) => {
  response.setHeader('content-type', 'text/html').end(emptyPage);
  if (request.url === '/painted') painted();
});
server.listen(0, '127.0.0.1');
await once(server, 'listening');
const { port } = server.address() as AddressInfo;

async function startEmptyWindow(): Promise<number> {
  const shown = new Promise<void>(resolve => {
    painted = resolve;
  });
  const start = performance.now();
  const browser = spawn(
    findBrowser().path ?? '',
    [
      `--app=http://127.0.0.1:${port}/`,
      `--user-data-dir=${reference.path('browser')}`,
      '--no-first-run',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
    { stdio: 'ignore', env: { ...reference.environment, DISPLAY: screen.display } },
  );
  await shown;
  const time = performance.now() - start;
  browser.kill('SIGTERM');
  await once(browser, 'exit');
  return time;
}

async function until(condition: () => Promise<boolean>): Promise<void> {
  while (!(await condition())) await pause(5);
}

function pause(milliseconds: number): Promise<void> {
  return new Promise(resolve => setTimeout(resolve, milliseconds));
}

/** In MB, of the main process alone. */
async function residentMemory({ pid }: ChildProcess): Promise<number> {
  const status = await readFile(`/proc/${pid}/status`, 'utf8').catch(() => '');
  return Number(/VmRSS:\s+(\d+)/.exec(status)?.[1] ?? Number.NaN) / 1024;
}

// Builds what is not built yet. From the third start on, the browser has the page's scripts compiled.
for (let start = 1; start <= 2; start++) await startSorvanta();
const ratio = await compare({ ours: startSorvanta, reference: startEmptyWindow, pairs: 5 });
console.log(`Idle memory of the main process: ${Math.min(...memory).toFixed(0)} MB`);
server.close();
await Promise.all([screen.stop(), home.dispose(), reference.dispose()]);
conclude({ name: 'startup', ratio, limit: 1.5 });
