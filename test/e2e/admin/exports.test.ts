import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openKeyValueStore } from '../../../src/backend/connections/settings/openKeyValueStore';
import type { ScheduledExport } from '../../../src/shared/protocol/transfer';
import { type Item, itemToAttributeValues, parseLosslessJson } from '../../../src/shared/values';
import { type Program, startProgram } from '../../support/program';
import { everyKindOfValue } from '../../support/samples/everyKindOfValue';
import { seedSampleTables } from '../../support/sampleTables';
import { startTableServer, type TableServer } from '../../support/tableServer';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

const region = 'eu-west-1';
const credentials = { accessKeyId: 'test', secretAccessKey: 'secret' };
const EVERY_KIND: Item = { customerId: 'every kind', createdAt: 'now', ...everyKindOfValue };

let server: TableServer;
let dialogs: FakePrograms;
let program: Program;
let page: Page;

beforeAll(async () => {
  [server, dialogs] = await Promise.all([startTableServer(), createFakePrograms()]);
  await seedSampleTables(server.url, { region, credentials, tables: ['orders'] });
  const dynamo = new DynamoDB({ endpoint: server.url, region, credentials });
  await dynamo.putItem({ TableName: 'orders', Item: itemToAttributeValues(EVERY_KIND) });
  dynamo.destroy();
  program = await startProgram({
    config: `[profile shop]\nregion = ${region}\nsorvanta_endpoint_url = ${server.url}\n`,
    environment: { PATH: dialogs.environment.PATH ?? '' },
  });
  page = program.page;
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('grid', { name: 'Items of orders' }).waitFor();
});
afterAll(async () => {
  await program?.stop();
  await Promise.all([server?.close(), dialogs?.dispose()]);
});

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

async function itemsIn(path: string): Promise<Item[]> {
  return parseLosslessJson(await readFile(path, 'utf8')) as Item[];
}

test('a whole table goes into a file, with values of every kind as they were', async () => {
  const path = program.home.path('orders.json');
  await dialogs.add('zenity', { output: path });
  await button('Export').click();
  await page.getByRole('menuitem', { name: 'Whole Table to file' }).click();
  const dialog = page.getByRole('dialog', { name: 'Export Table Data' });
  server.script('Scan', { times: 3, delayMs: 300 });
  await button('Export Table').click();
  await dialog.getByText(/^Processed [\d,]+ records/).waitFor();
  await dialog.getByText('Table Exported!').waitFor();
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();

  const items = await itemsIn(path);
  expect(items).toHaveLength(1201);
  const written = items.find(({ customerId }) => customerId === EVERY_KIND.customerId)!;
  expect(itemToAttributeValues(written)).toEqual(itemToAttributeValues(EVERY_KIND));
});

test('a scheduled export that was missed while the program was closed runs at the next start', async () => {
  const directory = program.home.path('exports');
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
  const store = openKeyValueStore(join(program.home.dataDirectory, 'settings'));
  const schedules = (await store.getItem('scheduledExports')) as ScheduledExport[];
  const createdAt = new Date(Date.now() - 48 * 3_600_000).toISOString();
  await store.setItem(
    'scheduledExports',
    schedules.map(schedule => ({ ...schedule, createdAt })),
  );
  page = await program.restart();
  await button('S3 Imports and Exports').click();
  await page.getByText(/^OK .* \(1,201 items\)$/).waitFor();
  const files = await readdir(directory);
  expect(files).toEqual([expect.stringMatching(/^orders-[0-9a-f]{64}-\d{8}-\d{6}\.json$/)]);
  expect(await itemsIn(join(directory, files[0]!))).toHaveLength(1201);
});
