/*
 * Opens an order in a window of its own and checks how that window and the main one depend on each
 * other: unsaved text, questions before closing, the theme, and a restart. The tests share one
 * program and go through openItemWindow, which sends the same message each time. The restart
 * stands in the last test because it replaces the main page that the others use.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { EditorData } from '../../../src/shared/protocol/windows';
import { normalizeItem } from '../../../src/shared/values';
import type { Program } from '../../support/program';
import { ordersTable } from '../../support/samples/orders';
import { type Shop, shopRegion, startShop } from '../../support/shop';
import { pressControl } from '../../support/window/pressControl';

/**
 * A new window has to load before its title is right, so these waits get up to 30 seconds.
 */
const patience = { timeout: 30_000 };
let shop: Shop;
let program: Program;

beforeAll(async () => {
  shop = await startShop();
  program = shop.program;
});
afterAll(() => shop?.close());

/** Asks for the first order in a window of its own, as the menu of the grid does. */
async function openItemWindow(): Promise<Page> {
  const { KeySchema: keySchema, AttributeDefinitions: attributeDefinitions } = ordersTable.definition;
  const data = {
    item: JSON.stringify(normalizeItem(ordersTable.items[0]), undefined, 2),
    tablePath: `shop#${shopRegion}#orders`,
    tabKey: '',
    keySchema,
    attributeDefinitions,
    opened: { at: Date.now(), isWhole: true },
  } as EditorData;
  // The wait for the new page is set up before the message is sent, so that a window that opens
  // quickly is not missed.
  const opened = program.windows.waitForEvent('page');
  // The data is handed over as an argument because the function runs in the page, where the
  // variables of this test do not exist.
  await program.page.evaluate(data => window.__sorvantaShell?.send('EDIT_ITEM_IN_A_NEW_WINDOW', data), data);
  return opened;
}

/** Does what the page, or the browser for it, asks about first. The user thinks better of it. */
async function changeMind(page: Page, act: () => Promise<unknown>): Promise<string> {
  // The act is started but not awaited until the dialog is answered. An action that opens a dialog
  // can hang until somebody handles it, and awaiting it first would then block the test.
  const asked = page.waitForEvent('dialog');
  const acted = act();
  const question = await asked;
  await question.dismiss();
  await acted;
  return question.type();
}

test('a nested value that is changed in a window of its own is not lost, and waits in the main window', async () => {
  const { page } = program;
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('grid', { name: 'Items of orders' }).waitFor();

  const editor = await openItemWindow();
  await expect.poll(() => editor.title(), patience).toBe('Edit Item (orders)');
  await editor.getByRole('radio', { name: 'Form View' }).click();
  const quantity = editor.getByRole('treeitem', { name: /^quantity/ }).first();
  await quantity.hover();
  await quantity.getByRole('button', { name: 'Edit value' }).click();
  await editor.keyboard.type('77');
  // The type tells who asks: 'beforeunload' comes from the browser when the window closes,
  // 'confirm' from a script of the main page when the program is to quit. Both are dismissed, so
  // both windows live on with the typed 77.
  expect(await changeMind(editor, () => editor.close({ runBeforeUnload: true }))).toBe('beforeunload');
  const session = await program.windows.newCDPSession(page);
  expect(await changeMind(page, () => pressControl(session, 'q'))).toBe('confirm');

  // Questions are recorded and accepted, so an unexpected one shows up in the comparison below
  // instead of holding up the close.
  const questions: string[] = [];
  editor.on('dialog', question => {
    questions.push(question.type());
    return question.accept();
  });
  const closed = editor.waitForEvent('close');
  await pressControl(await program.windows.newCDPSession(editor), 's');
  await closed;
  expect(questions).toEqual([]);

  await page.getByText('1 unsaved change').waitFor();
  // Saving in the item's window only hands the change to the main window. Neither a PutItem nor an
  // UpdateItem may have reached the server yet.
  expect(shop.server.calls.filter(({ operation }) => /^(Put|Update)Item$/.test(operation))).toEqual([]);
});

test('an open window of an item takes on the theme that the main window changes to', async () => {
  const editor = await openItemWindow();
  await expect.poll(() => editor.title(), patience).toBe('Edit Item (orders)');
  const isDark = () => editor.evaluate(() => document.documentElement.classList.contains('dark-mode'));
  // The test compares with the theme it found, so it holds whether the program starts dark or
  // light.
  const wasDark = await isDark();
  await program.page.keyboard.press('Control+k');
  await program.page.keyboard.type('Toggle dark mode');
  await program.page.keyboard.press('Enter');
  await expect.poll(isDark).toBe(!wasDark);
  await editor.close();
});

test('text that was typed in a window of its own is told when it went with the program', async () => {
  const editor = await openItemWindow();
  await expect.poll(() => editor.title(), patience).toBe('Edit Item (orders)');
  await editor.getByRole('textbox', { name: 'Item JSON' }).focus();
  await editor.keyboard.type('Text');
  // The browser writes what it remembers a little later.
  await new Promise(resolve => setTimeout(resolve, 1000));
  // The window is still open with its unsaved text at this point, and the new main page has to
  // report the loss.
  const page = await program.restart();
  await page.getByText("it lost text that was typed in an item's own window").waitFor(patience);
});
