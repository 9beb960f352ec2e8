/*
 * Checks that typed text ends up where the user means it: in cells, while notices come and go, in
 * the dialog for a new item and in the item editor. The tests share one shop and one page and
 * address rows by position. Control+S goes through a DevTools session with pressControl, the other
 * keys through Playwright's keyboard. Tests that stage changes just to look at them discard them
 * at the end, since later ones may count or save what is unsaved.
 */
import type { CDPSession, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Shop, startShop } from '../../support/shop';
import { pressControl } from '../../support/window/pressControl';

let shop: Shop;
let page: Page;
let session: CDPSession;

beforeAll(async () => {
  shop = await startShop();
  page = shop.program.page;
  session = await shop.program.windows.newCDPSession(page);
  // Room for every column.
  await page.setViewportSize({ width: 3200, height: 900 });
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('grid').waitFor();
});
afterAll(() => shop?.close());

/**
 * aria-rowindex starts at 1 with the heading row, so the first item, row(1), has index 2.
 */
const row = (number: number) => page.getByRole('grid').locator(`[role=row][aria-rowindex="${number + 1}"]`);
const cell = (number: number, column: string) => row(number).getByRole('button', { name: `Edit ${column}` });
/**
 * Without exact, "Discard" would match "Discard All" as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const notice = (text: string | RegExp) => page.getByRole('region', { name: 'Notifications' }).getByText(text);

/** The numbers of the first rows without a note. */
async function rowsWithoutNote(): Promise<number[]> {
  // Looks at rows 1 to 20. Row numbers are one above the index: the texts "", "x", "" give [1, 3].
  const texts = await Promise.all(Array.from({ length: 20 }, (_, index) => cell(index + 1, 'note').innerText()));
  return texts.flatMap((text, index) => (text === '' ? index + 1 : []));
}

async function storedNote(number: number): Promise<string | undefined> {
  // The key is read from the grid, so both key cells have to display their full text, and both are
  // sent as strings.
  const [customerId, createdAt] = await Promise.all(
    ['customerId', 'createdAt'].map(column => cell(number, column).innerText()),
  );
  const Key = { customerId: { S: customerId! }, createdAt: { S: createdAt! } };
  const { Item } = await shop.colleague.getItem({ TableName: 'orders', Key });
  // A missing note gives undefined, a stored empty text would give "". That is how the first test
  // tells that Enter in an empty cell has stored nothing.
  return Item?.note?.S;
}

test('what is typed into an empty cell is stored, also when Control+S comes before Enter', async () => {
  // Needs three rows without a note among the first twenty. A leftover 0 would point at the
  // heading row.
  const [first = 0, second = 0, third = 0] = await rowsWithoutNote();
  await cell(first, 'note').click();
  await page.keyboard.press('Enter');
  expect(await page.getByText('unsaved change').count()).toBe(0);

  await cell(second, 'note').click();
  await page.keyboard.type('shipped');
  await page.keyboard.press('Enter');
  expect(await cell(second, 'note').innerText()).toBe('shipped');
  await cell(third, 'note').click();
  await page.keyboard.type('blue');
  // "blue" is still in the open editor here. The count of 2 in the notice shows that the save has
  // taken it along with "shipped".
  await pressControl(session, 's');
  await notice('2 / 2 succeeded').waitFor();
  expect(await Promise.all([first, second, third].map(storedNote))).toEqual([undefined, 'shipped', 'blue']);
});

test('notices leave the keyboard in the cell, and go on time after one of them was closed', async () => {
  // A list of maps is displayed as JSON that begins with "[{". Row 3 has to contain one.
  const list = row(3).getByRole('gridcell').filter({ hasText: '[{' });
  await list.click();
  await page.keyboard.press('Control+c');
  await notice('Copied to clipboard!').waitFor();
  await list.dblclick();
  await notice(/^Inline editing of sets/).waitFor();
  // Notices make way for buttons, but not for their own.
  await button('Close notification').last().focus();
  await cell(3, 'status').click();
  // The text is typed in three parts, before a notice is closed, after that, and once all are
  // gone. It adds up to "half and half" only if the editor keeps both its text and the focus
  // throughout.
  await page.keyboard.type('half ');
  // The other notice comes to lie under the resting pointer.
  await button('Close notification').last().click();
  await page.keyboard.type('and ');
  // The remaining notice has to go by itself although the pointer rests on it, which takes longer
  // than the one second that poll usually waits.
  await expect.poll(() => button('Close notification').count(), { timeout: 12_000 }).toBe(0);
  await page.keyboard.type('half');
  await page.keyboard.press('Enter');
  expect(await cell(3, 'status').innerText()).toBe('half and half');
  await page.getByText('1 unsaved change').waitFor();
  await button('Discard All').click();
});

test('what is typed right after "Add item" is the first key of the item', async () => {
  await button('Add item').click();
  const dialog = page.getByRole('dialog', { name: 'Add Item' });
  // Keys typed before the focus has moved into the dialog would go to the grid behind it.
  await expect.poll(() => dialog.evaluate(element => element.contains(document.activeElement))).toBe(true);
  await page.keyboard.type('C-9');
  // The editor is Monaco, which draws its text in .view-lines and spaces as non-breaking ones. \s
  // matches those, a plain space would not.
  await expect.poll(() => dialog.locator('.view-lines').innerText()).toMatch(/"customerId":\s"C-9"/);
  await page.keyboard.press('Escape');
  await button('Discard').click();
});

test('Control+S in the item editor saves that item, and its X asks before typed changes go', async () => {
  const editor = page.getByRole('dialog', { name: 'Edit Item' });
  await cell(4, 'status').click({ modifiers: ['Alt'] });
  await editor.getByRole('radio', { name: 'Form View' }).click();
  const entry = editor.getByRole('treeitem', { name: /^status/ });
  const change = async (text: string) => {
    await entry.hover();
    await entry.getByRole('button', { name: 'Edit value' }).click();
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  };
  await change('packed');
  // The X must ask while there are changes. "Keep Editing" has to bring back the editor with
  // "packed" still in it, as the save that follows stores just that.
  await button('Close Edit Item').click();
  await button('Keep Editing').click();
  await pressControl(session, 's');
  await editor.waitFor({ state: 'detached' });
  expect(await cell(4, 'status').innerText()).toBe('packed');

  await cell(4, 'status').click({ modifiers: ['Alt'] });
  // Form View is not chosen again: the editor is expected to open in the view used last.
  await change('lost');
  // Whoever goes on to the text types there.
  await editor.getByRole('radio', { name: 'JSON View' }).click();
  await page.keyboard.press('Control+A');
  await page.keyboard.type('{"typed": "now"}');
  await expect.poll(() => editor.locator('.view-lines').innerText()).toMatch(/^\{"typed":\s"now"\}$/);
  // Undoing the text of a switch undoes the switch.
  const dynamoJson = editor.getByRole('switch', { name: 'DynamoDB JSON' });
  await editor.getByText('DynamoDB JSON').click();
  // DynamoDB JSON wraps each value in its type, so {"typed": "now"} becomes {"typed": {"S":
  // "now"}}. The "S" tells that the text has been rewritten.
  await expect.poll(() => editor.locator('.view-lines').innerText()).toContain('"S"');
  // The click on the switch took the focus away. Control+Z has to reach the text again.
  await editor.locator('.view-lines').click();
  await page.keyboard.press('Control+Z');
  await expect.poll(() => dynamoJson.isChecked()).toBe(false);
  expect(await dynamoJson.isEnabled()).toBe(true);
  await page.keyboard.press('Escape');
  await button('Discard').click();
  await editor.waitFor({ state: 'detached' });
  // Neither "lost" nor the typed JSON may have survived the discard; the value saved before has
  // to.
  expect(await cell(4, 'status').innerText()).toBe('packed');
});
