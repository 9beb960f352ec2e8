/*
 * Tests the windows of a shell app with a real browser: loading and closing, storage shared
 * between windows, crashed and hanging pages, links that lead outside, colours, and place and
 * size. The tests share `shell` and its window `first`, and open further windows where they need
 * them. They build on each other: extra windows have to be gone again and `first` back at its
 * start address, since later tests count windows or compare that address. The test that quits the
 * shared app therefore comes after those that use it; tests that need other options make an app of
 * their own.
 */
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createShellApp } from '../../../src/shell/desktop/createShellApp';
import { createWindowStateKeeper } from '../../../src/shell/desktop/createWindowStateKeeper';
import type { ShellWindow } from '../../../src/shell/desktop/types';
import { stopEndlessScripts } from '../../../src/shell/desktop/window/stopEndlessScripts';
import { startShellApp, type TestShell } from '../../support/window/startShellApp';

const SIZE = { width: 700, height: 500 };
/**
 * The storage event reaches the other windows of the same origin, not the one that stored, so a
 * changed title shows that the news crossed windows.
 */
const page = `<!doctype html><title>Windows</title>
  <a id="outside" href="https://example.com/a">outside</a>
  <a id="beside" href="https://example.com/d" target="_blank">beside</a>
  <script>addEventListener('storage', event => { document.title = event.newValue; });</script>`;

/** As on a busy machine: loaded, and without a size. */
const late = `<!doctype html><title>Late</title><script>
  // Without a screen nothing shows for it.
  window.resizeTo = () => { document.title = 'Resized'; };
  const size = Object.getOwnPropertyDescriptor(window, 'outerWidth');
  Object.defineProperty(window, 'outerWidth', { configurable: true, get: () => 0 });
  const isSized = new Promise(resolve => addEventListener('load', () => setTimeout(() => {
    Object.defineProperty(window, 'outerWidth', size);
    setTimeout(resolve, 200);
  }, 200)));
</script>`;

let shell: TestShell;
let first: ShellWindow;
const firstEvents: string[] = [];
const opened: unknown[] = [];

beforeAll(async () => {
  shell = await startShellApp({ 'index.html': page, 'late.html': late });
  // Collects the addresses in place of opening them, so that tests can compare them.
  shell.app.services.provide('openExternal', (_page, address) => opened.push(address));
  first = shell.app.createWindow(SIZE);
  // Both listeners are set before `load`, or the events could pass unheard; the first test checks
  // their order.
  first.page.on('document-ready', () => firstEvents.push('document-ready'));
  first.page.on('load-finished', () => firstEvents.push('load-finished'));
  await first.page.load('/');
});
afterAll(() => shell.stop());

async function open(address: string): Promise<ShellWindow> {
  const window = shell.app.createWindow(SIZE);
  await window.page.load(address);
  return window;
}

test('tells when its document can be worked with', async () => {
  await expect.poll(() => firstEvents).toEqual(['document-ready', 'load-finished']);
});

test('windows share what they store and tell each other of it', async () => {
  const second = await open('/?editor=true');
  expect(await second.page.executeJavaScript('location.href')).toBe('http://trial.localhost/?editor=true');
  await second.page.executeJavaScript(`localStorage.setItem('name', 'Ada')`);
  await expect.poll(() => first.page.executeJavaScript('document.title')).toBe('Ada');

  const events: string[] = [];
  second.page.once('destroyed', () => events.push('destroyed'));
  second.once('closed', () => events.push('closed'));
  // The timer lets the script give its answer before the window that runs it is gone.
  await second.page.executeJavaScript('setTimeout(() => window.close())');
  await expect.poll(() => events).toEqual(['destroyed', 'closed']);
  expect(shell.app.windows).toEqual([first]);
});

test('a window keeps its size when its page comes to know it late', async () => {
  const window = await open('/late.html');
  // `outerWidth` stays 0 until 200 ms after the load event, and `isSized` resolves another 200 ms
  // later, which leaves time for an unwanted resize. A call of `resizeTo` would have changed the
  // title to "Resized".
  await window.page.executeJavaScript('isSized');
  expect(await window.page.executeJavaScript('document.title')).toBe('Late');
  window.destroy();
});

test('a window that is destroyed before it is there never appears', async () => {
  const window = shell.app.createWindow(SIZE);
  const load = window.page.load('/');
  // Destroyed in the same turn in which it was created, before the load can have got anywhere.
  // Sending to it afterwards must not throw, while the pending load has to reject instead of
  // waiting forever.
  window.destroy();
  expect(window.isDestroyed()).toBe(true);
  window.page.send('PROFILE_LOADED', 'into nothing');
  await expect(load).rejects.toThrow();
  const session = await first.page.session();
  // The browser may have targets of its own by then, such as the list below its address bar.
  const pages = async () => (await session.send('Target.getTargets')).targetInfos.filter(({ type }) => type === 'page');
  // Only the page of `first` may remain, so this also needs the earlier tests to have closed
  // theirs.
  await expect.poll(async () => (await pages()).length).toBe(1);
});

test('a window can be closed although its page hangs, and a question may stay open for long', async () => {
  const window = await open('/');
  const stops: string[] = [];
  const session = await window.page.session();
  // The limit is 200 ms and the question stays open for 1000 ms, five times as long: a script that
  // waits for the user must not count as endless. The loop further down does, and there `stops`
  // gets its one entry.
  stopEndlessScripts(session, 200, () => stops.push('stopped'));
  const asked = new Promise(resolve => session.once('Page.javascriptDialogOpening', resolve));
  const answer = window.page.executeJavaScript(`confirm('Go on?')`);
  await asked;
  await new Promise(resolve => setTimeout(resolve, 1000));
  await session.send('Page.handleJavaScriptDialog', { accept: true });
  expect([await answer, stops]).toEqual([true, []]);

  // The script is never going to finish, so its promise may reject when the window goes; without
  // the `catch` that would be an unhandled rejection.
  window.page.executeJavaScript('for (;;);').catch(() => {});
  window.close();
  await once(window, 'closed');
  expect(stops).toEqual(['stopped']);
});

test('a page whose process dies is loaded again', async () => {
  const { page } = first;
  const session = await page.session();
  // A global of the old document. Once it is undefined and the shell's own object is there, the
  // page has been loaded afresh and connected again.
  await page.executeJavaScript('isOldPage = true');
  session.send('Page.crash').catch(() => {});
  const look = () => page.executeJavaScript('[typeof isOldPage, typeof __sorvantaShell]').catch(() => undefined);
  await expect.poll(look, { timeout: 10_000 }).toEqual(['undefined', 'object']);
  // `splice(0)` empties the list as it reads it, so this expected error is not left for later.
  expect(shell.errors.splice(0)).toHaveLength(1);
});

test('the developer tools open', async () => {
  first.page.openDevTools();
  const session = await first.page.session();
  const readTargets = async () => (await session.send('Target.getTargets')).targetInfos;
  await expect.poll(async () => (await readTargets()).some(({ url }) => url.startsWith('devtools://'))).toBe(true);
});

test('a page whose process dies while it opens comes to its address all the same', async () => {
  const window = shell.app.createWindow(SIZE);
  const session = await window.page.session();
  // Neither this call nor the crash is awaited, so that the crash hits the page on its way to the
  // address. The load itself may fail; what counts is where the page ends up.
  const load = window.page.load('/?editor=true').catch(() => {});
  session.send('Page.crash').catch(() => {});
  const look = () => window.page.executeJavaScript('location.search').catch(() => undefined);
  await expect.poll(look, { timeout: 10_000 }).toBe('?editor=true');
  await load;
  window.destroy();
  shell.errors.splice(0);
});

test('a page that cannot be loaded says so', async () => {
  await expect(first.page.load('/missing.html')).rejects.toThrow('status 404');
  await expect(first.page.load('http://127.0.0.1:1/')).rejects.toThrow();
  // Later tests expect `first` at its start address.
  await first.page.load('/');
});

test('a page of a trusted server has channels, too', async () => {
  const server = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html').end('<!doctype html><title>Development</title>');
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // Port 0 lets the system choose, so the origin is known only now, and the app that has to trust
  // it can be made only after this.
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // A data directory of its own keeps this app apart from the shared one, which is still running.
  const dataDirectory = join(shell.directory, 'development');
  const app = createShellApp({ ...shell.options, dataDirectory, trustedOrigins: [origin] });
  app.channels.handle('OPEN_IN_BROWSER', () => undefined);
  const window = app.createWindow(SIZE);
  await window.page.load(origin);
  expect(
    await window.page.executeJavaScript(`__sorvantaShell.invoke('OPEN_IN_BROWSER').then(() => document.title)`),
  ).toBe('Development');
  await app.quit();
  server.close();
});

test.each([
  { way: 'a link', code: `document.querySelector('#outside').click()`, address: 'https://example.com/a' },
  { way: 'a mail address', code: `location.href = 'mailto:a@example.com'`, address: 'mailto:a@example.com' },
  {
    way: 'a link for a new window',
    code: `document.querySelector('#beside').click()`,
    address: 'https://example.com/d',
  },
  { way: 'a script', code: `location.href = 'https://example.com/b'`, address: 'https://example.com/b' },
  { way: 'a new window', code: `window.open('https://example.com/c')`, address: 'https://example.com/c' },
])('other sites open outside: $way', async ({ code, address }) => {
  opened.length = 0;
  // The closing 0 becomes the result of the script, in place of what the code gives, such as the
  // window object from `window.open`.
  await first.page.executeJavaScript(`${code}; 0`);
  await expect.poll(() => opened).toEqual([address]);
  expect(await first.page.executeJavaScript('location.href')).toBe('http://trial.localhost/');
});

test('the system changes its colours', async () => {
  const { theme } = shell.app;
  const session = await first.page.session();
  const setColours = (value: string) =>
    session.send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });
  await setColours('light');
  // Waits for light first, so that dark is surely a change and the event has to come.
  await expect.poll(() => theme.prefersDark()).toBe(false);
  const changed = new Promise<void>(resolve => theme.on('changed', resolve));
  await setColours('dark');
  await changed;
  expect(theme.prefersDark()).toBe(true);
});

test('place and size return with the next window', async () => {
  const options = { ...SIZE, file: join(shell.directory, 'window.json') };
  const keeper = createWindowStateKeeper(options);
  expect(keeper.state).toEqual(SIZE);
  keeper.manage(first);
  const session = await first.page.session();
  const { windowId } = await session.send('Browser.getWindowForTarget');
  await session.send('Browser.setWindowBounds', { windowId, bounds: { left: 20, top: 30, width: 600, height: 400 } });
  const state = { x: 20, y: 30, width: 600, height: 400, isMaximized: false };
  // Each look makes a new keeper, so the state must come from the file that the managed one wrote;
  // 600 by 400 cannot come from the defaults, which are 700 by 500.
  await expect.poll(() => createWindowStateKeeper(options).state).toEqual(state);

  const next = shell.app.createWindow(createWindowStateKeeper(options).state);
  await next.page.load('/');
  expect(await next.page.executeJavaScript('[screenX, screenY, outerWidth, outerHeight]')).toEqual([20, 30, 600, 400]);
  next.destroy();
  expect(JSON.parse(await readFile(options.file, 'utf8'))).toEqual(state);
});

test('a new window opens after the last one is closed, and after the program was started again', async () => {
  await first.page.executeJavaScript(`localStorage.setItem('kept', 'yes')`);
  const allClosed = once(shell.app, 'all-windows-closed');
  first.close();
  await allClosed;
  first = await open('/');
  expect(await first.page.executeJavaScript(`localStorage.getItem('kept')`)).toBe('yes');

  await first.page.executeJavaScript(`localStorage.setItem('kept', 'still')`);
  await shell.app.quit();
  expect(shell.app.windows).toEqual([]);
  // Starts with the same options and so the same data directory, which is how the stored value can
  // still be there.
  const again = createShellApp(shell.options);
  const window = again.createWindow(SIZE);
  await window.page.load('/');
  expect(await window.page.executeJavaScript(`localStorage.getItem('kept')`)).toBe('still');
  await again.quit();
});

test('without a browser the user hears what to install', async () => {
  const app = createShellApp({ ...shell.options, browserPath: '/missing/browser' });
  app.createWindow(SIZE);
  // The event carries the reason why no window could open.
  const [problem] = await once(app, 'all-windows-closed');
  expect(problem.message).toContain('There is no browser at "/missing/browser"');
  await app.quit();
});
