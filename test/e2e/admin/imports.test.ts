/*
 * Leads files through the import wizard and compares its summary with what the tables then hold.
 * Each test writes a file into the program's home, chooses it for a table and starts the import;
 * stored reads the result through a separate client. The tests share one shop, and two of them
 * import into "people", so the last one counts from what is already there.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Item, itemFromAttributeValues, itemToAttributeValues } from '../../../src/shared/values';
import { createTable } from '../../support/createTable';
import { type Shop, startShop } from '../../support/shop';
import { chooseImportFile } from '../../support/window/chooseImportFile';

let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startShop({
    fill: async dynamo => {
      await createTable(dynamo, 'people');
      // The numeric key lets a row fail for its type, as "none" does below.
      await createTable(dynamo, 'events', { id: 'N' });
      await createTable(dynamo, 'places');
    },
  });
  page = shop.program.page;
});
afterAll(() => shop?.close());

const wizard = () => page.getByRole('dialog', { name: 'Import Wizard' });
const button = (name: string) => wizard().getByRole('button', { name, exact: true });

/** Writes a file and chooses it for the table. */
async function chooseFile(table: string, fileName: string, content: string): Promise<void> {
  const path = shop.program.home.path(fileName);
  await writeFile(path, content);
  await chooseImportFile(page, table, path);
}

async function importAll(summary: string): Promise<void> {
  await button('Import records').click();
  await wizard().getByText(summary).waitFor();
}

async function stored(TableName: string): Promise<Item[]> {
  const { Items = [] } = await shop.colleague.scan({ TableName });
  // A scan promises no order across partition keys, so string ids are sorted before whole lists
  // are compared.
  return Items.map(itemFromAttributeValues).toSorted((a, b) => String(a.id).localeCompare(String(b.id)));
}

test('postcodes that begin with 0 stay as they are in the file', async () => {
  await chooseFile('people', 'people.csv', 'id,postcode,age\n007,01234,42\n8,"09999",\n');
  // Left as a number, 01234 would lose its leading zero. The column is therefore set to string,
  // while age is left to the wizard and arrives as the number 42.
  await wizard().getByLabel('Type of column 2').selectOption('string');
  await wizard().getByRole('cell', { name: '01234' }).waitFor();
  await importAll('2 rows imported, 0 failed, 0 skipped.');
  await button('Close').click();
  await page.getByRole('grid', { name: 'Items of people' }).getByText('01234').waitFor();
  // The empty age of the second row becomes no attribute at all, neither an empty string nor null.
  expect(await stored('people')).toEqual([
    { id: '007', postcode: '01234', age: 42 },
    { id: '8', postcode: '09999' },
  ]);
});

test('ids of 20 digits stay exact, and a row that failed is named in the window and in the log', async () => {
  const ids = ['12345678901234567890', '12345678901234567891'];
  // The ids go into the JSON as bare digits, because a JavaScript number can't hold 20 of them
  // exactly. The inner array turns into text joined by commas, which makes four rows in all.
  await chooseFile('events', 'events.json', `[${ids.map(id => `{"id":${id}}`)},{"id":"none"},{"name":"no id"}]`);
  // A missing key is already reported before the import starts; the wrong type in row 3 is
  // reported after it.
  await wizard().getByText('Row 4: Missing or invalid required key attribute "id".').waitFor();
  await importAll('2 rows imported, 2 failed, 0 skipped.');
  await wizard().getByText('Row 3: Attribute "id" is not a valid number.').waitFor();
  await button('Open log').waitFor();
  await button('Close').click();
  expect(await stored('events')).toEqual(ids.map(id => ({ id: { $number: id } })));
  const logs = join(shop.program.home.dataDirectory, 'logs');
  // Other imports may have left logs in the same directory, so the last one by name is read.
  const names = (await readdir(logs)).filter(name => name.startsWith('import_')).toSorted();
  expect(await readFile(join(logs, names.at(-1)!), 'utf8')).toContain('Row 3: Attribute "id" is not a valid number.');
});

// Every case meets the same conflict: the table has name "old" and size 1, the file has name "new"
// and open true. Overwriting loses size, while both ways of merging keep size and open and differ
// only in whose name wins.
test.each([
  { strategy: 'Skip Conflicts', counts: '1 row imported, 0 failed, 1 skipped.', item: { name: 'old', size: 1 } },
  {
    strategy: 'Overwrite Conflicts',
    counts: '2 rows imported, 0 failed, 0 skipped.',
    item: { name: 'new', open: true },
  },
  {
    strategy: 'Merge (Prefer Imported Data)',
    counts: '2 rows imported, 0 failed, 0 skipped.',
    item: { name: 'new', size: 1, open: true },
  },
  {
    strategy: 'Merge (Prefer Data in the Table)',
    counts: '2 rows imported, 0 failed, 0 skipped.',
    item: { name: 'old', size: 1, open: true },
  },
])('$strategy', async ({ strategy, counts, item }) => {
  // The case before has changed item "a", so it is put back to its old state each time.
  await shop.colleague.putItem({ TableName: 'places', Item: itemToAttributeValues({ id: 'a', name: 'old', size: 1 }) });
  // The second row uses the strategy's name as its id, so it is new in every case and never
  // conflicts. That is why skipping still imports one row.
  await chooseFile('places', 'places.csv', `id,name,open\na,new,true\n${strategy},other,`);
  await wizard().getByLabel('Import Merging Strategy').selectOption(strategy);
  await importAll(counts);
  await button('Close').click();
  expect((await stored('places')).find(({ id }) => id === 'a')).toEqual({ id: 'a', ...item });
});

test('a cancelled import says how many rows were not attempted', async () => {
  const rows = Array.from({ length: 5_000 }, (_, index) => `c${index},${index}`);
  // No number of times is given, so the delay is not limited to the first batches. At 25 items a
  // batch, 5,000 rows take 200 writes, which leaves time to cancel.
  shop.server.script('BatchWriteItem', { delayMs: 50 });
  await chooseFile('people', 'many.csv', `id,number\n${rows.join('\n')}`);
  const before = (await stored('people')).length;
  await button('Import records').click();
  // Waits for a count that doesn't begin with 0, so that the import is cancelled midway and not
  // before its first row.
  await wizard()
    .getByText(/^Processed [1-9]/)
    .waitFor();
  await button('Cancel import').click();
  const summary = await wizard()
    .getByText(/rows were not attempted \(cancelled\)/)
    .textContent();
  // Thousands separators go first, or 1,250 would be read as two numbers. The numbers stand in the
  // order imported, failed, skipped, not attempted, and the middle two are passed over.
  const [imported = 0, , , left = 0] = (summary ?? '').replaceAll(',', '').match(/\d+/g)!.map(Number);
  // Holds only if no row failed or was skipped, so that every row is either imported or left.
  expect(imported + left).toBe(5_000);
  expect((await stored('people')).length - before).toBe(imported);
});
