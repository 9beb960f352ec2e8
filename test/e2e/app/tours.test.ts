/*
 * Takes the two guided tours through the window and checks when each one shows, waits for the
 * other or counts as ended. The tests share one shop and build on each other: the first leaves the
 * `orders` tab in front for the second, and the last restarts the program and replaces `page`.
 * Whether a tour has ended is read from localStorage, where `0` means that it has.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Shop, startShop } from '../../support/shop';

let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startShop();
  page = shop.program.page;
});
afterAll(() => shop?.close());

/**
 * The step counter, such as `1 of 4`, tells a tour from other dialogs.
 */
const tour = () => page.getByRole('dialog').filter({ hasText: /\d of \d/ });
const press = (name: string) => tour().getByRole('button', { name }).click();

async function runTutorial(): Promise<void> {
  await page.keyboard.press('Control+k');
  await page.keyboard.type('Run tutorial');
  await page.keyboard.press('Enter');
}

test('the tutorial explains the window, and the filters when a table is in front, until the user ends it', async () => {
  await page.getByRole('treeitem', { name: 'orders' }).waitFor();
  await runTutorial();
  await tour().getByText('Click here to change your active profile.').waitFor();
  await press('Next');
  // The control in the light can be used, and the next tour waits for the end of this one.
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('grid', { name: 'Items of orders' }).waitFor();
  await tour().getByText('All tables available in the selected profile').waitFor();
  await press('Close');

  const filters = tour().getByText('Use this form to filter results.');
  await filters.waitFor();
  // The new tab takes the table from the front. The tour has to hide without counting as ended,
  // and to be at the same step when the table is back.
  await page.keyboard.press('Control+t');
  await tour().waitFor({ state: 'hidden' });
  await page.getByRole('tab', { name: 'orders' }).click();
  await filters.waitFor();
  await press('Next');
  await tour().getByText("Press 'Enter' or click this button to run a Scan or Query.").waitFor();
  // Using the button does not move the tour on; that still takes Next.
  await page.getByRole('button', { name: /^Scan/ }).first().click();
  await press('Next');
  await tour().getByText('If you want to manipulate results with JS code, use Terminal.').waitFor();
  await press('Next');
  await tour().getByText('You can also generate Query or Scan DynamoDB SDK parameters').waitFor();
  await press('Done');
  await tour().waitFor({ state: 'hidden' });
  const shown = await page.evaluate(() =>
    ['SHOW_TUTORIAL', 'SHOW_QUERY_TUTORIAL'].map(key => localStorage.getItem(key)),
  );
  // The first tour was closed early and the second followed to Done, and both count as ended.
  expect(shown).toEqual(['0', '0']);
});

test('the tour of the filters follows at once, or never when no table is in front', async () => {
  await runTutorial();
  await tour().getByText('Click here to change your active profile.').waitFor();
  await press('Close');
  await tour().getByText('Use this form to filter results.').waitFor();
  await press('Close');

  // Now no table is in front when the first tour ends. That settles the tour of the filters too:
  // its key becomes `0`, and a table opened later does not bring it up.
  await page.keyboard.press('Control+t');
  await runTutorial();
  await tour().getByText('Click here to change your active profile.').waitFor();
  await press('Close');
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('grid', { name: 'Items of orders' }).waitFor();
  expect(await page.evaluate(() => localStorage.getItem('SHOW_QUERY_TUTORIAL'))).toBe('0');
  expect(await tour().count()).toBe(0);
});

test('a tour that was not ended is there again after a restart', async () => {
  // The tests before have ended this tour, so its mark is set back by hand to stand for one that
  // was left open.
  await page.evaluate(() => localStorage.setItem('SHOW_TUTORIAL', '1'));
  page = await shop.program.restart();
  await tour().getByText('Click here to change your active profile.').waitFor();
  await tour()
    .getByText(/^1 of \d$/)
    .waitFor();
});
