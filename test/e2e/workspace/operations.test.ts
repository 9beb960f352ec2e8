/*
 * Runs updates and a transaction from the Operation Builder, then generates infrastructure code
 * for tables. What the screen says is compared with what a second client reads from the table. The
 * tests share one page and depend on their order: the second one runs the form that the first
 * filled in, and leaves the builder open for the third.
 */
import { execFileSync } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import type { AttributeValue } from '@aws-sdk/client-dynamodb';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createTable } from '../../support/createTable';
import { type Shop, startShop } from '../../support/shop';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

const TableName = 'accounts';

let dialogs: FakePrograms;
let shop: Shop;
let page: Page;

beforeAll(async () => {
  // The fake programs come first because the shop is started with their PATH. That is how the
  // program finds the fake save dialog.
  dialogs = await createFakePrograms();
  shop = await startShop({
    environment: { PATH: dialogs.environment.PATH },
    fill: dynamo => createTable(dynamo, TableName, { id: 'N' }),
  });
  page = shop.program.page;
  await page.getByRole('treeitem', { name: TableName }).click();
  await page.getByRole('grid', { name: `Items of ${TableName}` }).waitFor();
});

// The shop closes before the programs that it may call are removed. The optional calls keep a
// failed start from causing a second error here.
afterAll(async () => {
  await shop?.close();
  await dialogs?.dispose();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const choose = (list: string, label: string) =>
  page.getByRole('combobox', { name: list, exact: true }).selectOption({ label });

const account = (id: number, balance: number): Record<string, AttributeValue> => ({
  id: { N: String(id) },
  balance: { N: String(balance) },
});

/**
 * A put replaces an item with the same id, so each test that calls this starts from the balances
 * it names, whatever an earlier one left.
 */
async function fillTable(...items: Record<string, AttributeValue>[]): Promise<void> {
  for (const Item of items) await shop.colleague.putItem({ TableName, Item });
}

/**
 * Scans do not return items in the order of their ids. Sorting by number lets the tests compare
 * plain arrays.
 */
async function stored(): Promise<unknown[]> {
  const { Items = [] } = await shop.colleague.scan({ TableName });
  return Items.sort((a, b) => Number(a.id?.N) - Number(b.id?.N));
}

test('an update runs only while its condition holds, and the screen shows what the table has', async () => {
  await fillTable(account(1, 100));
  await button('Operation Builder').click();
  await field('Partition Key (id)').fill('1');
  // The first Add button belongs to the update, the last one to the condition. Together the form
  // says: subtract 60 from balance if balance >= 60.
  await button('Add').first().click();
  await field('Path').fill('balance');
  await choose('SET operation type', 'Subtract Operation');
  await field('Number').fill('60');
  await button('Add').last().click();
  await choose('Condition', '>=');
  await field('Attribute').fill('balance');
  await choose('Value', 'Number');
  // By now the update and the condition both have a field called Number, and the last one is the
  // condition's.
  await field('Number').last().fill('60');

  await button('Run').click();
  const result = page.getByRole('region', { name: 'Operation result' });
  expect(JSON.parse(await result.locator('pre').innerText())).toEqual({ Attributes: { id: 1, balance: 40 } });
  expect(await stored()).toEqual([account(1, 40)]);

  // The same form runs again, but 40 >= 60 does not hold. The update must fail, show the item as
  // the server has it, and leave the balance at 40.
  await button('Run').click();
  const failure = page.getByRole('region', { name: 'Operation failed' });
  // The two attributes may come in either order, so the pattern accepts both.
  expect(await failure.innerText()).toMatch(/"serverItem": \{\s+"(?:id": 1,\s+"balance": 40|balance": 40,\s+"id": 1)/);
  await page.getByRole('button', { name: 'Show Error Details' }).click();
  await page.getByRole('dialog').getByText('40').first().waitFor();
  await page.keyboard.press('Escape');
  expect(await stored()).toEqual([account(1, 40)]);
});

test('an update without an answer may have been done, and the rows show that it was', async () => {
  await fillTable(account(1, 100));
  // The connection is cut after the server has done the update, so the balance goes from 100 to 40
  // although no answer arrives. The screen must not present this as a plain failure.
  shop.server.script('UpdateItem', { times: 1, cut: 'after' });
  await button('Run').click();
  const failure = page.getByRole('region', { name: 'Operation got no answer' });
  await failure.getByText('The table may have taken the change all the same.').waitFor();
  expect(await stored()).toEqual([account(1, 40)]);
  // The grid has to show the new balance without being told to reload. The builder is opened again
  // afterwards because the next test starts there.
  await button('Tables').click();
  await page.getByRole('grid').getByText('40', { exact: true }).waitFor();
  await button('Operation Builder').click();
});

test('a transaction of three actions is done as a whole', async () => {
  await fillTable(account(1, 100), account(2, 0), account(3, 5));
  // A negative amount takes money away. The moves turn 100 and 0 into 70 and 30, and the third
  // action deletes account 3, so two accounts remain.
  const move = (id: number, amount: number) => ({
    Update: {
      Key: { id },
      UpdateExpression: 'SET balance = balance + :amount',
      ExpressionAttributeValues: { ':amount': amount },
    },
  });
  await choose('Operation type', 'Write Transaction');
  await page.locator('.monaco-editor').first().click();
  await page.keyboard.press('Control+A');
  const actions = JSON.stringify([move(1, -30), move(2, 30), { Delete: { Key: { id: 3 } } }]);
  // The editor adds a bracket of its own to a text that begins with one.
  await page.keyboard.insertText(`\n${actions}`);
  await page.getByText('3 / 100 actions: ready').waitFor();
  await button('Run').click();
  await page.getByRole('region', { name: 'Transaction result' }).waitFor();
  expect(await stored()).toEqual([account(1, 70), account(2, 30)]);
});

/**
 * Tried once while the tests are being collected, because the name of the test below needs the
 * answer. execFileSync throws when the tool cannot be started or exits with an error; the test
 * then still saves the template but does not lint it.
 */
const noLinter = (() => {
  try {
    execFileSync('cfn-lint', ['--version'], { stdio: 'ignore' });
    return '';
  } catch {
    return ' (not checked by cfn-lint, which is missing)';
  }
})();

test(`a table is saved as a template that can be deployed${noLinter}`, async () => {
  const path = shop.program.home.path('accounts.yaml');
  // Registered before the save, so that the save dialog answers with this path in the home folder
  // of the program.
  await dialogs.add('zenity', { output: path });
  await button('Tables').click();
  await page.getByRole('treeitem', { name: TableName }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Generate infrastructure code...' }).click();
  await choose('Target', 'CloudFormation (YAML)');
  await page.getByText(/^On-demand table with 0 GSI/).waitFor();
  await button('Save as...').click();
  await page.getByText(/^Saved to .*accounts\.yaml/).waitFor();
  expect(await readFile(path, 'utf8')).toContain('TableName: accounts');
  // A template that the linter rejects makes it exit with an error, which throws here and fails
  // the test.
  if (!noLinter) execFileSync('cfn-lint', [path]);
  await page.keyboard.press('Escape');

  // Code can also be generated from the form for a new table, before that table exists. The name
  // planned turns into PlannedTableStack.
  await page.keyboard.press('Control+n');
  await field('Table name').fill('planned');
  await button('Generate infrastructure code (CDK / CloudFormation / Terraform)').click();
  await page.getByRole('dialog', { name: 'Infrastructure code: planned' }).getByText('PlannedTableStack').waitFor();
});
