/*
 * Runs the trial program as a process of its own and watches it from outside: through the lines it
 * prints, its exit code and the processes that belong to its data directory. The program is
 * bundled once in `beforeAll`; `start` then launches it with the options of the shared shell but
 * another data directory, so two starts meet only when a test gives them the same one. The last
 * test starts no program and presses keys in a window of the shared shell.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { attachToWindows } from '../../support/window/attachToWindows';
import { pressControl } from '../../support/window/pressControl';
import { processesOf } from '../../support/window/processesOf';
import { startScreen, type TestScreen } from '../../support/window/startScreen';
import { startShellApp, type TestShell } from '../../support/window/startShellApp';

let screen: TestScreen;
let shell: TestShell;
let programDirectory: string;
const programs: ChildProcess[] = [];

beforeAll(async () => {
  screen = await startScreen();
  // Set before anything is started, because child processes inherit this environment; the programs
  // that `start` spawns get the display this way.
  process.env.DISPLAY = screen.display;
  shell = await startShellApp({ 'index.html': '<!doctype html><title>Program</title>' }, { isHeadless: false });
  programDirectory = await mkdtemp(join(tmpdir(), 'program-'));
  // `noExternal` packs the libraries into program.mjs, since Node would look for them from the
  // temporary directory and not find them there.
  await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      ssr: fileURLToPath(new URL('../../support/window/trialProgram.ts', import.meta.url)),
      outDir: programDirectory,
      emptyOutDir: false,
      rollupOptions: { output: { entryFileNames: 'program.mjs' } },
    },
    ssr: { noExternal: true },
  });
});
afterAll(async () => {
  // Ends also what a failed test left running; for a program that is gone already this does
  // nothing.
  for (const program of programs) program.kill('SIGKILL');
  await shell.stop();
  await screen.stop();
  await rm(programDirectory, { recursive: true });
});

/** Starts the trial program and gives its process with all that it has said so far. */
function start(
  dataDirectory: string,
  browserArguments: string[] = [],
): { program: ChildProcess; said: string[]; exit: Promise<unknown> } {
  const options = JSON.stringify({ ...shell.options, dataDirectory, browserArguments });
  const program = spawn(process.execPath, [join(programDirectory, 'program.mjs'), options], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  programs.push(program);
  const said: string[] = [];
  // One chunk of output may hold several lines, so it is split to give `said` one entry per line.
  program.stdout.on('data', text => said.push(...String(text).trim().split('\n')));
  // Listening starts here, so an exit that comes before the test awaits it is not missed. It gives
  // code and signal: `[0, null]` means that the program ended by itself, without an error.
  return { program, said, exit: once(program, 'exit') };
}

const patience = { timeout: 30_000 };

test('a second start wakes up the first, and nothing stays behind', async () => {
  const directory = join(shell.directory, 'first');
  const first = start(directory, ['--remote-debugging-port=0']);
  await expect.poll(() => first.said, patience).toEqual(['windows: 1']);
  const second = start(directory);
  expect(await second.exit).toEqual([0, null]);
  expect(second.said).toEqual(['runs already']);
  await expect.poll(() => first.said, patience).toEqual(['windows: 1', 'windows: 2']);
  const windows = await attachToWindows(directory);
  expect(await Promise.all(windows.pages().map(page => page.title()))).toEqual(['Program', 'Program']);

  // A signal that simply killed the program would give `[null, 'SIGTERM']`, so the next line also
  // shows that the program shuts down by itself.
  first.program.kill('SIGTERM');
  expect(await first.exit).toEqual([0, null]);
  expect(await processesOf(directory)).toEqual([]);
});

test('the program starts again right after a crash', async () => {
  const directory = join(shell.directory, 'crash');
  const crashed = start(directory);
  await expect.poll(() => crashed.said, patience).toEqual(['windows: 1']);
  crashed.program.kill('SIGKILL');
  await crashed.exit;

  const next = start(directory);
  await expect.poll(() => next.said, patience).toEqual(['windows: 1']);
  // What the crashed program left may still be ending; the browser of this one was started after it.
  const processes = await processesOf(directory);
  // Takes the entry right after the program's own as its browser, which relies on the order in
  // which `processesOf` lists them.
  const browser = processes[processes.indexOf(next.program.pid!) + 1]!;
  process.kill(browser, 'SIGKILL');
  expect(await next.exit).toEqual([0, null]);
  await expect.poll(() => processesOf(directory), patience).toEqual([]);
});

test('the keys that close and reload a browser window belong to the program', async () => {
  const window = shell.app.createWindow({ width: 700, height: 500 });
  const pressed: string[] = [];
  window.page.on('accelerator', id => pressed.push(id));
  const plain = { control: true, meta: false, shift: false, alt: false };
  window.page.setAccelerators(['w', 'b'].map(key => ({ id: key, key, ...plain })));
  await window.page.load('/');
  // A reload would wipe both globals, so `isSamePage` shows that the page was not reloaded, while
  // `heard` collects the keys that reached it.
  await window.page.executeJavaScript(`
    isSamePage = true;
    heard = '';
    document.addEventListener('keydown', event => {
      heard += event.key;
      event.stopPropagation();
    })`);
  const session = await window.page.session();
  for (const key of ['r', 't', 'd', 'w', 'b'] as const) await pressControl(session, key);
  await expect.poll(() => pressed).toEqual(['w', 'b']);
  // An editor in the page may have shortcuts of its own with the same keys.
  expect(await window.page.executeJavaScript('heard')).toBe('rtd');
  expect(await window.page.executeJavaScript('isSamePage')).toBe(true);
});
