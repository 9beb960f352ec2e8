/*
 * Runs the whole program against a table server and checks that its windows and what they store
 * survive reloads, second starts, restarts and a browser that is told to end. Most tests share one
 * program and run in order. Closing the main window or restarting gives `program.page` a new page,
 * so it is read afresh and sessions are made anew instead of being kept. `askBackend` serves as
 * the sign of life: it answers only if both the page and the backend do.
 */
import { readFile } from 'node:fs/promises';
import type { CDPSession, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { EditorData } from '../../../src/shared/protocol/windows';
import { localProfile } from '../../support/home';
import { type Program, startProgram } from '../../support/program';
import { startTableServer, type TableServer } from '../../support/tableServer';
import { pressControl } from '../../support/window/pressControl';
import { processesOf } from '../../support/window/processesOf';

const patience = { timeout: 30_000 };
let server: TableServer;
let program: Program;

beforeAll(async () => {
  server = await startTableServer();
  program = await startProgram({ config: localProfile('shop', server.url) });
});
afterAll(async () => {
  await program?.stop();
  await server?.close();
});

const sessionOf = (page: Page): Promise<CDPSession> => program.windows.newCDPSession(page);

/** Gives the page's answer from the backend: that nothing is stored. */
const askBackend = (page: Page) =>
  page.evaluate(() => window.__sorvantaShell?.invoke('READ_SECRET', { name: 'openaiApiKey' }));

async function openEditor(item: string): Promise<Page> {
  const data: EditorData = {
    item,
    tablePath: 'shop#eu-west-1#orders',
    tabKey: '',
    keySchema: [],
    attributeDefinitions: [],
    opened: { at: 0, isWhole: true },
  };
  // The wait begins before the message is sent, as the window could otherwise open unnoticed.
  const opened = program.windows.waitForEvent('page');
  await program.page.evaluate(data => window.__sorvantaShell?.send('EDIT_ITEM_IN_A_NEW_WINDOW', data), data);
  const editor = await opened;
  // The title names the table, so it shows that the data has reached the new window.
  await expect.poll(() => editor.title(), patience).toBe('Edit Item (orders)');
  return editor;
}

test('the window answers, also after it was reloaded', async () => {
  const { page } = program;
  expect(await page.title()).toBe('Sorvanta');
  expect(await askBackend(page)).toEqual({ isProtected: true });
  await page.reload();
  expect(await askBackend(page)).toEqual({ isProtected: true });
});

test('Ctrl+W closes a tab and not the window', async () => {
  const { page } = program;
  const tabs = page.getByRole('tab');
  const session = await sessionOf(page);
  // The keys are pressed only once the page has drawn its content and can react to them.
  await page.getByText('No table selected').waitFor();
  await pressControl(session, 't');
  // The count goes from 0 to 2, as the bar appears together with the second tab.
  await expect.poll(() => tabs.count(), patience).toBe(2);
  await pressControl(session, 'w');
  // A single tab needs no bar.
  await expect.poll(() => tabs.count(), patience).toBe(0);
  // Now only one tab is left. Had this closed the window, the page could no longer answer.
  await pressControl(session, 'w');
  expect(await askBackend(page)).toEqual({ isProtected: true });
});

test('an item window gets its item again after it was reloaded', async () => {
  const editor = await openEditor('{"id": "1"}');
  // The address carries no item, so after the reload the window has to get it from elsewhere.
  expect(editor.url()).toMatch(/\?editor=true$/);
  await editor.reload();
  await expect.poll(() => editor.title(), patience).toBe('Edit Item (orders)');
  await editor.close();
});

test('a second start brings a minimised window back', async () => {
  // Nothing minimises windows on a bare screen; without any screen the browser does it itself.
  const hidden = await startProgram({
    environment: { SORVANTA_BROWSER_ARGUMENTS: '--headless=new --remote-debugging-port=0' },
  });
  const session = await hidden.windows.newCDPSession(hidden.page);
  const { windowId } = await session.send('Browser.getWindowForTarget');
  const readState = async () => (await session.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
  await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });
  // The window changes its state some time after the command. Without this wait, "normal" could be
  // read below before it was ever minimised.
  await expect.poll(readState, patience).toBe('minimized');
  expect(await hidden.startAgain()).toBe(0);
  await expect.poll(readState, patience).toBe('normal');
  await hidden.stop();
});

test('a second start opens the main window anew when only an item window is left', async () => {
  const editor = await openEditor('{"id": "2"}');
  // The item window stays open and keeps the program running, so the second start finds it and has
  // to open a main window.
  await program.page.close();
  const opened = program.windows.waitForEvent('page');
  expect(await program.startAgain()).toBe(0);
  await opened;
  await expect
    .poll(async () => askBackend(program.page).catch(() => undefined), patience)
    .toEqual({ isProtected: true });
  // The new main window must not replace the item window.
  expect(editor.isClosed()).toBe(false);
  await editor.close();
});

test('the window returns to its place after a restart', async () => {
  const bounds = { left: 140, top: 90, width: 900, height: 640 };
  const readBounds = async () => {
    const session = await sessionOf(program.page);
    return (await session.send('Browser.getWindowForTarget')).bounds;
  };
  const session = await sessionOf(program.page);
  const { windowId } = await session.send('Browser.getWindowForTarget');
  await session.send('Browser.setWindowBounds', { windowId, bounds });
  // The file may not exist yet. An empty text then lets the poll go on instead of failing.
  const kept = () => readFile(program.home.path('.sorvanta', 'window-state.json'), 'utf8').catch(() => '');
  // The place is written some time after the window has moved, and a restart before that could
  // bring back the old one.
  await expect.poll(kept, patience).toContain('"width":900');
  await program.restart();
  // The browser also reports the state of the window, so only the four given values are compared.
  expect(await readBounds()).toMatchObject(bounds);
});

test.each(['kept', 'kept again', 'kept once more'])(
  'what a busy page stores when it goes is there after the program was ended, whatever the page would ask: %s',
  async text => {
    const { page } = program;
    // Browsers let a page ask before it is left only after the user has done something in it, so
    // without this click `beforeunload` would have no effect.
    await page.mouse.click(5, 300);
    await page.evaluate(text => {
      // The text is stored only when the page goes, so it is lost if the browser is ended before
      // the page could run this. The timer keeps the page busy for 350 ms at a time with short
      // gaps, and `beforeunload` asks to stay; neither may stop the restart or cost the text.
      addEventListener('pagehide', () => localStorage.setItem('last', text));
      addEventListener('beforeunload', event => event.preventDefault());
      setInterval(() => {
        for (const end = Date.now() + 350; Date.now() < end; );
      }, 50);
    }, text);
    const restarted = await program.restart();
    // Each round stores another text under the same key, so what an earlier round left can't pass
    // for it.
    expect(await restarted.evaluate(() => localStorage.getItem('last'))).toBe(text);
  },
);

test('what a page has stored is kept when the system ends the browser itself, as it may at log-out', async () => {
  await program.page.evaluate(() => localStorage.setItem('last', 'also kept'));
  // The browser writes storage to the disk with some delay, and this gives it the time before it
  // is told to end.
  await new Promise(resolve => setTimeout(resolve, 2000));
  const [browser] = await processesOf(program.home.dataDirectory);
  process.kill(browser!, 'SIGTERM');
  // The restart must wait until the program has noticed the end of its browser and ended too.
  await program.ended;
  const restarted = await program.restart();
  expect(await restarted.evaluate(() => localStorage.getItem('last'))).toBe('also kept');
});
