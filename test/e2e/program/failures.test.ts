/*
 * Starts the program where it can't work, or takes its browser away, and checks that it ends with
 * exit code 1 and tells the user why. A fake `zenity`, found through `PATH`, stands in for the
 * real dialog and records its arguments, which `readDialog` reads back. The recordings are shared
 * by all tests, so only the newest call counts and the tests must not run side by side.
 */
import { spawnSync } from 'node:child_process';
import { mkdir, writeFile } from 'node:fs/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createHome, type Home } from '../../support/home';
import { runProgram, startProgram } from '../../support/program';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';
import { processesOf } from '../../support/window/processesOf';

/** Without a screen the program would serve a browser elsewhere. Nothing here gets as far as to draw on it. */
const DISPLAY = ':0';

let dialogs: FakePrograms;
let home: Home;

beforeAll(async () => {
  [dialogs, home] = await Promise.all([createFakePrograms(), createHome()]);
  await dialogs.add('zenity', {});
});
afterAll(() => Promise.all([dialogs.dispose(), home.dispose()]));

/** What the newest dialog tells the user. */
async function readDialog(): Promise<string | undefined> {
  // Each call is a list of arguments. The result keeps its `--text=` prefix, so tests look for a
  // part of it, and it is undefined when no dialog was shown.
  return (await dialogs.calls('zenity')).at(-1)?.find(argument => argument.startsWith('--text='));
}

test('without a browser the user hears what to do', async () => {
  const { exit } = runProgram({
    ...home.environment,
    PATH: dialogs.environment.PATH,
    DISPLAY,
    SORVANTA_BROWSER: '/missing/browser',
  });
  expect(await exit).toBe(1);
  expect(await readDialog()).toContain('There is no browser at "/missing/browser"');
});

test('without a place for its data the program says which directory it needs', async () => {
  const file = home.path('file');
  // Nothing can be created below a plain file, whatever rights the user has, so this fails for
  // root too.
  await writeFile(file, '');
  const { exit } = runProgram({
    ...home.environment,
    PATH: dialogs.environment.PATH,
    SORVANTA_DATA_DIR: file,
  });
  expect(await exit).toBe(1);
  expect(await readDialog()).toContain(`The data directory "${file}" cannot be written`);
});

/** Has a program see a full disk in the place of its data directory, and nobody else. */
const onFullDisk = [
  'unshare',
  '--map-root-user',
  '--mount',
  'sh',
  '-c',
  'mount -t tmpfs -o size=64k full "$SORVANTA_DATA_DIR" && { cat /dev/zero > "$SORVANTA_DATA_DIR/rest" 2>&-; exec "$@"; }',
  'sh',
];
/**
 * Tries such a mount once, while the tests are being collected. The status is 0 only if it worked,
 * and null if `unshare` can't be started, so both a refusal and a missing command skip the test.
 */
const canMount = () => spawnSync('unshare', ['--map-root-user', '--mount', 'mount', '-t', 'tmpfs', 'x', '/mnt']);

test.skipIf(canMount().status !== 0)('on a full disk the program names the cause', async () => {
  // A mount needs a directory that exists.
  await mkdir(home.dataDirectory, { recursive: true });
  const environment = { ...home.environment, PATH: dialogs.environment.PATH, DISPLAY };
  // The shell fills the 64 KiB until `cat` fails, which the semicolon lets pass, and `exec` then
  // puts the program in its own place, so the exit code is the program's.
  expect(await runProgram(environment, onFullDisk).exit).toBe(1);
  expect(await readDialog()).toContain('The disk is full');
});

test('when its browser is killed the program tells the user, logs it and ends', async () => {
  const program = await startProgram({ environment: { PATH: dialogs.environment.PATH } });
  // The directory in the argument singles out the browser of this program among others that may be
  // running.
  const [browser] = await processesOf(`--user-data-dir=${program.home.dataDirectory}`);
  process.kill(browser!, 'SIGKILL');
  expect(await program.ended).toBe(1);
  expect(await readDialog()).toContain('The browser that showed the windows has stopped unexpectedly.');
  expect(await program.log()).toContain('has stopped unexpectedly');
  await program.stop();
});
