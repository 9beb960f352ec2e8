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

async function openPeople(opened: Page): Promise<void> {
  page = opened;
  page.setDefaultTimeout(15_000);
  await page.getByRole('treeitem', { name: TableName }).click();
  await page.getByRole('grid', { name: `Items of ${TableName}` }).waitFor();
}

async function changedCount(attribute: string): Promise<number> {
  const FilterExpression = `attribute_exists(${attribute})`;
  const { Count = 0 } = await shop.colleague.scan({ TableName, FilterExpression });
  return Count;
}

test.each([
  {
    work: 'a script',
    attribute: 'seen',
    text: /during a script for people\. Some of its changes may have been made/,
    begin: async () => {
      await button('Terminal').click();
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
    begin: async () => {
      await page.getByRole('radio', { name: 'SQL', exact: true }).click();
      await page
        .getByRole('textbox', { name: /SQL|PartiQL/ })
        .first()
        .focus();
      await page.keyboard.press('Control+A');
      const statements = Array.from({ length: 30 }, (_, id) => `UPDATE "people" SET checked=1 WHERE id='${id}'`);
      await page.keyboard.insertText(statements.join(';\n'));
      await page.keyboard.press('Control+Enter');
      await button('Run 30 statements').click();
    },
  },
])('a window asks before it cuts off $work, and the next start tells when the program was killed', async row => {
  shop.line.delayMs = 100;
  await row.begin();
  await expect.poll(() => changedCount(row.attribute), { interval: 20 }).toBeGreaterThan(2);
  const question = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  await (await question).dismiss();

  shop.program.kill();
  await shop.program.ended;
  shop.line.delayMs = 0;
  expect(await changedCount(row.attribute)).toBeLessThan(30);
  await openPeople(await shop.program.restart());
  await page.getByText(row.text).waitFor();
});
