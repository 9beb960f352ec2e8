/*
 * Walks through the life of a table model in the designer: building it, querying it, exporting and
 * importing it, undoing changes, restarting the program and inferring a model from a real table.
 * The tests share one program, one page and the models in it, and each later test up to the
 * restart starts from the items that the earlier ones left behind, so they have to run in this
 * order. The helpers address cells by attribute and position and read them back as plain lists,
 * which the expectations compare.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Shop, startShop } from '../../support/shop';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

let dialogs: FakePrograms;
let shop: Shop;
let page: Page;

beforeAll(async () => {
  dialogs = await createFakePrograms();
  // The program gets the search path of the fake programs, so that a native file dialog is
  // answered by the entry that exportAs adds.
  shop = await startShop({ environment: { PATH: dialogs.environment.PATH } });
  page = shop.program.page;
  await button('Single-Table Designer').click();
});
afterAll(async () => {
  // Either variable is still unset when the setup fails early, and the optional calls then keep
  // the clean-up from hiding the first error.
  await shop?.close();
  await dialogs?.dispose();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Positions count from zero, so the status of the second item is input-status-1. The attribute
 * selector takes the name as it stands, where a #id selector would need special characters
 * escaped.
 */
const field = (attribute: string, position: number) => page.locator(`[id="input-${attribute}-${position}"]`);

async function type(attribute: string, position: number, text: string): Promise<void> {
  // Filling also focuses the field, which is why the Enter that goes to the page as a whole ends
  // up in this cell.
  await field(attribute, position).fill(text);
  await page.keyboard.press('Enter');
}

/** What the cells of an attribute show, from the top. */
function shown(attribute: string): Promise<string[]> {
  // Matches by the start of the id, so the list holds one value per cell and not per item. Two
  // items in one partition give a single pk but two sk values.
  const fields = page.locator(`[id^="input-${attribute}-"]`);
  return fields.evaluateAll(inputs => inputs.map(input => (input as HTMLInputElement).value));
}

/** Types into a field with suggestions, and leaves it. */
async function look(name: string, text: string): Promise<void> {
  await page.getByRole('combobox', { name }).fill(text);
  await page.keyboard.press('Tab');
}

async function addIndex(name: string, partitionKey: string, sortKey: string): Promise<void> {
  await button('Add new Global Secondary Index (GSI)').click();
  const dialog = page.getByRole('dialog', { name: 'Add GSI' });
  await dialog.getByLabel('Index Name').fill(name);
  await dialog.getByLabel('Partition Key').fill(partitionKey);
  await dialog.getByLabel('Sort Key (optional)').fill(sortKey);
  await page.keyboard.press('Enter');
  // Waiting until the dialog has gone keeps the next step from clicking or typing while it still
  // covers the page.
  await dialog.waitFor({ state: 'hidden' });
}

/** Chooses an export and gives the file that it has written. */
async function exportAs(entry: string, fileName: string): Promise<string> {
  const path = join(dialogs.directory, fileName);
  // The answer must be in place before the click that leads to the dialog, because the fake
  // program reads the path from it.
  await dialogs.add('zenity', { output: path });
  await button('Export Model').click();
  await page.getByRole('menuitem', { name: entry }).click();
  // The click returns before anything is written. A file that does not exist yet counts as empty,
  // so polling goes on until there is content.
  await expect.poll(() => readFile(path, 'utf8').catch(() => '')).not.toBe('');
  return readFile(path, 'utf8');
}

async function importFile(fileName: string): Promise<void> {
  // Playwright's page is driven over a DevTools session here: the file chooser is intercepted and
  // its input gets the file directly. Interception and listener both have to be there before the
  // click. The function returns without waiting for the import, so a caller must wait for
  // something that the import shows.
  const browser = await page.context().newCDPSession(page);
  await browser.send('Page.enable');
  await browser.send('Page.setInterceptFileChooserDialog', { enabled: true });
  browser.once('Page.fileChooserOpened', ({ backendNodeId = 0 }) => {
    void browser.send('DOM.setFileInputFiles', { files: [join(dialogs.directory, fileName)], backendNodeId });
  });
  await button('Import Model').click();
}

test('a model grows from nothing, with keys that follow the attributes of two entities', async () => {
  await button('Create a new model').click();
  await page.getByLabel('Partition Key').fill('pk');
  await page.getByLabel('Sort Key (optional)').fill('sk');
  await page.getByLabel('Entity Type Attribute Name').fill('type');
  await page.getByLabel('Model Name').fill('shop');
  await page.keyboard.press('Enter');
  // Escape would have nothing to close if it came before this text is there.
  await page.getByText('1 of 8').waitFor();
  await page.keyboard.press('Escape');

  await page.getByRole('radio', { name: 'Table View' }).click();
  await button('Add attribute to all items').click();
  await page.keyboard.type('customerId');
  await page.keyboard.press('Enter');
  await type('type', 0, 'customer');
  await type('customerId', 0, 'c-1');
  // The single quotes are intended: the designer receives the placeholder itself and fills it in
  // for each item. With customerId c-1 the cell shows CUSTOMER#c-1.
  await type('pk', 0, 'CUSTOMER#${customerId}');
  await type('sk', 0, 'PROFILE');
  await button('Add row in partition CUSTOMER#c-1').click();
  await type('type', 1, 'order');
  // Both items now lie in the partition CUSTOMER#c-1, so its key is shown once, beside two sort
  // keys.
  await type('sk', 1, 'ORDER#2025-01');
  expect(await shown('pk')).toEqual(['CUSTOMER#c-1']);
  expect(await shown('sk')).toEqual(['PROFILE', 'ORDER#2025-01']);

  // The key follows its template: the customer moves to CUSTOMER#c-2 while the order stays in
  // CUSTOMER#c-1. A single undo has to take back the attribute together with the key derived from
  // it.
  await type('customerId', 0, 'c-2');
  expect(await shown('pk')).toEqual(['CUSTOMER#c-1', 'CUSTOMER#c-2']);
  await button('Undo Operation').click();
  expect(await shown('pk')).toEqual(['CUSTOMER#c-1']);
});

test('an access pattern finds its items through an index, marks them and is kept with the model', async () => {
  // The customer from the test before gets no status, so it stays out of this index and the query
  // can find the two orders at most.
  await addIndex('byStatus', 'status', 'orderedAt');
  await type('status', 1, 'open');
  await type('orderedAt', 1, '2025-01-31');
  await button('Add row in partition CUSTOMER#c-1').click();
  await type('type', 2, 'order');
  await type('status', 2, 'open');
  await type('orderedAt', 2, '2025-02-01');

  await page.getByRole('radio', { name: 'Query Mode' }).click();
  await page.getByRole('combobox', { name: 'Index', exact: true }).selectOption('byStatus');
  await look('Partition key value', 'open');
  await expect.poll(() => shown('orderedAt')).toEqual(['2025-01-31', '2025-02-01']);
  await page.getByRole('combobox', { name: 'Sort key operator' }).selectOption('Begins With');
  // Both orders are open, but of 2025-01-31 and 2025-02-01 just the second begins with 2025-02.
  await look('Sort key value', '2025-02');
  await expect.poll(() => shown('orderedAt')).toEqual(['2025-02-01']);
  await button('Save Query As...').click();
  await page.keyboard.type('Open orders of a month');
  await page.keyboard.press('Enter');

  await button('Reset Query').click();
  // Two rows again prove that the filter is off. The one highlighted row after hovering therefore
  // comes from the saved query, not from what is left of the current one.
  await expect.poll(() => shown('orderedAt')).toHaveLength(2);
  await page.getByRole('button', { name: /^Open orders/ }).hover();
  await expect.poll(() => page.locator('[data-row-id][data-highlighted]').count()).toBe(1);
  await page.getByRole('radio', { name: 'Edit Mode' }).click();
});

test('a model comes back from its own file as it was, and the libraries get theirs', async () => {
  // Partition keys are read in the view of the primary index, both here and after the import, so
  // that the two lists can be compared.
  await button('Select index primary').click();
  const keys = await shown('pk');
  const file = await exportAs('As Sorvanta / NoSQL Workbench model', 'shop.json');
  expect(JSON.parse(file)).toMatchObject({ ModelName: 'shop', DataModel: [{ KeyAttributes: {} }] });
  expect(JSON.parse(await exportAs('As dynamodb-onetable model', 'onetable.json')).models).toHaveProperty('order');
  expect(await exportAs('As dynamodb-toolbox model', 'toolbox.js')).toContain('byStatus');

  // This change comes after the export, so the open model and the file now differ. The import has
  // to bring back open for the second item, while the model with lost lives on under its new name.
  await type('status', 1, 'lost');
  await importFile('shop.json');
  await page.getByText('Your earlier model "shop" is kept as "shop (earlier)".').waitFor();
  expect(await shown('pk')).toEqual(keys);
  expect(await shown('status')).toEqual(['', 'open', 'open']);
  await page.getByRole('combobox', { name: 'Active model' }).selectOption('shop (earlier)');
  await expect.poll(() => shown('status')).toEqual(['', 'lost', 'open']);
});

test('undo takes back step by step what was done in cells, menus and dialogs', async () => {
  const before = await shown('sk');
  await field('status', 2).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Generate Value' }).click();
  await page.getByRole('menuitem', { name: 'Email' }).click();
  await expect.poll(() => field('status', 2).inputValue()).toContain('@example.com');
  // Clicking another cell takes the focus away from the generated value, which must survive that
  // and not just stand in the field for a moment.
  await field('sk', 2).click();
  expect(await field('status', 2).inputValue()).toContain('@example.com');
  await field('sk', 2).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete Item' }).click();
  await expect.poll(() => shown('sk')).toHaveLength(2);
  await field('customerId', 0).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Hide Attribute' }).click();
  await field('customerId', 0).waitFor({ state: 'detached' });
  await addIndex('byDay', 'orderedAt', '');
  await button('Select index byDay').click();
  await button('Select index primary').waitFor();

  // Goes on until nothing can be undone, so the test need not know how many steps a menu or dialog
  // counts for. It would also run past the steps of this test, which is why the list in before has
  // to match the oldest state in the history.
  while (await button('Undo Operation').isEnabled()) await button('Undo Operation').click();
  expect(await shown('sk')).toEqual(before);
  await field('customerId', 0).waitFor();
  expect(await button('Select index byDay').count()).toBe(0);
});

test('the designer opens the last model again after a restart', async () => {
  await type('status', 2, 'paid');
  // The restart must not come before the change is stored. The key names the model that the import
  // test selected last.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('model##shop (earlier)'))).toContain('paid');
  // The restart gives a new page. The helpers read this shared variable at each call, so assigning
  // it is enough to point them to the new one.
  page = await shop.program.restart();
  await button('Single-Table Designer').click();
  await page.getByRole('radio', { name: 'Table View' }).click();
  // The value lost dates from the import test and paid from this one, so the model reopened is the
  // one selected last and not the imported shop.
  expect(await shown('status')).toEqual(['', 'lost', 'paid']);
});

test('a table becomes a model, which can become the form for a new table', async () => {
  await button('Tables').click();
  await page.getByRole('treeitem', { name: 'orders' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Infer table model' }).click();
  const dialog = page.getByRole('dialog', { name: 'Infer Table Model' });
  await dialog.getByLabel('Count of items to be scanned').press('Enter');
  await dialog.waitFor({ state: 'hidden' });
  await page.getByRole('radio', { name: 'Table View' }).click();
  expect((await shown('customerId')).length).toBeGreaterThan(2);

  await button('Deploy to AWS').click();
  await page.getByLabel('Table name').waitFor();
  // The form takes its key from the inferred model, since nothing has been typed into it.
  expect(
    await page
      .getByLabel(/Partition key/i)
      .first()
      .inputValue(),
  ).toBe('customerId');
});
