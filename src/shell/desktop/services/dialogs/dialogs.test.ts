/*
 * Runs FileDialogs as on Linux with fake dialog programs, and checks the paths that come back as
 * well as the arguments that the programs were given. Each test starts with a new temporary
 * directory, new programs and a new FileDialogs, and some tests build their own with another
 * environment. The page is an event emitter with a scripted prompt, which is all that these paths
 * through the code use. The last test asks dialogPrograms directly and starts nothing, so it can
 * cover the other platforms too.
 */
import { EventEmitter } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createFakePrograms, type FakePrograms } from '../../../../../test/support/window/fakePrograms';
import type { ShellPage } from '../../types';
import { type DialogRequest, dialogPrograms } from './dialogPrograms';
import { FileDialogs } from './FileDialogs';

/**
 * The order matters: a name without a known extension gets the first one, json.
 */
const filters = [
  { name: 'JSON', extensions: ['json'] },
  { name: 'CSV', extensions: ['csv'] },
];
let directory: string;
let programs: FakePrograms;
let dialogs: FileDialogs;

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'dialogs-'));
  programs = await createFakePrograms();
  // The platform is set here, so zenity and kdialog are looked for whatever system runs the tests.
  dialogs = new FileDialogs({ platform: 'linux', environment: programs.environment });
});
afterEach(async () => {
  await programs.dispose();
  await rm(directory, { recursive: true, force: true });
});

/** A page whose own prompt gives these answers in turn, and keeps what it showed. */
function fakePage(...answers: (string | null)[]) {
  const shown: string[] = [];
  const executeJavaScript = async (script: string) => {
    shown.push(script);
    // When the answers have run out this gives undefined, which counts as a cancelled prompt.
    return answers.shift();
  };
  return Object.assign(new EventEmitter(), { shown, executeJavaScript }) as unknown as ShellPage & { shown: string[] };
}

// An extension of any filter is kept, so csv stays. The dot in "my.orders" does not help, because
// "orders" is not among the extensions, and json is added.
test.each([
  { typed: 'orders', expected: 'orders.json' },
  { typed: 'orders.csv', expected: 'orders.csv' },
  { typed: 'my.orders', expected: 'my.orders.json' },
])('a file saved as "$typed" is called "$expected"', async ({ typed, expected }) => {
  await programs.add('zenity', { output: join(directory, typed) });
  // The title looks like an option, but must arrive as the value of "--title=". The slash in the
  // proposed name must become a dash and not lead into another directory.
  const result = await dialogs.showSaveDialog(fakePage(), { title: '--help', defaultPath: 'a/b', filters });
  expect(result).toEqual({ canceled: false, filePath: join(directory, expected) });
  expect(await programs.calls('zenity')).toEqual([
    expect.arrayContaining(['--save', '--title=--help', `--filename=${homedir()}/a-b.json`]),
  ]);
});

test('a program with a home of its own can propose the real one', async () => {
  await programs.add('zenity', { output: join(directory, 'a.json') });
  const environment = { ...programs.environment, SORVANTA_SAVE_DIRECTORY: directory };
  await new FileDialogs({ platform: 'linux', environment }).showSaveDialog(fakePage(), { defaultPath: 'a', filters });
  expect(await programs.calls('zenity')).toEqual([expect.arrayContaining([`--filename=${directory}/a.json`])]);
});

test('an added extension must not replace a file that the dialog did not ask about', async () => {
  await writeFile(join(directory, 'orders.json'), 'precious');
  // The program is called three times: the save dialog gives "orders", then exit code 1 means no
  // to the question, and then the same code cancels the second save dialog.
  const [no, cancel] = [{ exitCode: 1 }, { exitCode: 1 }];
  await programs.add('zenity', { output: join(directory, 'orders') }, no, cancel);
  expect(await dialogs.showSaveDialog(fakePage(), { filters })).toEqual({ canceled: true });
  const [, question, secondTry] = await programs.calls('zenity');
  expect(question).toContain('--text="orders.json" exists already. Replace it?');
  // The second dialog proposes the completed name, not the "orders" that was typed.
  expect(secondTry).toContain(`--filename=${directory}/orders.json`);
});

test('without dialogs of the system the page asks, and asks again before it replaces a file', async () => {
  const path = join(directory, 'orders.json');
  await writeFile(path, 'precious');
  // The only directory in PATH holds neither zenity nor kdialog, so both fail to start and the
  // page's prompt takes over.
  dialogs = new FileDialogs({ platform: 'linux', environment: { PATH: directory } });
  // The first answer is completed to the existing "orders.json". Giving that same path again is
  // what confirms the replacement.
  const page = fakePage(join(directory, 'orders'), path);
  expect(await dialogs.showSaveDialog(page, { title: 'Orders', filters })).toEqual({ canceled: false, filePath: path });
  expect(page.shown[0]).toContain('"title":"Orders"');
  expect(page.shown[1]).toContain('"button":"Replace"');

  const properties = ['openDirectory', 'createDirectory'];
  // The "~" is resolved against the home directory, so the result is a full path.
  expect((await dialogs.showOpenDialog(fakePage('~/exports'), { properties })).filePaths).toEqual([
    join(process.env.HOME ?? '', 'exports'),
  ]);
  expect(await dialogs.showOpenDialog(fakePage(null), { properties })).toEqual({ canceled: true, filePaths: [] });
});

test('a page has one dialog at a time, and a closed window takes its dialog with it', async () => {
  await programs.add('zenity', { output: '' });
  // This script takes the place of the fake one and stays open far longer than the test needs.
  // Through "exec" the sleep replaces the shell, so the signal that ends the program reaches it
  // directly.
  await writeFile(join(programs.directory, 'zenity'), '#!/bin/sh\nexec sleep 30', { mode: 0o755 });
  const page = fakePage();
  // Not awaited: the call runs up to the start of the program before it returns, so the page is
  // already busy on the next line.
  const first = dialogs.showSaveDialog(page, {});
  expect(await dialogs.showSaveDialog(page, {})).toEqual({ canceled: true });
  // This aborts the running program, and its error then counts as cancelled, not as a missing
  // program.
  page.emit('destroyed');
  expect(await first).toEqual({ canceled: true });
});

test.each<{ platform: NodeJS.Platform; desktop?: string; names: string[] }>([
  { platform: 'linux', desktop: 'GNOME', names: ['zenity', 'kdialog'] },
  { platform: 'linux', desktop: 'KDE', names: ['kdialog', 'zenity'] },
  { platform: 'darwin', names: ['osascript'] },
  { platform: 'win32', names: ['powershell.exe'] },
])('on $platform $desktop a dialog is shown by the first of $names', ({ platform, desktop, names }) => {
  // Quotes, a semicolon and "$(" would break out of a script or shell line that the title was
  // pasted into.
  const title = `"; rm -rf ~; $(calc) '`;
  const request: DialogRequest = { kind: 'save', title, directory: '/home/me', name: 'a b', filters };
  const found = dialogPrograms(request, platform, { XDG_CURRENT_DESKTOP: desktop });
  expect(found.map(program => program.name)).toEqual(names);
  // What a page says is data: a whole argument or variable, never a part of a script.
  for (const { arguments: list, environment = {} } of found) {
    const carriers = [...list, ...Object.values(environment)].filter(text => text.includes('rm -rf'));
    // Exactly one text per program may carry the title: the "--title=" argument on Linux, the JSON
    // of the whole request on macOS and Windows.
    expect(carriers).toEqual([expect.stringMatching(/^(--title="; rm -rf|\{"kind":"save")/)]);
  }
});
