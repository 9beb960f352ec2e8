import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createPeople } from '../../support/createPeople';
import { type Shop, startShop } from '../../support/shop';

const TableName = 'people';

let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startShop({ fill: createPeople });
  await openPeople(shop.program.page);
});
afterAll(() => shop?.close());

const button = (name: string) => page.getByRole('button', { name, exact: true });
const openHistory = () => page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();

/** What the page says of changes that an earlier one has made. */
async function savesTold(): Promise<string[]> {
  const notices = await page.getByLabel('Notifications').locator('> *').allInnerTexts();
  return notices.filter(text => text.includes('change'));
}

async function openPeople(opened: Page): Promise<void> {
  page = opened;
  page.setDefaultTimeout(15_000);
  await page.getByRole('treeitem', { name: TableName }).click();
  await page.getByRole('gridcell').first().waitFor();
}

async function storedCount(FilterExpression?: string): Promise<number> {
  const { Count = 0 } = await shop.colleague.scan({ TableName, FilterExpression });
  return Count;
}
const checkedCount = () => storedCount('attribute_exists(checked)');

async function checkAll(): Promise<void> {
  await page.getByRole('gridcell').first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Bulk edit all matching...' }).click();
  await page.getByLabel('Path of row 1').fill('checked');
  await button('Apply to all matching').click();
  await page.getByText('30 updated').waitFor();
  await button('Close').last().click();
}

test('what was told and cleared does not come back with the next page', async () => {
  await checkAll();
  await openHistory();
  await button('Undo last (30 items)').click();
  await page.getByText('30 changes reverted.').waitFor();
  await button('Clear').click();
  // Nobody is as fast as a test.
  await page.waitForTimeout(1000);
  await page.reload();
  await openPeople(page);
  await openHistory();
  await page.getByText('No changes recorded yet').waitFor();
  expect(await savesTold()).toEqual([]);
  await button('Close').last().click();
});

test('when the program is killed during an undo of many, the next start tells of it in one sentence', async () => {
  await checkAll();
  await openHistory();
  shop.line.delayMs = 150;
  await button('Undo last (30 items)').click();
  await expect.poll(checkedCount, { interval: 20 }).toBeLessThan(20);
  shop.program.kill();
  await shop.program.ended;
  shop.line.delayMs = 0;
  await openPeople(await shop.program.restart());
  await page.getByText('during an undo').waitFor();
  const [text = '', ...others] = await savesTold();
  expect(others).toEqual([]);
  const [, undone, inDoubt] =
    text.match(/(\d+) of 30 changes of people were undone.* (\d+) changes had no answer/) ?? [];
  const remaining = await checkedCount();
  expect(remaining).toBeLessThanOrEqual(30 - Number(undone));
  expect(remaining).toBeGreaterThanOrEqual(30 - Number(undone) - Number(inDoubt));
  await openHistory();
  await page.getByText(`${30 + Number(undone)} entries, 30 undoable`).waitFor();
  await button('Close').last().click();
});

test('a page that is loaded anew during a save tells once how many changes were saved', async () => {
  await page.getByRole('button', { name: 'Edit id' }).first().click();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+Delete');
  await page.getByText('30 unsaved changes').waitFor();
  shop.line.delayMs = 700;
  await button('Save Changes').click();
  await expect.poll(storedCount, { interval: 20 }).toBeLessThan(30);
  page.once('dialog', dialog => dialog.accept());
  await page.reload();
  await page.getByRole('treeitem', { name: TableName }).click();
  await page.getByText('30 of 30 changes of people were saved').waitFor();
  expect(await savesTold()).toHaveLength(1);
  await openHistory();
  await button('Undo last (30 items)').waitFor();
});
