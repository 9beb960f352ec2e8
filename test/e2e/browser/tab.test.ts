/*
 * Uses the program from a browser tab beside its own window and checks what is special there:
 * files travel as downloads and uploads, scripts are confined, both sides share one state, and
 * unsaved work holds up the end. The tests share one shop and run in order, each starting from
 * what the last one left, which is why several go back to Tables at the end. When a tab is closed
 * and another takes over, `page` is reassigned. Errors of the first tab gather in `problems`, and
 * the last test expects none.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findFreePort } from '../../support/findFreePort';
import { type Shop, startShop } from '../../support/shop';
import { type BrowserMode, prepareBrowserMode } from '../../support/window/browserMode';
import { pressControl } from '../../support/window/pressControl';
import { runStatements } from '../../support/window/runStatements';

let browser: BrowserMode;
let shop: Shop;
let page: Page;
const problems: string[] = [];

beforeAll(async () => {
  browser = await prepareBrowserMode();
  shop = await startShop({ environment: browser.environment });
  await openTab();
});
afterAll(async () => {
  await browser?.close();
  await shop?.close();
});

async function openTab(): Promise<void> {
  page = await browser.open(shop.program);
  // Listeners belong to one page, so the tabs that come from `openAgain` add nothing to this list.
  page.on('console', message => message.type() === 'error' && problems.push(message.text()));
  page.on('pageerror', ({ message }) => problems.push(message));
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByText('Incomplete,').waitFor();
}

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const dialog = (name: string) => page.getByRole('dialog', { name });

async function storedCount(): Promise<number> {
  // Asks the table itself and not the page, so the tests can hold what the tab shows against what
  // is really stored.
  const { Count = 0 } = await shop.colleague.scan({ TableName: 'orders', Select: 'COUNT' });
  return Count;
}

/** Answers the question for a name and gives what the browser then downloads. */
async function download(title: string, answer: string, name?: string) {
  // The wait begins before the click, or a quick download could be over before anyone listens.
  const downloaded = page.waitForEvent('download');
  const question = dialog(title);
  // Without a name the proposed one stays, as in the export of the workspace.
  if (name) await question.getByLabel('File name').fill(name);
  await question.getByRole('button', { name: answer, exact: true }).click();
  const file = await downloaded;
  return { name: file.suggestedFilename(), text: await readFile(await file.path(), 'utf8') };
}

test('a table leaves as a download, and comes back as an upload', async () => {
  await button('Export').click();
  await page.getByRole('menuitem', { name: 'Whole Table to file' }).click();
  await button('Export Table').click();
  const { name, text } = await download('orders', 'Export', 'Bestellungen März');
  expect(name).toBe('Bestellungen März.json');
  const items = JSON.parse(text);
  // The expected number comes from the table, so an export of just the rows loaded in the tab
  // would fall short.
  expect(items).toHaveLength(await storedCount());
  await dialog('Export Table Data').getByText('Table Exported!').waitFor();
  const again = page.waitForEvent('download');
  await button('Download again').click();
  expect((await again).suggestedFilename()).toBe(name);
  await dialog('Export Table Data').getByRole('button', { name: 'Close', exact: true }).click();

  const chooser = page.waitForEvent('filechooser');
  await button('Import').click();
  await page.getByRole('menuitem', { name: 'Import from file' }).click();
  // A copy of an exported item with another `createdAt` counts as a new item and replaces none, so
  // the table grows by exactly one.
  const added = [{ ...items[0], createdAt: 'uploaded' }];
  await (await chooser).setFiles({ name: 'more.json', mimeType: '', buffer: Buffer.from(JSON.stringify(added)) });
  await dialog('Import Wizard')
    .getByText(/^Analyzed/)
    .waitFor();
  await button('Import records').click();
  await page.getByText('1 row imported, 0 failed, 0 skipped.').waitFor();
  await button('Close').click();
  expect(await storedCount()).toBe(items.length + 1);
});

test('the keys of the program work as in its window, and what is typed after them meets what they open', async () => {
  // Nothing waits between the keys and the typing. If the field took the focus late, the first
  // letters of `ord` would be lost or land in the table.
  for (const [keys, field] of [
    ['Control+Shift+F', page.getByPlaceholder('Filter tables')],
    ['Control+k', page.getByRole('combobox', { name: 'Search tables and actions' })],
  ] as const) {
    // The focus starts in a cell each time, because the keys have to work from within the rows.
    await page.getByRole('gridcell').first().click();
    await page.keyboard.press(keys);
    await page.keyboard.type('ord');
    expect(await field.inputValue()).toBe('ord');
    await page.keyboard.press('Escape');
  }
  // From the rows, nothing is taken back that was typed elsewhere.
  const filter = page.getByPlaceholder('Filter tables');
  await filter.pressSequentially('ord');
  await page.getByRole('gridcell').nth(30).click();
  const session = await page.context().newCDPSession(page);
  // The event names the editing command along with the key, so the browser's own undo runs unless
  // the page prevents it. That undo would take `ord` out of the filter although the focus is on a
  // row.
  const undo = { key: 'z', windowsVirtualKeyCode: 90, modifiers: 2, commands: ['undo'] };
  await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...undo });
  expect(await filter.inputValue()).toBe('ord');
  await filter.fill('');
});

test('the workspace leaves as a download, and comes back as an upload', async () => {
  await button('Settings').click();
  expect(await button('Open in browser').count()).toBe(0);
  await button('Export workspace').click();
  const { name, text } = await download('Export workspace', 'Export');
  expect([name, JSON.parse(text).version]).toEqual(['sorvanta-workspace.json', 1]);
  const chooser = page.waitForEvent('filechooser');
  await button('Import workspace').click();
  await (await chooser).setFiles({ name, mimeType: '', buffer: Buffer.from(text) });
  const preview = page.getByRole('region', { name: 'Workspace import preview' });
  await preview.getByText(name).waitFor();
  await button('Tables').click();
});

test('scripts run in the tab without a way to the machine or the network', async () => {
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await button('Terminal').click();
  const terminal = page.getByRole('region', { name: 'Terminal' });
  // The first script reaches for a Node module, the second for the program's own address, so even
  // a request to the same origin has to fail.
  for (const [script, result] of [
    ["const transform = () => require('fs')", 'In browser mode, use db for DynamoDB operations.'],
    ["const transform = () => fetch(location.origin + '/api/session')", 'Failed to fetch'],
  ] as const) {
    // The second script goes into the same editor, so the content is selected and replaced. The
    // text goes in as one piece, without a key press for each letter.
    await terminal.locator('.monaco-editor').click();
    await page.keyboard.press('Control+A');
    await page.keyboard.insertText(script);
    await page.keyboard.press('Control+Enter');
    await terminal.getByText(result).waitFor();
  }
  // The scripts' own.
  problems.length = 0;
  await button('Terminal').click();
});

test('the scheduled exports and the agent server exist once, for the window and the tab', async () => {
  const { page: window } = shop.program;
  await button('Settings').click();
  await button('AI').click();
  // A port picked at run time does not collide with another server on the machine.
  const port = await findFreePort();
  await page.getByLabel('MCP server port', { exact: true }).fill(String(port));
  await button('Apply MCP server port').click();
  // `force` skips Playwright's checks on the element, such as whether another one lies over it.
  await page.getByRole('switch', { name: 'Enable MCP server' }).click({ force: true });
  await page.getByText(`Running at http://127.0.0.1:${port}/mcp`).first().waitFor();
  await window.getByRole('button', { name: 'AI', exact: true }).click();
  await window.getByText(`Running at http://127.0.0.1:${port}/mcp`).first().waitFor();
  // Started in the tab and stopped in the window: each side has to show what the other one did, as
  // there is a single server behind both.
  await window.getByRole('switch', { name: 'Enable MCP server' }).click({ force: true });
  await page.getByText('Stopped').first().waitFor();

  const directory = shop.program.home.path('exports');
  await button('S3 Imports and Exports').click();
  await button('New schedule').click();
  await page.getByLabel('Export directory').fill(directory);
  await page.keyboard.press('Enter');
  await page.getByText('Never run').waitFor();
  await window.getByRole('button', { name: 'S3 Imports and Exports', exact: true }).click();
  await window.getByText('Never run').waitFor();
  // Crosswise again: the schedule was made in the tab, is run from the window, and its result is
  // read in the tab.
  await window.getByRole('button', { name: /^Run/ }).first().click();
  await page.getByText(/^OK .* items\)$/).waitFor();
  await button('Tables').click();
});

test('the window and the tab add to one list of excluded regions, which both know after a reload', async () => {
  // Both sides add a region before either reloads, so neither has been reloaded with the other's
  // entry when it writes. Storing one side's whole list over the other's would lose a region.
  const pages = [
    { opened: shop.program.page, excluded: 'us-west-1' },
    { opened: page, excluded: 'sa-east-1' },
  ];
  for (const { opened, excluded } of pages) {
    // The test before left the window in its settings but took the tab back to the tables, so the
    // two start from different places.
    const isOpen = await opened.getByRole('navigation', { name: 'Settings sections' }).isVisible();
    if (!isOpen) await opened.getByRole('button', { name: 'Settings', exact: true }).click();
    await opened.getByRole('button', { name: 'General', exact: true }).click();
    await opened.getByRole('combobox', { name: 'Add to Excluded regions' }).fill(excluded);
    await opened.getByRole('option', { name: excluded }).click();
    await opened.keyboard.press('Escape');
  }
  for (const { opened } of pages) {
    await opened.getByRole('button', { name: 'Reload profiles', exact: true }).click();
    // Both regions are looked for on both sides, four checks in all.
    for (const { excluded } of pages) await opened.getByRole('button', { name: `Remove ${excluded}` }).waitFor();
  }
  await button('Tables').click();
});

test('the program does not end with unsaved changes in the tab before the user has agreed', async () => {
  const { page: window, windows } = shop.program;
  await button('Edit status').first().dblclick();
  await page.keyboard.type('lost');
  await page.keyboard.press('Enter');
  await page.getByText('1 unsaved change').waitFor();
  // The user turns to the window. Without a screen the tab keeps the focus.
  await page.evaluate(() => void dispatchEvent(new Event('blur')));
  await window.getByRole('button', { name: 'Settings', exact: true }).click();
  const session = await windows.newCDPSession(window);
  // Each name is the type of dialog that this way of closing has to bring up, and it is compared
  // with the real one below.
  const closing = {
    confirm: () => pressControl(session, 'q'),
    beforeunload: () => window.close({ runBeforeUnload: true }),
  };
  for (const [kind, close] of Object.entries(closing)) {
    const asked = window.waitForEvent('dialog');
    // Not awaited, because closing may not settle until the question is answered further down. A
    // rejection is ignored, since only the question matters here.
    close().catch(() => {});
    const question = await asked;
    expect(question.type()).toBe(kind);
    // Declining keeps the program running for the second way of closing and for the tests that
    // follow.
    await question.dismiss();
  }
  await button('Discard All').click();
});

test('a second tab is turned away, and has its turn when the first is closed', async () => {
  const first = page;
  const second = await browser.openAgain();
  const notice = second.getByRole('dialog', { name: 'Sorvanta is disconnected' });
  await notice.getByText('Sorvanta is already open in another tab. Close that tab and reconnect.').waitFor();
  expect(second.url()).not.toContain('connect');
  // The tab that was there first has to go on working while the second one is turned away.
  await first.getByRole('treeitem', { name: 'orders' }).click();
  await first.close();
  await notice.getByRole('button', { name: 'Reconnect' }).click();
  await second.getByRole('treeitem', { name: 'orders' }).click();
  await second.getByRole('gridcell').first().waitFor();
  // The old page is closed, and the next test goes on with whatever `page` holds.
  page = second;
});

test('a tab asks before it goes in the middle of statements, and the next one tells of them', async () => {
  // The customer stays the same and `createdAt` varies, so thirty calls give thirty different
  // items.
  const insert = (no: number) => `INSERT INTO orders VALUE {'customerId': 'C-0', 'createdAt': '${no}'}`;
  // The delay keeps the statements busy while the tab is closed. Run one after another, thirty
  // times 200 ms would take six seconds.
  shop.line.delayMs = 200;
  await runStatements(
    page,
    Array.from({ length: 30 }, (_, no) => insert(no)),
  );
  // With `runBeforeUnload` the page may ask before it goes, and `close` does not wait for the end.
  // The tab is gone only after the question has been accepted.
  const question = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  await (await question).accept();
  shop.line.delayMs = 0;
  page = await browser.openAgain();
  await page.getByText(/during PartiQL statements for orders/).waitFor();
  await page.getByRole('treeitem', { name: 'orders' }).click();
});

test('a tab that goes in the middle of a save loses nothing of it', async () => {
  await page.getByText('Incomplete,').waitFor();
  const total = await storedCount();
  // Slows the save down enough for the tab to be closed before it is through.
  shop.line.delayMs = 10;
  // A click opens nothing while rows are just being replaced.
  await page.locator('[role=gridcell][tabindex="0"]').focus();
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+Delete');
  // The comma is optional because the grouping of thousands depends on the locale.
  await page.getByText(/^1,?000 unsaved changes/).waitFor();
  await page.keyboard.press('Control+s');
  // More than 50 deletions must have reached the table, so the save is under way: from 3,000 items
  // the count has to fall below 2,950. The short interval lets the close come long before all
  // 1,000 are done.
  await expect.poll(storedCount, { interval: 20, timeout: 15_000 }).toBeLessThan(total - 50);
  // Closed without `runBeforeUnload`, so no question holds the tab back. The deletions still to
  // come have to be carried out without it, which the final count of exactly 1,000 fewer shows.
  await page.close();
  shop.line.delayMs = 0;
  const next = await browser.openAgain();
  await next.getByText(/^1,?000 of 1,?000 changes of orders were saved/).waitFor();
  expect(await storedCount()).toBe(total - 1000);
  expect(problems).toEqual([]);
});
