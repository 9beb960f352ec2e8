/*
 * Interrupts a save or a bulk edit by closing, killing or reloading, and checks that the program
 * afterwards knows what has reached the table. shop.line.delayMs slows the work down so that there
 * is a middle to hit, and goes back to 0 once the interruption has happened. The result is judged
 * by two counts: storedCount() asks the table itself, historyCount() reads what the program has
 * recorded. Each test gets a shop of its own, as most of them end the program.
 */
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { countOf, formatCount } from '../../../src/shared/text/countOf';
import { type Shop, startShop } from '../../support/shop';
import { processesOf } from '../../support/window/processesOf';

let shop: Shop;
let page: Page;
/**
 * Number of items before anything is changed. The expectations are worked out from it.
 */
let total: number;

beforeEach(async () => {
  shop = await startShop();
  total = await storedCount();
  await openOrders(shop.program.page);
  await page.getByText('Incomplete,').waitFor();
});
afterEach(async () => {
  await shop.close();
});

async function openOrders(opened: Page): Promise<void> {
  // A restart brings a new page. The helpers use this variable, so they would go on with the old
  // page if a restart did not pass through here.
  page = opened;
  await page.getByRole('treeitem', { name: 'orders' }).click();
}

async function storedCount(FilterExpression?: string): Promise<number> {
  const { Count = 0 } = await shop.colleague.scan({ TableName: 'orders', Select: 'COUNT', FilterExpression });
  return Count;
}

/** Resolves as soon as some of the 1,000 loaded rows are gone from the table. */
async function beginToDeleteAll(): Promise<void> {
  shop.line.delayMs = 10;
  await page.getByRole('button', { name: 'Edit status' }).first().click();
  // Closes the editor that the click has opened. Control+a then selects the rows and not the text
  // of a cell.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+Delete');
  await page.getByText('1,000 unsaved changes').waitFor();
  await page.getByRole('button', { name: 'Save Changes' }).click();
  // At least 51 items have to be gone: with a total of 1,200, the wait ends below 1,150. That
  // leaves most of the 1,000 deletions still to come.
  await expect.poll(storedCount, { interval: 20, timeout: 15_000 }).toBeLessThan(total - 50);
}

/**
 * The bulk edit gives each item the attribute "checked", so the number of items that have it is
 * the number updated so far.
 */
const updatedCount = () => storedCount('attribute_exists(checked)');

/** Resolves in the middle of a bulk edit. */
async function beginToUpdateAll(): Promise<void> {
  shop.line.delayMs = 10;
  await page.getByRole('gridcell').first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Bulk edit all matching...' }).click();
  await page.getByLabel('Path of row 1').fill('checked');
  await page.getByRole('button', { name: 'Apply to all matching' }).click();
  await expect.poll(updatedCount, { interval: 20 }).toBeGreaterThan(50);
}

async function historyCount(): Promise<number> {
  await page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();
  const text = await page.getByText(/^[\d,]+ entr(y|ies), [\d,]+ undoable$/).innerText();
  // parseInt stops at the first character that is no digit, so the comma has to go first: "1,200
  // entries, ..." becomes "1200 entries, ..." and gives 1200. Removing one comma is enough below a
  // million.
  return Number.parseInt(text.replace(',', ''), 10);
}

test('a window that closes finishes the save under way, and the next start tells of it', async () => {
  await beginToDeleteAll();
  await page.close();
  shop.line.delayMs = 0;
  // The program ends only after the save under way is complete, so all 1,000 loaded items are gone
  // by then.
  expect(await shop.program.ended).toBe(0);
  expect(await storedCount()).toBe(total - 1000);

  await openOrders(await shop.program.restart());
  await page.getByText('1,000 of 1,000 changes of orders were saved,').waitFor();
  expect(await historyCount()).toBe(1000);
});

test.each(['program', 'browser'])(
  'when the %s is killed in the middle of a save, the next start knows what was saved',
  async victim => {
    await beginToDeleteAll();
    if (victim === 'program') shop.program.kill();
    else process.kill((await processesOf(`--user-data-dir=${shop.program.home.dataDirectory}`))[0]!, 'SIGKILL');
    await shop.program.ended;
    shop.line.delayMs = 0;

    await openOrders(await shop.program.restart());
    const deleted = total - (await storedCount());
    await page
      .getByText(victim === 'program' ? 'Sorvanta ended during a save.' : `of 1,000 changes of orders were saved`)
      .waitFor();
    // What was on its way when the program was killed has no answer.
    expect(deleted - (await historyCount())).toBeLessThanOrEqual(victim === 'program' ? 8 : 0);
  },
);

test('a page that is loaded anew in the middle of a bulk edit knows in the end all that was updated', async () => {
  await beginToUpdateAll();
  // Registered before the reload, since the page may ask before it is left in the middle of the
  // work.
  page.on('dialog', dialog => dialog.accept());
  await page.reload();
  shop.line.delayMs = 0;
  await openOrders(page);
  // The bulk edit covers every matching item, not just the loaded rows, and has to run to its end
  // although the page that started it was reloaded.
  await page.getByText(`${formatCount(total)} of ${countOf(total, 'change')} of orders were saved`).waitFor();
  expect(await updatedCount()).toBe(total);
  expect(await historyCount()).toBe(total);
  await page.getByRole('button', { name: `Undo last (${countOf(total, 'item')})` }).click();
  await page.getByText(`${countOf(total, 'change')} reverted.`).waitFor({ timeout: 60_000 });
  expect(await updatedCount()).toBe(0);
});

test('when the program is killed in the middle of a bulk edit, the next start names the items in doubt', async () => {
  await beginToUpdateAll();
  shop.program.kill();
  await shop.program.ended;
  shop.line.delayMs = 0;
  await openOrders(await shop.program.restart());
  await page.getByText('had no answer yet and may or may not be saved').waitFor();
  const inDoubt = (await updatedCount()) - (await historyCount());
  // The history must not claim more than the table holds, and at most 8 updates may have been on
  // their way without an answer.
  expect(inDoubt).toBeGreaterThanOrEqual(0);
  expect(inDoubt).toBeLessThanOrEqual(8);
});
