/*
 * Presses the program's keys in a real window and checks that they reach the right place: a field,
 * the code editor, the query or the menu. One shop and one page serve all tests, which run in
 * order and inherit what the earlier ones left, such as the open table and the chosen kind of
 * query. Where a key must do nothing, a later visible result shows that it had its chance.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Shop, startShop } from '../../support/shop';
import { pressControl } from '../../support/window/pressControl';

let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startShop();
  page = shop.program.page;
  await page.getByRole('treeitem', { name: 'orders' }).click();
});
// `shop` is still undefined if the start failed, and closing must not hide that error.
afterAll(() => shop?.close());

test('Undo keeps to the field where the user is', async () => {
  const name = page.getByPlaceholder('Attribute name');
  await name.pressSequentially('stat');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Edit status' }).first().click();
  // Neither this Undo nor the next is pressed in the name field: one comes while the status is
  // being edited, the other after Escape has left it. Both must leave "stat" as it is.
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+z');
  expect(await name.inputValue()).toBe('stat');
  await name.focus();
  await page.keyboard.press('Control+z');
  // How much one Undo takes back is up to the browser, so any change will do.
  expect(await name.inputValue()).not.toBe('stat');
});

test('the keys of the program work in a code editor, which keeps its own', async () => {
  await page.getByText('SQL', { exact: true }).click();
  const editor = page.locator('.monaco-editor').first();
  await editor.click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('SELECT 1');
  // Typed at once, while the program would still be told of the first keys.
  await page.keyboard.press('Control+k');
  await page.keyboard.type('x');
  expect(await page.getByRole('combobox', { name: 'Search tables and actions' }).inputValue()).toBe('x');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+f');
  await page.getByRole('textbox', { name: 'Find' }).waitFor();
  // The "x" went to the search and must not be here as well. The editor draws its space as a
  // non-breaking one, which `\s` matches too.
  expect(await editor.locator('.view-lines').innerText()).toMatch(/^SELECT\s1$/);
});

/**
 * A function, as `page` is only set once `beforeAll` has run.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const schemaView = () => page.getByText('Schema', { exact: true });

test('a query can be saved from wherever its tab is', async () => {
  const name = page.getByLabel('Favorite name');
  await page.getByText('Simple', { exact: true }).click();
  // Each round first goes to another place. The first Ctrl+D then asks for a name and the second
  // saves it. The field has to be gone before the next round, which would otherwise fill the old
  // one.
  for (const hide of [button('Toggle filters'), schemaView(), button('Settings')]) {
    await hide.click();
    await page.keyboard.press('Control+d');
    await name.fill('Paid');
    await page.keyboard.press('Control+d');
    await name.waitFor({ state: 'detached' });
  }
});

test('a query that runs again brings its items into view', async () => {
  const grid = page.getByRole('grid', { name: 'Items of orders' });
  for (const hide of [schemaView(), button('Settings')]) {
    await hide.click();
    // Unless the grid is seen to go, the wait after Ctrl+R would be met by the grid that was there
    // before.
    await grid.waitFor({ state: 'hidden' });
    await page.keyboard.press('Control+r');
    await grid.waitFor();
  }
});

test('no page of the browser opens by its key, and none stays open', async () => {
  const browser = await shop.program.windows.browser()!.newBrowserCDPSession();
  const opened: string[] = [];
  browser.on('Target.targetCreated', ({ targetInfo: { type, url } }) => type === 'page' && opened.push(url));
  await browser.send('Target.setDiscoverTargets', { discover: true });
  // Turning discovery on also reports the pages that exist already. They are dropped, so that only
  // later ones count.
  opened.length = 0;
  await pressControl(await shop.program.windows.newCDPSession(page), 'h');
  await browser.send('Target.createTarget', { url: 'chrome://version', newWindow: true });
  const pages = async () => (await browser.send('Target.getTargets')).targetInfos.filter(({ type }) => type === 'page');
  await expect
    .poll(async () => (await pages()).map(({ url }) => new URL(url).hostname))
    .toEqual(['sorvanta.localhost']);
  // The one page is that of `createTarget`. Had Ctrl+H opened the history, there would be two. The
  // poll before has shown that the page was closed again.
  expect(opened).toHaveLength(1);
});

test('the menu greys out what would do nothing, and nothing is done behind a dialog', async () => {
  const session = await shop.program.windows.newCDPSession(page);
  /** The commands of the submenus Table, View and Help that can be chosen now. */
  async function offered(): Promise<string[]> {
    const names: string[] = [];
    for (const submenu of ['t', 'v', 'h']) {
      // F10 opens the menu, the letter goes to the submenu and the arrow opens it. F10 at the end
      // of the round closes it all, so that the next round starts from the same state.
      for (const key of ['F10', submenu, 'ArrowRight']) await page.keyboard.press(key);
      const { nodes } = await session.send('Accessibility.getFullAXTree');
      const entries = nodes.filter(({ role }) => role?.value === 'menuitem').slice(5);
      // An entry without any properties counts as enabled.
      const enabled = entries.filter(({ properties = [] }) => !properties.some(({ name }) => name === 'disabled'));
      // Cuts off the key shown behind a name: "New Tab Ctrl+T" becomes "New Tab".
      names.push(...enabled.map(({ name }) => String(name?.value).replace(/ Ctrl.*/, '')));
      await page.keyboard.press('F10');
    }
    return names;
  }
  const alone = await offered();
  expect(alone).toEqual(expect.arrayContaining(['Re-Execute scan/query', 'Save changes', 'New Tab', 'Run Tutorial']));
  for (const idle of ['Pause scan/query', 'Discard changes', 'Next Tab', 'Close Tab'])
    expect(alone).not.toContain(idle);

  await page.getByRole('button', { name: 'Add item' }).click();
  await page.getByRole('dialog', { name: 'Add Item' }).waitFor();
  // Unlike the check before, this compares the whole list in its order, so a command that stays
  // enabled behind the dialog fails the test.
  expect(await offered()).toEqual([
    'Export',
    'Save changes',
    'Zoom In',
    'Zoom Out',
    'Toggle Dark Mode',
    'Minimize',
    'Open Logs Directory',
  ]);
});
