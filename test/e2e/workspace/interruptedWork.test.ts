/*
 * Cuts off long-running work on the people table twice over: first by asking the window to close,
 * then by killing the program. The close must raise a question, and the program that starts
 * afterwards must tell which kind of work was interrupted. Both rows share one shop, and the
 * second row works in the page that the restart in the first one returned.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { countPeople, openPeople, startPeopleShop } from '../../support/peopleShop';
import type { Shop } from '../../support/shop';
import { runStatements } from '../../support/window/runStatements';

let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startPeopleShop();
  page = shop.program.page;
  await openPeople(page);
});
afterAll(() => shop?.close());

const changedCount = (attribute: string) => countPeople(shop, `attribute_exists(${attribute})`);

test.each([
  {
    work: 'a script',
    attribute: 'seen',
    text: /during a script for people\. Some of its changes may have been made/,
    begin: async () => {
      await page.getByRole('button', { name: 'Terminal', exact: true }).click();
      await page.getByRole('region', { name: 'Terminal' }).locator('.monaco-editor').click();
      await page.keyboard.press('Control+A');
      const update = "db.update({ TableName, Key: { id }, UpdateExpression: 'SET seen = id' })";
      await page.keyboard.insertText(`async function transform(data) { for (const { id } of data) await ${update} }`);
      await page.keyboard.press('Control+Enter');
    },
  },
  {
    work: 'a batch of statements',
    attribute: 'checked',
    text: /during PartiQL statements for people\. Some of them may have been carried out/,
    begin: () =>
      runStatements(
        page,
        Array.from({ length: 30 }, (_, id) => `UPDATE "people" SET checked=1 WHERE id='${id}'`),
      ),
  },
])('a window asks before it cuts off $work, and the next start tells when the program was killed', async row => {
  // Slowed before the work begins, so that it is still under way when the window is asked to
  // close.
  shop.line.delayMs = 100;
  await row.begin();
  // More than two changes prove that the work has begun. A count below 30 after the kill proves
  // that it was cut off.
  await expect.poll(() => changedCount(row.attribute), { interval: 20 }).toBeGreaterThan(2);
  // Listening starts before the close, or a dialog that opens at once could be missed.
  const question = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  // Dismissing the question keeps the page open, so it is the kill that ends the work.
  await (await question).dismiss();

  shop.program.kill();
  await shop.program.ended;
  shop.line.delayMs = 0;
  expect(await changedCount(row.attribute)).toBeLessThan(30);
  page = await shop.program.restart();
  await openPeople(page);
  await page.getByText(row.text).waitFor();
});
