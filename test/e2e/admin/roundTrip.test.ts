/*
 * Sends a table of awkward values through the window's own export and import and checks that the
 * copy holds the same items, once as JSON and once as CSV. The setup fills one source table and
 * leaves an empty target for each format, so the two runs share nothing but the source. Each run
 * exports to a file in the program's home, imports that file into its target and then compares
 * both tables. The comparison reads them through a separate client, not from the grid.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { canonicalJson, type Item, itemFromAttributeValues, itemToAttributeValues } from '../../../src/shared/values';
import { createTable } from '../../support/createTable';
import { everyKindOfValue } from '../../support/samples/everyKindOfValue';
import { type Shop, startShop } from '../../support/shop';
import { chooseImportFile } from '../../support/window/chooseImportFile';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

/** The same attributes have other types in every item, as in a table that several kinds of things share. */
const ITEMS: Item[] = [
  { id: '007', ...everyKindOfValue },
  { id: 'true', empty: 5, text: 42, digits: 7, yes: 'true', nothing: 'null', long: 'short', bytes: 'AAEC' },
  {
    id: '{"S":"key"}',
    empty: false,
    text: '[1]',
    digits: '1e3',
    yes: ' TRUE ',
    names: { $set: [{ $binary: 'AA==' }] },
  },
  {
    id: 'maps that look like something else',
    map: { S: 'text' },
    list: [{ N: '5' }, { NULL: true }, { L: [{ M: {} }] }, { $map: { $number: '5' } }, { B: 'AA==' }],
    map2: { M: { BOOL: true } },
    map3: { $map: { $dynamodbNumber: 5 } },
    constructor: { toString: 1 },
    text: ' a\r\nb\rc\t\ufeff,"',
  },
];

let dialogs: FakePrograms;
let shop: Shop;
let page: Page;

beforeAll(async () => {
  // Has to come before the shop, whose environment takes the PATH of these fake programs.
  dialogs = await createFakePrograms();
  shop = await startShop({
    environment: { PATH: dialogs.environment.PATH },
    fill: async dynamo => {
      // The targets carry the format in their name, which lets the test form it as
      // `copy.${format}`.
      for (const name of ['source', 'copy.json', 'copy.csv']) await createTable(dynamo, name);
      for (const item of ITEMS) await dynamo.putItem({ TableName: 'source', Item: itemToAttributeValues(item) });
    },
  });
  page = shop.program.page;
});
afterAll(async () => {
  // If the setup failed halfway, one of these was never assigned, hence the optional calls.
  await shop?.close();
  await dialogs?.dispose();
});

/**
 * Two tables may give the same items in another order, and an item its attributes too. Canonical
 * JSON and sorting take both differences away, so that only keys, values and types count.
 */
async function stored(TableName: string): Promise<string[]> {
  const { Items = [] } = await shop.colleague.scan({ TableName });
  return Items.map(item => canonicalJson(itemFromAttributeValues(item))).toSorted();
}

test.each(['json', 'csv'])('a table that was exported to %s and imported again is the same', async format => {
  const path = shop.program.home.path(`source.${format}`);
  // Registered before the export starts, as the answer of the save dialog: zenity prints the
  // chosen path.
  await dialogs.add('zenity', { output: path });
  await page.getByRole('treeitem', { name: 'source', exact: true }).click();
  await page.getByRole('grid', { name: 'Items of source' }).waitFor();
  await page.getByRole('button', { name: 'Export', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Whole Table to file' }).click();
  const dialog = page.getByRole('dialog', { name: 'Export Table Data' });
  await dialog.getByRole('button', { name: 'Export Table', exact: true }).click();
  await dialog.getByText('Table Exported!').waitFor();
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();

  await chooseImportFile(page, `copy.${format}`, path);
  const wizard = page.getByRole('dialog', { name: 'Import Wizard' });
  await wizard.getByRole('button', { name: 'Import records' }).click();
  // ITEMS has four entries, so this count already rules out a lost or refused row.
  await wizard.getByText('4 rows imported, 0 failed, 0 skipped.').waitFor();
  await wizard.getByRole('button', { name: 'Close', exact: true }).click();
  expect(await stored(`copy.${format}`)).toEqual(await stored('source'));
});
