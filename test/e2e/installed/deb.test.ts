/*
 * Builds the Debian package, installs it in a clean system without Node and uses the program there
 * as its user would: from the desktop entry, through an update while it runs, to its removal.
 * `root` gives access to the files and commands of that system, `screen` shows its windows, and
 * `server` has the table that the program opens. The tests are steps of one story and must run in
 * order, since later ones find the system as earlier ones left it. Where such a system cannot be
 * made they are skipped.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { chmod, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { BrowserContext } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { type CleanRoot, canMakeCleanRoot, makeCleanRoot } from '../../support/cleanRoot';
import { localProfile } from '../../support/home';
import { seedSampleTables } from '../../support/sampleTables';
import { startTableServer, type TableServer } from '../../support/tableServer';
import { attachToWindows } from '../../support/window/attachToWindows';
import { startScreen, type TestScreen } from '../../support/window/startScreen';

const checkout = fileURLToPath(new URL('../../..', import.meta.url));
const region = 'eu-west-1';
/**
 * Awaited at the top level, because `runIf` needs the answer while the tests are still being
 * collected.
 */
const isPossible = await canMakeCleanRoot();
if (!isPossible) console.warn('The installed program is not tested: that needs root and mmdebstrap.');

let root: CleanRoot;
let screen: TestScreen;
let server: TableServer;

/** Where the dialog program of the clean system writes what it was asked to show. */
const shownText = () => readFile(root.path('tmp/dialogs'), 'utf8').catch(() => '');

// No retry, as a repeated step would meet a system that the first try has already changed.
describe.runIf(isPossible)('a machine with nothing but the package', { retry: 0, timeout: 120_000 }, () => {
  beforeAll(async () => {
    execFileSync('node', ['scripts/package/package.mjs', 'deb', 'linux-x64'], { cwd: checkout, stdio: 'ignore' });
    [root, screen, server] = await Promise.all([makeCleanRoot(), startScreen(), startTableServer()]);
    const credentials = { accessKeyId: 'test', secretAccessKey: 'test' };
    await seedSampleTables(server.url, { region, credentials, tables: ['orders'] });
    await write('root/.aws/config', localProfile('shop', server.url));
    // This script under the name of the dialog program appends its arguments to the file that
    // `shownText` reads. Texts of earlier dialogs stay in it.
    await write('usr/local/bin/zenity', '#!/bin/sh\necho "$@" >> /tmp/dialogs\n');
    await chmod(root.path('usr/local/bin/zenity'), 0o755);
    await install(await newestPackage());
    await root.run('apt-get install -y -qq --no-install-recommends libglib2.0-bin x11-utils', QUIET);
  }, 600_000);

  afterAll(async () => {
    await closeWindows();
    await Promise.all([screen?.stop(), server?.close()]);
    await root?.dispose();
  }, 60_000);

  test('starts from its desktop entry, without any Node, and opens a table', async () => {
    expect(await root.run('command -v node || echo none')).toBe('none\n');
    const page = await startFromDesktop();
    await page.getByRole('treeitem', { name: 'orders' }).click();
    await page.getByRole('gridcell').first().waitFor();
  });

  test('has one entry in the task bar, with its own icon', async () => {
    const entry = await root.run('cat /usr/share/applications/sorvanta.desktop');
    const windowClass = /^StartupWMClass=(.+)$/m.exec(entry)?.[1];
    // The window list shows names in the form `("instance" "class")`, so this looks for the
    // entry's class in the first place. The window is the one that the test before opened.
    expect(await root.run('xwininfo -root -tree', { DISPLAY: screen.display })).toContain(`("${windowClass}" `);
  });

  test('brings the licences of the libraries in it', async () => {
    const licences = await root.run('cat /usr/lib/sorvanta/THIRD-PARTY-LICENSES');
    // No equals sign may lie between the heading and the licence, which keeps the match from
    // running on across a line of them.
    expect(licences).toMatch(/^@fontsource\/ibm-plex-mono .*\n\n[^=]*SIL OPEN FONT LICENSE/m);
  });

  test('says after an update that the older version still runs, and then starts the new one', async () => {
    // Installs over the running program. The new package lacks a chunk of the MCP server, so the
    // old process fails when it first needs that code and has to say why.
    await install(await nextVersion(await newestPackage()));
    const page = await shownPage();
    await page.getByRole('button', { name: 'Settings', exact: true }).click();
    await page.getByRole('button', { name: 'AI', exact: true }).click();
    await page.getByRole('switch', { name: 'Enable MCP server' }).click({ force: true });
    await page.getByText('Error: Sorvanta was updated while it was running. Close it and start it again.').waitFor();
    // The old version still runs, so this start ends in a dialog instead of a window.
    await launch();
    await vi.waitFor(
      async () => expect(await shownText()).toMatch(/Another version.*still running.*version 99\.0/),
      20_000,
    );
    await closeWindows();
    const newPage = await startFromDesktop();
    await newPage.getByRole('treeitem', { name: 'orders' }).waitFor();
    await closeWindows();
  });

  test.each([
    { problem: 'no browser', environment: { CHROME_PATH: '/nowhere' }, text: 'There is no browser at "/nowhere"' },
    { problem: 'no place to write', environment: { SORVANTA_DATA_DIR: '/etc/passwd/data' }, text: 'cannot be written' },
  ])('says in a dialog that there is $problem', async ({ environment, text }) => {
    // `|| true` keeps the failed start from failing the command. /etc/passwd is a file, so no
    // directory can be made under it.
    await root.run('sorvanta || true', { DISPLAY: screen.display, ...environment });
    expect(await shownText()).toContain(text);
  });

  test('leaves nothing behind but the settings of its user', async () => {
    await root.run('apt-get purge -y -qq sorvanta', QUIET);
    const left = await root.run("find / -xdev -iname '*sorvanta*' -not -path '/proc/*' -not -path '/tmp/*'");
    // No paths at all would become `['']` and not match, so the settings have to be there still.
    expect(
      left
        .trim()
        .split('\n')
        .filter(path => !path.startsWith('/root/.sorvanta')),
    ).toEqual([]);
  });
});

/**
 * Declared down here but used only in hooks, tests and helpers, which run after the whole module
 * has been evaluated.
 */
const QUIET = { DEBIAN_FRONTEND: 'noninteractive' };

async function write(name: string, text: string): Promise<void> {
  await mkdir(dirname(root.path(name)), { recursive: true });
  await writeFile(root.path(name), text);
}

async function newestPackage(): Promise<string> {
  const folder = join(checkout, '.cache/packages');
  const name = (await readdir(folder)).find(file => file.endsWith('_amd64.deb'));
  return join(folder, name ?? 'no package');
}

/** As users do it: the system's own tool brings the browser along. */
async function install(file: string): Promise<void> {
  await writeFile(root.path('tmp/sorvanta.deb'), await readFile(file));
  const command = 'apt-get update -qq && apt-get install -y -qq --no-install-recommends /tmp/sorvanta.deb';
  await root.run(command, QUIET);
}

/** The same package, as if it had been made later: code that the program loads late has other names then. */
async function nextVersion(file: string): Promise<string> {
  const [folder, next] = [root.path('tmp/next'), root.path('tmp/next.deb')];
  execFileSync('dpkg-deb', ['-R', file, folder]);
  for (const name of ['DEBIAN/control', 'usr/lib/sorvanta/package.json']) {
    const text = await readFile(join(folder, name), 'utf8');
    // There is one group, so `$199.0.0` means `$1` followed by 99.0.0: `Version: 1.2.3` becomes
    // `Version: 99.0.0`, and `"version": "1.2.3"` keeps its quotes. Without the `g` flag only the
    // first match changes.
    await writeFile(join(folder, name), text.replace(/(version"?: "?)\d+\.\d+\.\d+/i, '$199.0.0'));
  }
  const chunks = join(folder, 'usr/lib/sorvanta/dist/chunks');
  const late = (await readdir(chunks)).filter(name => name.startsWith('McpHttpServer'));
  for (const name of late) await rm(join(chunks, name));
  execFileSync('dpkg-deb', ['--root-owner-group', '-Zgzip', '-z1', '-b', folder, next], { stdio: 'ignore' });
  await rm(folder, { recursive: true });
  return next;
}

const launch = () =>
  root.run('gio launch /usr/share/applications/sorvanta.desktop >/dev/null 2>&1', {
    DISPLAY: screen.display,
    SORVANTA_BROWSER_ARGUMENTS: '--remote-debugging-port=0',
  });

async function startFromDesktop() {
  await launch();
  return shownPage();
}

async function shownPage() {
  const windows = await vi.waitFor(findWindows, { timeout: 60_000, interval: 200 });
  return windows.pages().find(isShown)!;
}

async function findWindows(): Promise<BrowserContext> {
  const windows = await attachToWindows(root.path('root/.sorvanta'));
  // Throwing makes `waitFor` try again, every 200 ms for up to a minute.
  if (!windows.pages().some(isShown)) throw new Error('The window is not there yet.');
  return windows;
}

/** Processes of the clean system are processes of this one as well. */
const isRunning = () => spawnSync('pgrep', ['-f', '/usr/lib/sorvanta/launch.mjs']).status === 0;

/**
 * `about:blank` has the path `blank` and does not count; a query after the slash does not matter.
 */
const isShown = (page: { url(): string }) => new URL(page.url()).pathname === '/';

async function closeWindows(): Promise<void> {
  // Works also when nothing runs: the failed attach gives `undefined` and the wait ends at once.
  // Otherwise the wait matters, since a start that comes too early would still meet the old
  // process.
  const windows = await attachToWindows(root.path('root/.sorvanta')).catch(() => undefined);
  await windows?.pages().find(isShown)?.close();
  await vi.waitFor(() => expect(isRunning()).toBe(false), 20_000);
}
