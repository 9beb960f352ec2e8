/*
 * Creates tables in two ways, through the form and by an import from S3, and checks the requests
 * that reach the simulated AWS. One company and one page serve both tests. The system's browser is
 * replaced by a fake xdg-open that records its calls, so the link opened after an export can be
 * checked. The second test is one long chain: objects are converted, imported into a new table,
 * and that table is exported and then opened from the list of exports.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Company, startCompany } from '../../support/company';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

let company: Company;
let systemBrowser: FakePrograms;
let page: Page;

beforeAll(async () => {
  systemBrowser = await createFakePrograms();
  await systemBrowser.add('xdg-open', {});
  // The program has to start with this PATH, or it would open a real browser.
  company = await startCompany({ PATH: systemBrowser.environment.PATH });
  page = company.program.page;
  await page.getByRole('treeitem', { name: 'orders' }).waitFor();
});
afterAll(async () => {
  await company?.close();
  await systemBrowser?.dispose();
});

/**
 * Exact names keep a longer label that contains the wanted one from matching as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

async function chooseRegion(region: string): Promise<void> {
  // Opening the list puts the focus where typing narrows it down, and Enter takes the match.
  await page.getByRole('combobox', { name: 'Region' }).click();
  await page.keyboard.type(region);
  await page.keyboard.press('Enter');
}

test('a table with an index and capacity of its own is created and opened', async () => {
  await page.keyboard.press('Control+n');
  // Pressed on the empty form, this must bring up the message and create nothing.
  await button('Create Table').click();
  await page.getByText('Enter a table name of at least 3 characters.').waitFor();
  await chooseRegion('eu-west-1');
  await field('Table name').fill('visits');
  // Neither pressing the shortcut again nor a visit to Settings may lose the draft. Region and
  // table name are not entered a second time, yet the request below carries "visits".
  await page.keyboard.press('Control+n');
  await button('Settings').click();
  await page.keyboard.press('Control+n');
  await page.getByText('Composite', { exact: true }).click();
  await field('Partition key').fill('visitor');
  await field('Sort key').fill('at');
  await page.getByRole('combobox', { name: 'Sort key type' }).selectOption('Number');
  await page.getByText('Provisioned', { exact: true }).click();
  // Only the read units are changed. The write units stay at the form's 10, and the index, given
  // just its write units of 3, takes over the 7 read units of the table.
  await field('Read capacity units').fill('7');

  await button('+ Add Global Secondary Index').click();
  const index = page.getByRole('group', { name: 'Index 1' });
  await index.getByPlaceholder('Index Name').fill('by-page');
  await index.getByPlaceholder('Partition Key').fill('page');
  await index.getByPlaceholder('Sort Key').fill('at');
  await index.getByRole('combobox', { name: 'Projection' }).selectOption('INCLUDE');
  // Blank and repeated names are dropped, so the request lists country and device once each.
  await index.getByPlaceholder('attribute1, attribute2').fill('country, , device, country');
  await index.getByRole('textbox', { name: 'Index write capacity units' }).fill('3');
  await button('+ Add Tag').click();
  await field('Tag 1 name').fill('team');
  await button('Create Table').click();

  await page.getByRole('grid', { name: 'Items of visits' }).waitFor();
  // The attribute "at" is a sort key of both table and index but is defined once, with the number
  // type chosen for the table. The tag without a value is sent with an empty one.
  expect(company.aws.callsOf('CreateTable').at(-1)?.input).toEqual({
    TableName: 'visits',
    KeySchema: [
      { AttributeName: 'visitor', KeyType: 'HASH' },
      { AttributeName: 'at', KeyType: 'RANGE' },
    ],
    AttributeDefinitions: [
      { AttributeName: 'visitor', AttributeType: 'S' },
      { AttributeName: 'at', AttributeType: 'N' },
      { AttributeName: 'page', AttributeType: 'S' },
    ],
    BillingMode: 'PROVISIONED',
    GlobalSecondaryIndexes: [
      {
        IndexName: 'by-page',
        KeySchema: [
          { AttributeName: 'page', KeyType: 'HASH' },
          { AttributeName: 'at', KeyType: 'RANGE' },
        ],
        Projection: { ProjectionType: 'INCLUDE', NonKeyAttributes: ['country', 'device'] },
        ProvisionedThroughput: { ReadCapacityUnits: 7, WriteCapacityUnits: 3 },
      },
    ],
    ProvisionedThroughput: { ReadCapacityUnits: 7, WriteCapacityUnits: 10 },
    Tags: [{ Key: 'team', Value: '' }],
  });
});

test('objects are converted and imported into a new table, which is exported again', async () => {
  const { aws, colleague } = company;
  const objects = new Map([
    ['shop/2026.json', Buffer.from('[{"id":"a","sum":12345678901234567890},{"id":"b","sizes":{"$set":[1]}}]')],
  ]);
  // The bucket works on this very map, so the files that the conversion writes can be read from it
  // below.
  aws.buckets.set('data-lake', { ownerId: aws.accountOf('AKIACOMPANY'), objects });
  await button('S3 Imports and Exports').click();
  await button('New Import from S3').click();
  await field('Source S3 URL').fill('s3://data-lake/shop/');
  await button('Check file format').click();
  await page.getByText('Detected Sorvanta item JSON').waitFor();
  await chooseRegion('eu-west-1');
  await field('Table name').fill('shop-import');
  await button('Create Table and Import data from S3').click();

  const imports = page.getByRole('grid', { name: 'Imports from S3' });
  await imports.waitFor();
  const { S3BucketSource, InputFormat } = aws.callsOf('ImportTable')[0]!.input;
  // The import reads from a prefix of its own beside the source, so the original objects are not
  // what AWS is given.
  expect([S3BucketSource, InputFormat]).toMatchObject([{ S3KeyPrefix: 'shop-converted/' }, 'DYNAMODB_JSON']);
  // Each item becomes one line. The 20 digits of sum survive, and the $set of numbers turns into
  // the DynamoDB type NS.
  expect(String(objects.get('shop-converted/2026.json'))).toBe(
    '{"Item":{"id":{"S":"a"},"sum":{"N":"12345678901234567890"}}}\n{"Item":{"id":{"S":"b"},"sizes":{"NS":["1"]}}}\n',
  );
  await imports.getByText(/^arn:.*shop-import\/import/).click();
  const details = page.getByRole('dialog', { name: 'Import details: COMPLETED' });
  await details.waitFor();
  await page.keyboard.press('Escape');
  await details.waitFor({ state: 'detached' });
  await imports.getByText('COMPLETED').waitFor();
  // Closing the details must return the focus to the list, since Enter is expected to open the
  // same entry again.
  await page.keyboard.press('Enter');
  await details.waitFor();
  await page.keyboard.press('Escape');

  const PointInTimeRecoverySpecification = { PointInTimeRecoveryEnabled: true };
  // DynamoDB exports a table to S3 only while point-in-time recovery is on.
  await colleague.updateContinuousBackups({ TableName: 'shop-import', PointInTimeRecoverySpecification });
  await button('New Export to S3').click();
  const dialog = page.getByRole('dialog', { name: 'Export Table Data to S3' });
  // The focus is already on the choice of table when the dialog opens, so Enter unfolds it without
  // a click.
  await page.keyboard.press('Enter');
  await page.getByRole('option', { name: 'eu-west-1 - shop-import' }).waitFor();
  await page.keyboard.type('eu-west-1 - sh');
  await page.keyboard.press('Enter');
  await field('S3 destination path').fill('s3://data-lake/exports');
  await page.keyboard.press('Enter');
  await dialog.getByText('AWS export started.').waitFor();
  await dialog.getByText('Table Exported!').waitFor();
  // Exactly one link was opened. It leads to the folder of the export, with the slash after
  // "exports" encoded as %2F.
  expect(await systemBrowser.calls('xdg-open')).toEqual([[expect.stringMatching(/data-lake\?prefix=exports%2F$/)]]);
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();
  await page
    .getByRole('grid', { name: 'Exports to S3' })
    .getByText(/table\/shop-import$/)
    .click();
  await page.getByRole('grid', { name: 'Items of shop-import' }).waitFor();
});
