/*
 * Drives the administration screens of the running program and checks the outcome both on the page
 * and through separate DynamoDB clients. The tests share one company and one page and run in
 * order, so tables, items and scripted replies that one test leaves behind are there for the next.
 * Each test first selects its profile: "local" for the service of its own, "company" for the
 * simulated AWS. The scripts make slow, rare or unusual answers happen on demand, and the recorded
 * calls show what the program really sent.
 */
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Company, startCompany } from '../../support/company';

let company: Company;
let page: Page;

beforeAll(async () => {
  company = await startCompany();
  page = company.program.page;
});
// If startCompany rejected, company is still undefined, and the optional call keeps the cleanup
// from adding a second error.
afterAll(() => company?.close());

/**
 * Playwright ignores exact when the name is a regular expression, so it matters for plain strings
 * only.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Without exact, "orders" would also match "orders-copy", which the backup test creates, and
 * Playwright refuses a click that fits two elements.
 */
const table = (name: string) => page.getByRole('treeitem', { name, exact: true });
/**
 * Matches part of a label and ignores case, unlike button and table.
 */
const field = (name: string) => page.getByRole('textbox', { name });
const select = (profile: 'company' | 'local') =>
  page.getByRole('combobox', { name: 'Active profile' }).selectOption(profile);

async function choose(tableName: string, entry: string): Promise<void> {
  await table(tableName).click({ button: 'right' });
  await page.getByRole('menuitem', { name: entry, exact: true }).click();
}

async function openDetails(tableName: string, tab: string): Promise<void> {
  await table(tableName).click();
  await page.getByRole('radio', { name: 'Schema' }).click();
  await page.getByRole('tab', { name: tab }).click();
}

test('a table is emptied, though the sidebar that began it is gone, and then deleted', async () => {
  const { local } = company;
  const credentials = { accessKeyId: 'test', secretAccessKey: 'secret' };
  const dynamo = new DynamoDB({ endpoint: local.url, region: 'eu-west-1', credentials });
  await select('local');
  await table('sessions').click();
  await page.getByRole('grid', { name: 'Items of sessions' }).waitFor();
  await choose('sessions', 'Truncate');
  // Holds up eight batch writes by 100 ms each. DynamoDB takes at most 25 items in a batch, so 320
  // items need at least 13 batches, and the work is still going on when the sidebar disappears.
  local.script('BatchWriteItem', { times: 8, delayMs: 100 });
  await field('Type TRUNCATE to confirm').fill('TRUNCATE');
  await page.keyboard.press('Enter');
  // How many are removed at this moment depends on timing, so only the scanned number is fixed.
  await page.getByText(/^Removed \d+ records \(320 scanned\)/).waitFor();
  // Pressed twice, it must not meet the button that cancels.
  await page.keyboard.press('Enter');
  // As when a session ends: the user cannot reach it behind the dialog.
  const toggleSidebar = () =>
    page.getByLabel('Tables', { exact: true }).evaluate(tables => (tables as HTMLElement).click());
  await toggleSidebar();
  // Waits until the tree has left the page, so that the success message below can't depend on the
  // part that opened the dialog.
  await table('sessions').waitFor({ state: 'detached' });
  await page.getByText('Table truncated!').waitFor();
  expect((await dynamo.scan({ TableName: 'sessions' })).Count).toBe(0);
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // The sidebar has to come back first, because choose clicks on a table in it.
  await toggleSidebar();

  await choose('sessions', 'Delete');
  await field('Type DELETE to confirm').fill('DELETE');
  await button('Delete Table').click();
  await table('sessions').waitFor({ state: 'detached' });
  // The exact list also shows that no other table was deleted along with it.
  expect((await dynamo.listTables({})).TableNames).toEqual(['orders']);
  dynamo.destroy();
});

test('a service of ones own says what it does not have', async () => {
  await select('local');
  await choose('orders', 'Backups...');
  await page.getByText('Backups are not available for this table.').waitFor();
  await button('Close').click();
  await openDetails('orders', 'Metrics');
  await page.getByText('Metrics not available').waitFor();
  await page.getByRole('tab', { name: 'Stream' }).click();
  await page.getByText('Streams are not enabled on orders').waitFor();
});

test('a backup is made, restored into another table and deleted', async () => {
  await select('company');
  await choose('orders', 'Backups...');
  await field('Backup name').fill('before-the-sale');
  await page.keyboard.press('Enter');
  const dialog = page.getByRole('dialog');
  await dialog.getByText('CREATING').waitFor();
  // Creating a backup must leave the focus in the name field, so that a keyboard user can go on
  // from there.
  expect(await field('Backup name').evaluate(name => name === document.activeElement)).toBe(true);
  // It looks again by itself.
  await dialog.getByText('AVAILABLE').waitFor();
  await button('Restore before-the-sale').click();
  await field('Target table name').fill('orders-copy');
  await page.keyboard.press('Enter');
  await page.getByText(/^Restoring into table orders-copy/).waitFor();
  const { Count } = await company.colleague.scan({ TableName: 'orders-copy', Select: 'COUNT' });
  // The copy holds the 1200 items that orders had when it was backed up. The tests further down
  // add items to orders, so moving this one below them would change the number.
  expect(Count).toBe(1200);

  await button('Delete before-the-sale').click();
  await field('Type DELETE to confirm').fill('DELETE');
  await page.keyboard.press('Enter');
  await dialog.getByText('No backups yet.').waitFor();
  expect((await company.colleague.listBackups({ TableName: 'orders' })).BackupSummaries).toEqual([]);
  await button('Close').click();
});

test('the figures of the charts are those of CloudWatch', async () => {
  // The keys serve as the Ids of the reply, by which the program tells the series apart. Consumed
  // units are sums over a minute: 600 / 60 gives 10 and 1800 / 60 gives 30, with a total of 2400.
  // Provisioned units are shown undivided, and the latencies 12 and 20 average 16.
  const measured: Record<string, number[]> = {
    consumedRead: [600, 1800],
    provisionedRead: [40, 40],
    latency_Scan: [12, 20],
  };
  company.aws.script('GetMetricData', {
    // The reply is computed from the request, so that the points begin at the start of whatever
    // period the page asks for.
    reply: ({ input }) => ({
      MetricDataResults: Object.entries(measured).map(([Id, Values]) => ({
        Id,
        Values,
        Timestamps: Values.map((_, index) => Number(input.StartTime) + 60 * index),
      })),
    }),
  });
  await select('company');
  await openDetails('orders', 'Metrics');
  const card = (title: string) =>
    page.getByRole('figure').filter({ has: page.getByRole('img', { name: title, exact: true }) });
  await card('Read capacity units').getByText('total 2400, last 30').waitFor();
  await card('Scan').getByText('avg 16 ms, max 20 ms').waitFor();
  const points = await card('Read capacity units').locator('circle title').allTextContents();
  // The time after "at" changes with each run and is cut off before comparing.
  expect(points.map(text => text.replace(/ at .*/, ''))).toEqual([
    'Consumed: 10 Units',
    'Consumed: 30 Units',
    'Provisioned: 40 Units',
    'Provisioned: 40 Units',
  ]);
});

test('changes of a table are followed across a split of its stream, until the user or the page goes', async () => {
  const { aws, colleague } = company;
  // Both images are needed, since the last row of a change shows the old value beside the new one.
  const StreamSpecification = { StreamEnabled: true, StreamViewType: 'NEW_AND_OLD_IMAGES' } as const;
  await colleague.updateTable({ TableName: 'orders', StreamSpecification });
  await select('company');
  await openDetails('orders', 'Stream');
  await button('Start tailing').click();
  // The first poll must be over before anything is written, so that the counts below start from
  // zero.
  await page.getByText(/^0 records, 1 open shard, polled/).waitFor();
  const write = (customer: string, note: string) =>
    colleague.putItem({
      TableName: 'orders',
      Item: { customerId: { S: customer }, createdAt: { S: 'now' }, note: { S: note } },
    });
  await write('first', 'a');
  await page.getByRole('button', { name: /INSERT customerId=first/ }).waitFor();
  aws.splitShards();
  // Customer "first" exists already and yields a MODIFY, the other two yield an INSERT each. With
  // the INSERT from before the split that makes 4 records, and the one shard has become two.
  for (const customer of ['first', 'second', 'third']) await write(customer, 'b');
  await page.getByText(/^4 records, 2 open shards/).waitFor();
  await page.getByRole('button', { name: /MODIFY customerId=first/ }).click();
  const change = page.getByRole('table').getByRole('row').last().getByRole('cell');
  // The key is the same in both images, so note is the attribute that differs: "a" before, "b"
  // after.
  expect(await change.allTextContents()).toEqual(['note', 'a', 'b']);

  const expectNoReading = async () => {
    const calls = aws.callsOf('GetRecords').length;
    await new Promise(resolve => setTimeout(resolve, 2_000));
    // One more call is allowed, because a poll may have been under way when the tab or page was
    // left. Continued tailing would show as further calls within the two seconds.
    expect(aws.callsOf('GetRecords').length).toBeLessThanOrEqual(calls + 1);
  };
  await page.getByRole('tab', { name: 'Schema' }).click();
  await expectNoReading();
  await page.getByRole('tab', { name: 'Stream' }).click();
  await button('Start tailing').click();
  // Tailing anew starts at 0 records and finds both shards of the split.
  await page.getByText(/^0 records, 2 open shards/).waitFor();
  // Reloading while tailing is on gives the page no chance to press stop, so the reading has to
  // end by itself.
  await page.reload();
  await expectNoReading();
});

test('what the items hold is explored, and items are found by their meaning', async () => {
  const { aws, colleague } = company;
  const key = { customerId: { S: 'A-1' }, createdAt: { S: 'now' } };
  // The 256 numbers match the Dimensions of the index described below; an item of another length
  // would not count as searchable.
  const embedding = { L: Array.from({ length: 256 }, (_, index) => ({ N: String(index) })) };
  await colleague.putItem({ TableName: 'orders', Item: { ...key, embedding } });
  await select('company');
  await openDetails('orders', 'Explore data');
  await button('Sample table').click();
  await page.getByText('More items exist beyond this page.').waitFor();
  await page.getByRole('textbox', { name: 'Find schema attribute' }).fill('lines[*].sku');
  await page.getByRole('row', { name: /^lines\[\*\]\.sku S, \d+/ }).waitFor();

  const { Table } = await colleague.describeTable({ TableName: 'orders' });
  const VectorIndexes = [
    {
      IndexName: 'by-meaning',
      IndexStatus: 'ACTIVE',
      Dimensions: 256,
      DistanceFunction: 'COSINE',
      VectorAttribute: { AttributeName: 'embedding' },
    },
  ];
  const described = { TableName: 'orders', TableArn: Table?.TableArn, VectorIndexes };
  // From here on the table is described with an active vector index over embedding. The real ARN
  // is kept, and the search is scripted too, so Score 0.25 is a fixed number to look for.
  aws.script('DescribeTable', { reply: { Table: described } });
  aws.script('SearchVectors', { reply: { SearchResults: [{ Item: { ...key, embedding }, Score: 0.25 }] } });
  await page.getByRole('tab', { name: 'Semantic search' }).click();
  await field('Search by meaning').fill('late deliveries');
  await page.getByRole('checkbox', { name: /^My indexed embeddings/ }).press('Space');
  await button('Search').click();
  await page.getByRole('row', { name: /#1 0\.25 .*A-1/ }).waitFor();
  await page.getByRole('row', { name: /A-1/ }).getByRole('button', { name: 'Find similar' }).click();
  await button('Search').click();
  await page.getByRole('row', { name: /#1 0\.25/ }).waitFor();
  // The last call comes from "Find similar" and must carry the item's own vector, number for
  // number, instead of one made from the typed text.
  expect(aws.callsOf('SearchVectors').at(-1)?.input).toMatchObject({ SearchVector: embedding.L });

  await page.getByRole('radio', { name: 'Data' }).click();
  // The first cell belongs to an item without an embedding, for which the menu entry explains
  // itself instead of searching.
  await page.getByRole('gridcell').first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Find similar…' }).click();
  await page
    .getByRole('dialog')
    .getByText(/^This item has no 256-dimension embedding/)
    .waitFor();
  await button('Close').click();
  // Scripted replies outlive the test that set them, so they are removed at the end.
  aws.clearScripts();
});
