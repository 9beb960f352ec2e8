/*
 * Takes the orders table through PartiQL batches, the filter bar, favorites and the query history.
 * The tests share one page and build on each other: the last one looks in the history for a
 * customer query that an earlier test ran. The small helpers read the page variable when they are
 * called, so they keep working after the restart replaces it.
 */
import { DynamoDBDocument } from '@aws-sdk/lib-dynamodb';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Shop, startShop } from '../../support/shop';
import { runStatements } from '../../support/window/runStatements';

const DAY = 24 * 60 * 60 * 1000;
const customerId = 'C-1001';
let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startShop();
  page = shop.program.page;
  await openOrders();
});
afterAll(() => shop?.close());

const button = (name: string) => page.getByRole('button', { name, exact: true });
const panel = (name: string) => page.getByRole('region', { name });
/** The tab in front. */
const tab = () => page.getByRole('tabpanel').filter({ visible: true });
/**
 * The customer has five orders, so this line shows that the filter was applied.
 */
const rowsOfCustomer = () =>
  tab()
    .getByText(/^Fetched 5,/)
    .waitFor();

async function openOrders(): Promise<void> {
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await tab().getByRole('grid').waitFor();
}

async function storedCustomers(): Promise<unknown[]> {
  const { Items = [] } = await DynamoDBDocument.from(shop.colleague).scan({ TableName: 'orders' });
  return Items.map(item => item.customerId);
}

test('a batch stops at the write that fails, and says what was done and what was not', async () => {
  // The first insert succeeds and the update names an order that does not exist. The batch must
  // stop there, so X-3 is never inserted.
  const insert = (id: string) => `INSERT INTO "orders" VALUE {'customerId': '${id}', 'createdAt': '1'}`;
  const update = `UPDATE "orders" SET status = 'lost' WHERE customerId = 'X-404' AND createdAt = '1'`;
  await runStatements(page, [insert('X-1'), update, insert('X-3')]);
  await page.getByText(/Statement 2 failed after 1 succeeded/).waitFor();

  const results = await panel('PartiQL results').getByRole('listitem').allInnerTexts();
  // The third line of each entry holds its outcome. Cutting at the first colon drops the message
  // and keeps the name of the error.
  expect(results.map(text => text.split('\n')[2]?.split(':')[0])).toEqual([
    'ok, 1 CU',
    'ConditionalCheckFailedException',
    'not run',
  ]);
  const stored = await storedCustomers();
  // X-404 is looked for as well, because a failed update must not create the item it names.
  expect(['X-1', 'X-404', 'X-3'].map(id => stored.includes(id))).toEqual([true, false, false]);
});

test('a write whose answer got lost is not called a failure', async () => {
  await tab().locator('.monaco-editor').click();
  await page.keyboard.press('Control+A');
  await page.keyboard.insertText(`INSERT INTO "orders" VALUE {'customerId': 'X-5', 'createdAt': '1'}`);
  await page.keyboard.press('Control+Enter');
  // The line is cut only once the statement waits to be confirmed, so it is the write itself that
  // loses its answer.
  shop.line.fault = 'cut';
  await button('Run 1 statement').click();
  await panel('PartiQL results').getByText('The table may have taken the change all the same.').waitFor();
  // Put back for the tests that follow, which need their answers.
  shop.line.fault = undefined;
  expect(await storedCustomers()).toContain('X-5');
});

test('a query is kept, opened again, and made the one that its table opens with', async () => {
  await tab().getByText('Simple', { exact: true }).click();
  // The next filter moves up under the second press.
  const names = tab().getByRole('combobox', { name: 'Attribute name' });
  // Brings the one filter to three. The double click then has to remove just one of them, which
  // leaves two, and the next click leaves the single filter that the rest of the test fills in.
  for (let count = 2; count <= 3; count++) {
    await button('Add another filter').click();
    await page.keyboard.press('Escape');
  }
  await tab().getByRole('button', { name: 'Remove filter' }).first().dblclick();
  expect(await names.count()).toBe(2);
  await tab().getByRole('button', { name: 'Remove filter' }).last().click();
  await names.click();
  // No letter chooses another operator.
  await page.keyboard.type('currency');
  await page.keyboard.press('Tab');
  await page.keyboard.type('EUR');
  const value = tab().getByRole('textbox', { name: 'Attribute value' });
  // The typed letters must end up in the value, with the operator still at '='.
  expect([await value.inputValue(), await tab().getByLabel('Operator').inputValue()]).toEqual(['EUR', '=']);
  const operator = tab().getByLabel('Operator');
  // Each sign is typed after a new focus. A second '>' must stay '>' and not be joined to the
  // first, while '>=' takes two keys within one focus.
  for (const sign of ['>', '>', '>=', '!=', '=']) {
    await operator.focus();
    await page.keyboard.type(sign);
    expect(await operator.inputValue()).toBe(sign);
  }
  await value.fill('');
  // Emptying the field also puts the focus there, and that is where the next letters go.
  await tab().getByRole('combobox', { name: 'Attribute name' }).fill('');
  // The suggestion is taken on the way to the value.
  await page.keyboard.type('customer');
  await page.getByRole('option', { name: 'customerId' }).waitFor();
  await page.keyboard.press('Tab');
  await tab().getByRole('textbox', { name: 'Attribute value' }).fill(customerId);
  await page.keyboard.press('Enter');
  await rowsOfCustomer();
  await page.keyboard.press('Control+D');
  await page.getByLabel('Favorite name').fill('Orders of Ann');
  await page.keyboard.press('Enter');

  await button('Favorites').click();
  await panel('Favorites').getByRole('button', { name: 'orders' }).click();
  await button('Orders of Ann').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Set as default query' }).click();
  await button('Orders of Ann').click();
  // The favorite opens in a second tab, so the rows awaited next are those of the tab in front.
  await page.getByRole('tab').nth(1).waitFor();
  await rowsOfCustomer();
  await button('Favorites').click();
  await button('Orders of Ann').waitFor();

  // The restart returns a new page. The table is opened without typing a filter, so the five rows
  // and the customer can only come from the default query.
  page = await shop.program.restart();
  await openOrders();
  await rowsOfCustomer();
  expect(await tab().getByRole('textbox', { name: 'Attribute value' }).inputValue()).toBe(customerId);
});

test('what is typed after the choice of a pattern is the value of its first key', async () => {
  await tab().getByRole('button', { name: 'Query patterns' }).click();
  await page.getByRole('menuitem', { name: /Partition Key: customerId/ }).click();
  // Typed without clicking a field first: choosing the pattern has to move the focus to the value
  // of the partition key. The second key stays empty.
  await page.keyboard.type('C-7');
  const values = tab().getByRole('textbox', { name: 'Attribute value' });
  expect(await values.evaluateAll(fields => fields.map(field => (field as HTMLInputElement).value))).toEqual([
    'C-7',
    '',
  ]);
  // Nobody who types has to be told.
  const note = tab().getByText('The query in the filter bar is another one.');
  // isVisible answers at once without waiting. The note stays hidden while the focus is in the
  // field, and appears when the focus moves to a button.
  expect(await note.isVisible()).toBe(false);
  await button('Clear filters').focus();
  await note.waitFor();
});

test('a query of yesterday is found in the history and runs again', async () => {
  await button('Clear filters').click();
  // Runs the table without a filter, so that the five rows at the end cannot be left over from
  // before.
  await page.keyboard.press('Control+R');
  await tab()
    .getByText(/1,000 found$/)
    .waitFor();
  // Moves the clock of the page one day ahead, after the queries have run. Their entries in the
  // history then read '1 day ago'.
  await page.clock.setFixedTime(Date.now() + DAY);
  await page.keyboard.press('Control+Y');
  await panel('Query history')
    .getByRole('button', { name: /^Query: shop \/ eu-west-1 \/ orders\s*1 day ago$/ })
    .first()
    .click();
  await rowsOfCustomer();
});
