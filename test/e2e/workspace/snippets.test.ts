/*
 * Sets up one query on the orders table, opens the code dialog, and copies the generated program
 * in each language. Where the machine has the tools, the program is run against the shop's server,
 * and the request it sends is compared with the one the query on the screen sent. The tests share
 * the dialog that beforeAll leaves open, and each chooses its own language.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Shop, startShop } from '../../support/shop';
import { missingFor, snippetRunner } from '../../support/snippets/toolchains';

const languages = [
  'Javascript',
  'Typescript',
  'Typescript (AWS SDK v3)',
  'Python',
  'Golang (AWS-SDK v2)',
  'Golang',
  'Rust',
  'C# (.NET AWS SDK v3)',
  'Bash (CLI)',
];
let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startShop();
  page = shop.program.page;
  // Without these permissions the browser may refuse the page access to the clipboard that
  // copiedCode needs.
  await shop.program.windows.grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('grid').waitFor();
  await page.getByRole('combobox', { name: 'Attribute name' }).click();
  await page.keyboard.type('customer');
  await page.getByRole('option', { name: 'customerId' }).waitFor();
  await page.keyboard.press('Tab');
  await page.getByRole('textbox', { name: 'Attribute value' }).fill('C-1001');
  await page.keyboard.press('Enter');
  await page.getByText(/^Fetched 5,/).waitFor();
  await page.getByRole('button', { name: 'Codegen' }).click();
  // The copied code has to call its own query, or running it would send nothing to the server.
  await page.getByText('Include Example Invocation').click();
});
afterAll(() => shop?.close());

/** The text on the clipboard once the dialog has put its newest code there. */
async function copiedCode(): Promise<string> {
  const clipboardText = () => page.evaluate(() => navigator.clipboard.readText());
  // Emptied first, so that code copied for an earlier language is not taken for the new one.
  await page.evaluate(() => navigator.clipboard.writeText(''));
  await expect
    .poll(async () => {
      // Pressed again on each poll, until the dialog has code to copy.
      await page.getByRole('button', { name: 'Copy to clipboard' }).click();
      return clipboardText();
    })
    .not.toBe('');
  return clipboardText();
}

test.for(languages)(
  'the query on the screen is copied as a program in %s that finds the same items',
  async (language, { skip }) => {
    await page.getByLabel('Language').selectOption(language);
    const code = await copiedCode();
    // Checked before the skip, so a machine without the tools still tests the copied text.
    expect(code).toContain(shop.line.url);
    const missing = missingFor(language);
    if (missing) skip(`Copied but not run: this machine lacks ${missing}.`);

    // The first query on record is the program's own, since beforeAll ran it before any snippet.
    const [ownQuery] = shop.server.calls.filter(({ operation }) => operation === 'Query');
    const runner = await snippetRunner(language, shop.server.url);
    try {
      const output = await runner.run(code);
      // The snippet has just finished, so the last call on record is taken as its request.
      const { input } = shop.server.calls.at(-1)!;
      const { KeyConditionExpression, ExpressionAttributeValues } = ownQuery!.input;
      // Other fields may be present; the key condition, its values and the limit have to agree.
      expect(input).toMatchObject({
        TableName: 'orders',
        KeyConditionExpression,
        ExpressionAttributeValues,
        Limit: 10,
      });
      // The library for Rust is a stand-in here, which answers nothing.
      if (language !== 'Rust') expect(new Set(output.match(/O-\d{5}/g)).size).toBe(5);
    } finally {
      await runner.dispose();
    }
  },
);

test('the code has a type for the items on the screen', async () => {
  await page.getByLabel('Language').selectOption('Typescript');
  // With the m flag the pattern has to match one whole line, here an indented field of the
  // generated type.
  expect(await copiedCode()).toMatch(/^ +status: +string;$/m);
});
