/*
 * Checks that links, folders and items reach the system's own programs as the right arguments.
 * Fake programs found through PATH record their calls, and each test passes the platform in, so
 * that one machine can run the Linux and Mac branches. The Windows commands are compared as data
 * and not run.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakePrograms, type FakePrograms } from '../../../../test/support/window/fakePrograms';
import { openExternal, openPath, showItemInFolder } from './openWithSystem';
import { openCommand, openFolderCommand, showCommands } from './systemCommands';

let programs: FakePrograms;

beforeEach(async () => {
  programs = await createFakePrograms();
  // `run` spawns without an environment of its own, so the programs are looked up in this PATH.
  vi.stubEnv('PATH', programs.environment.PATH);
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await programs.dispose();
});

// A shell would split the first address at `&` and run `$(calc)`; here both must arrive as plain
// text. In the second, quotes and spaces must arrive as %22 and %20.
test.each([
  ['https://example.com/a?b=1&c=$(calc)#d', 'https://example.com/a?b=1&c=$(calc)#d'],
  ['mailto:me@example.com?subject="a b"', 'mailto:me@example.com?subject=%22a%20b%22'],
])('opens %s as one argument', async (address, expected) => {
  await programs.add('xdg-open', {});
  await openExternal(address, 'linux');
  expect(await programs.calls('xdg-open')).toEqual([[expected]]);
});

// Some of these parse but have a refused scheme, such as `vscode:`; others, such as `--version`,
// do not parse at all. The last two are no texts, which pages can send as well. Both error
// messages contain "address".
test.each([
  'file:///etc/passwd',
  'javascript:alert(1)',
  'vscode://open',
  '--version',
  '/usr/bin/calc',
  '',
  undefined,
  { href: 'https://a' },
])('never hands %s to the system', async address => {
  await programs.add('xdg-open', {});
  await expect(openExternal(address, 'linux')).rejects.toThrow(/address/);
  expect(await programs.calls('xdg-open')).toEqual([]);
});

test('a failed opener is reported, and one that stays open is not waited for', async () => {
  await programs.add('xdg-open', { exitCode: 3 });
  await expect(openExternal('https://example.com', 'linux')).rejects.toThrow('no program to open this');

  // This one is a real process that runs for two real seconds, while the three seconds of patience
  // pass at once on the fake clock. So the timer ends the wait, and not the exit.
  await writeFile(join(programs.directory, 'open'), '#!/bin/sh\nexec sleep 2', { mode: 0o755 });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // Nothing is awaited before `run` sets its timer, so the timer exists when the clock is moved
  // on.
  const opening = openExternal('https://example.com', 'darwin');
  await vi.advanceTimersByTimeAsync(3000);
  await opening;
  vi.useRealTimers();
});

test('opens folders, but no files, which might run', async () => {
  await programs.add('xdg-open', {});
  const folder = join(programs.directory, 'my logs');
  await mkdir(folder);
  // `openPath` turns failures into its result, so the refusals below are texts to match and not
  // rejections.
  expect(await openPath(folder, 'linux')).toBe('');
  expect(await programs.calls('xdg-open')).toEqual([[folder]]);
  expect(await openPath(join(programs.directory, 'xdg-open'), 'linux')).toMatch(/is not a folder/);
  expect(await openPath(join(folder, 'gone'), 'linux')).toMatch(/does not exist/);
  expect(await openPath('logs', 'linux')).toMatch(/not the full path/);
});

test('shows an item in its folder, or at least the folder', async () => {
  const item = join(programs.directory, 'a,b.json');
  await writeFile(item, '');
  // One result for each call: the first succeeds, the second exits with 1 and sends
  // `showItemInFolder` on to its next command.
  await programs.add('dbus-send', {}, { exitCode: 1 });
  await programs.add('xdg-open', {});
  await showItemInFolder(item, 'linux');
  expect((await programs.calls('dbus-send'))[0]).toContain(`array:string:file://${programs.directory}/a%2Cb.json`);
  expect(await programs.calls('xdg-open')).toEqual([]);
  await showItemInFolder(item, 'linux');
  expect(await programs.calls('xdg-open')).toEqual([[programs.directory]]);
});

// The file manager of Windows gets its quotes as part of the argument, because `run` passes that
// verbatim. A Mac's `open` takes the bare path, spaces included.
test('the other systems have openers of their own', () => {
  const path = 'C:\\my logs\\a,b.json';
  expect([
    openCommand('https://a/', 'win32'),
    openFolderCommand(path, 'win32'),
    ...showCommands(path, 'win32'),
  ]).toEqual([
    { program: 'rundll32.exe', arguments: ['url.dll,FileProtocolHandler', 'https://a/'] },
    { program: 'explorer.exe', arguments: [`"${path}"`] },
    { program: 'explorer.exe', arguments: [`/select,"${path}"`] },
  ]);
  expect([openFolderCommand('/a b', 'darwin'), ...showCommands('/a b', 'darwin')]).toEqual([
    { program: 'open', arguments: ['/a b'] },
    { program: 'open', arguments: ['-R', '/a b'] },
  ]);
});
