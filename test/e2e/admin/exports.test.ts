/*
 * Exports the orders table in two ways, by hand through the file dialog and by a schedule, and
 * reads the resulting files back. Both tests share one shop, to which a single item with values of
 * every kind is added before the page opens. The file dialog is replaced by a fake zenity, found
 * through the PATH given to the program. The second test restarts the program and so replaces the
 * shared page.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openKeyValueStore } from '../../../src/backend/connections/settings/openKeyValueStore';
import type { ScheduledExport } from '../../../src/shared/protocol/transfer';
import { type Item, itemToAttributeValues, parseLosslessJson } from '../../../src/shared/values';
import { everyKindOfValue } from '../../support/samples/everyKindOfValue';
import { type Shop, startShop } from '../../support/shop';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

const EVERY_KIND: Item = { customerId: 'every kind', createdAt: 'now', ...everyKindOfValue };

let dialogs: FakePrograms;
let shop: Shop;
let page: Page;

beforeAll(async () => {
  dialogs = await createFakePrograms();
  // The fakes have to exist before the shop starts, since the program receives its PATH only then.
  shop = await startShop({ environment: { PATH: dialogs.environment.PATH } });
  await shop.colleague.putItem({ TableName: 'orders', Item: itemToAttributeValues(EVERY_KIND) });
  page = shop.program.page;
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('grid', { name: 'Items of orders' }).waitFor();
});
afterAll(async () => {
  await shop?.close();
  await dialogs?.dispose();
});

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

async function itemsIn(path: string): Promise<Item[]> {
  // JSON.parse would round numbers that don't fit a double; this parser keeps their digits.
  return parseLosslessJson(await readFile(path, 'utf8')) as Item[];
}

test('a whole table goes into a file, with values of every kind as they were', async () => {
  const path = shop.program.home.path('orders.json');
  await dialogs.add('zenity', { output: path });
  await button('Export').click();
  await page.getByRole('menuitem', { name: 'Whole Table to file' }).click();
  const dialog = page.getByRole('dialog', { name: 'Export Table Data' });
  // Three slow scans keep the export running long enough for its progress to be seen.
  shop.server.script('Scan', { times: 3, delayMs: 300 });
  await button('Export Table').click();
  await dialog.getByText(/^Processed [\d,]+ records/).waitFor();
  await dialog.getByText('Table Exported!').waitFor();
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();

  const items = await itemsIn(path);
  // The 1200 items of the shop plus the one added in beforeAll.
  expect(items).toHaveLength(1201);
  const written = items.find(({ customerId }) => customerId === EVERY_KIND.customerId)!;
  // Both sides are compared in DynamoDB's own form, where type tags such as N and S make a changed
  // type visible.
  expect(itemToAttributeValues(written)).toEqual(itemToAttributeValues(EVERY_KIND));
});

test('a scheduled export that was missed while the program was closed runs at the next start', async () => {
  const directory = shop.program.home.path('exports');
  await button('S3 Imports and Exports').click();
  await button('New schedule').click();
  const form = page.getByRole('form', { name: 'New scheduled export' });
  await form.getByLabel('Export directory').fill(directory);
  await form.getByText('daily at').click();
  await form.getByLabel('Daily time (HH:MM)').fill('3:15');
  await page.keyboard.press('Enter');
  await page.getByText('Daily at 03:15').waitFor();
  await page.getByText('Never run').waitFor();

  // Two days pass.
  const store = openKeyValueStore(join(shop.program.home.dataDirectory, 'settings'));
  const schedules = (await store.getItem('scheduledExports')) as ScheduledExport[];
  // Moves the creation back by 48 hours, so that a 03:15 has passed since then at whatever time
  // the test runs. The schedule has never run, so that time counts as missed.
  const createdAt = new Date(Date.now() - 48 * 3_600_000).toISOString();
  await store.setItem(
    'scheduledExports',
    schedules.map(schedule => ({ ...schedule, createdAt })),
  );
  // The restart yields a new page. The button helper reads the variable at each call and so
  // follows it.
  page = await shop.program.restart();
  await button('S3 Imports and Exports').click();
  await page.getByText(/^OK .* \(1,201 items\)$/).waitFor();
  const files = await readdir(directory);
  // The list has exactly one entry: a missed schedule runs once, even if more than one of its
  // times has gone by.
  expect(files).toEqual([expect.stringMatching(/^orders-[0-9a-f]{64}-\d{8}-\d{6}\.json$/)]);
  expect(await itemsIn(join(directory, files[0]!))).toHaveLength(1201);
});
