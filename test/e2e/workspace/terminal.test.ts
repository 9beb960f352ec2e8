/*
 * Drives the terminal of a running program through its page: a script is typed into the editor and
 * run, and the grid, the notices and the table itself show what came of it. One shop, one page and
 * one small web server are started once and shared, so a test begins with what the one before has
 * left, above all with the terminal open. `people` is both the content that `fillTable` restores
 * and the measure for what `stored` reads back.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { AttributeValue, DynamoDB } from '@aws-sdk/client-dynamodb';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { createTable } from '../../support/createTable';
import { type Shop, startShop } from '../../support/shop';

const TableName = 'people';
type Attributes = Record<string, AttributeValue>;

let website: Server;
let shop: Shop;
let dynamo: DynamoDB;
let page: Page;
let people: Attributes[];

beforeAll(async () => {
  // The header lets any origin read the answers, so a `TypeError` from `self.fetch` further down
  // cannot come from its absence.
  website = createServer(({ url }, response) => {
    response.writeHead(url === '/there' ? 200 : 404, { 'Access-Control-Allow-Origin': '*' }).end();
  });
  // Port 0 has the system choose a free one, so the address can be put together only after
  // listening has begun.
  await new Promise<void>(resolve => website.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(website.address() as AddressInfo).port}`;
  // Ada carries forms that a detour through plain JavaScript values easily damages: a set, bytes,
  // a map with `$` in a key, and a number of 38 digits, far more than a double holds. Tests
  // compare whole items, so any loss shows. The order by `id` matches that of `stored`.
  people = [
    {
      id: { S: 'ada' },
      firstName: { S: 'Ada' },
      email: { S: 'ada@example.org' },
      url: { S: `${address}/there` },
      website: { S: 'example.org' },
      tags: { SS: ['a', 'b'] },
      photo: { B: new Uint8Array([0, 1, 2]) },
      long: { N: '12345678901234567890123456789012345678' },
      odd: { M: { $number: { S: '5' } } },
    },
    { id: { S: 'bo' }, firstName: { S: 'Bo' }, email: { S: 'bo@example.org' }, url: { S: `${address}/gone` } },
  ];
  shop = await startShop({
    fill: async colleague => {
      await createTable(colleague, TableName);
      await createTable(colleague, 'places');
    },
  });
  dynamo = shop.colleague;
  await fillTable();
  page = shop.program.page;
  await page.getByRole('treeitem', { name: TableName }).click();
  await cell('ada').waitFor();
  await button('Terminal').click();
});

afterAll(async () => {
  // Either may still be unset when `beforeAll` has failed half way.
  await shop?.close();
  website?.close();
});

/**
 * Playwright otherwise takes a name as a part of the label and ignores case. `page` is read at
 * each call, so the helper may stand here before `beforeAll` has set it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const terminal = () => page.getByRole('region', { name: 'Terminal' });
const grid = () => page.getByRole('grid', { name: `Items of ${TableName}` });
const cell = (text: string) => grid().getByText(text, { exact: true });
/**
 * Reads what stands there at this moment, without waiting, as `rows` does too. Poll them unless
 * something else has already shown that the grid is up to date.
 */
const names = () => grid().getByRole('columnheader').allInnerTexts();
/**
 * The row of column headers is not counted. Without a grid the result is -1, which no expected
 * count matches.
 */
const rows = async () => (await grid().getByRole('row').count()) - 1;

/**
 * Putting alone would replace items of the same `id` but leave any others standing, so everything
 * is deleted first. The page learns nothing of this and must be told to refetch.
 */
async function fillTable(): Promise<void> {
  const { Items = [] } = await dynamo.scan({ TableName });
  for (const { id } of Items) await dynamo.deleteItem({ TableName, Key: { id: id! } });
  for (const Item of people) await dynamo.putItem({ TableName, Item });
}

/**
 * A scan promises no order by key, so the items are sorted to be comparable with `people`.
 */
async function stored(): Promise<Attributes[]> {
  const { Items = [] } = await dynamo.scan({ TableName });
  return Items.sort((a, b) => String(a.id?.S).localeCompare(String(b.id?.S)));
}

/**
 * Selecting everything first makes the new text replace the old one. The text arrives as one input
 * event, not key by key.
 */
async function write(script: string): Promise<void> {
  await terminal().locator('.monaco-editor').click();
  await page.keyboard.press('Control+A');
  await page.keyboard.insertText(script);
}

/**
 * Comes back as soon as the keys are pressed, not when the script has ended. The caller has to
 * wait for a sign of the result on the page.
 */
async function run(script: string): Promise<void> {
  await write(script);
  await page.keyboard.press('Control+Enter');
}

test('a script chooses the rows of the grid, and the table stays behind it', async () => {
  // "Ada" has three letters and stays, "Bo" has two and goes.
  await run('const transform = data => data.filter(({ firstName }) => firstName.length > 2)');
  await expect.poll(rows).toBe(1);
  expect(await cell('Ada').count()).toBe(1);
  // Closing the terminal brings back both rows of the table; opening it again shows the script's
  // one row without another run.
  await button('Terminal').click();
  await expect.poll(rows).toBe(2);
  await button('Terminal').click();
  await expect.poll(rows).toBe(1);
});

test('a script that never ends leaves the window to the user, who stops it', async () => {
  await run('function transform() { for (;;); }');
  await terminal().getByText('Running...').waitFor();
  // A click and a key that still work during the endless loop show that the script does not block
  // the page.
  await button('Add item').click();
  await page.keyboard.press('Escape');
  // The loop never gives way, so stopping cannot depend on any help from the script.
  await button('Stop').click();
  await run('const transform = data => data.slice(1)');
  await button('Run').waitFor();
  await expect.poll(rows).toBe(1);
});

test.each([
  { fault: 'throws', script: 'function transform() { throw new Error("No luck") }', message: 'No luck' },
  { fault: 'does not parse', script: 'const = 1', message: "Unexpected token '='" },
  {
    fault: 'returns a text',
    script: 'const transform = async () => "all"',
    message: 'Returned value is not an array.',
  },
  { fault: 'has no transform', script: '1', message: 'transform is not defined' },
  {
    fault: 'asks for a missing table',
    script: 'const transform = () => db.scan({ TableName: "lost" })',
    message: 'Requested resource not found',
  },
])('the user reads why a script gives nothing: it $fault', async ({ script, message }) => {
  await run(script);
  await terminal().getByText(`Error: ${message}`).waitFor();
});

test('rows of any form are shown', async () => {
  await run('const transform = () => [{ sum: NaN, twice: [1] }, { twice: [1] }, { twice: [1] }, null, "text", db.get]');
  // One row for each of the six entries: the two equal ones are not merged, and `null` and the
  // function count as well.
  await expect.poll(rows).toBe(6);
  // Entries that are not objects stand under `value`.
  expect(await names()).toEqual(['sum', 'twice', 'value']);
  expect(await cell('text').count()).toBe(1);
});

test('only through the program a script reaches modules and the network', async () => {
  // `/there` replaces the path of whichever `url` the first row has, so the status is 200 even if
  // that row is Bo's, whose own path would give 404.
  const status = "(await fetch(new URL('/there', url), { headers: new Headers() })).status";
  const refusal = 'await self.fetch(url).catch(error => error.name)';
  const folder = "require('node:path').join('a', 'b')";
  // The inner list is a single row, which the grid shows as JSON in one cell.
  await run(`const transform = async ([{ url }]) => [[${status}, ${refusal}, ${folder}]]`);
  await cell('[200,"TypeError","a/b"]').waitFor();
});

describe('a template', () => {
  beforeEach(async () => {
    // The table is changed behind the page's back, so the refetch has to follow the filling.
    await fillTable();
    await button('Refetch table data').click();
  });
  const load = async (label: string) => {
    await terminal().getByRole('combobox', { name: 'Load template' }).selectOption(label);
    await button('Run').click();
  };

  test('deletes the items that it says', async () => {
    await load('Delete where X');
    await cell('{"id":"bo"}').waitFor();
    expect((await names()).sort()).toEqual(['deleted', 'notDeleted']);
    // Comparing the whole item also proves that Ada was not touched.
    expect(await stored()).toEqual([people[0]]);
    await button('Terminal').click();
    await cell('bo').waitFor({ state: 'detached' });
    expect(await rows()).toBe(1);
    await button('Terminal').click();
  });

  test('goes by what the table holds now, whatever the rows show', async () => {
    // With the terminal closed, the wait makes sure that the page has loaded Bo without a
    // `website` before he gets one directly in the table. The script is thus offered an outdated
    // row, and still must not delete him.
    await button('Terminal').click();
    await cell('Bo').waitFor();
    const website = { website: { S: 'bo.example.org' } };
    await dynamo.putItem({ TableName, Item: { ...people[1], ...website } });
    await button('Terminal').click();
    await load('Delete where X');
    // The rows of the last run stand there until this one has ended.
    await expect.poll(names).toEqual(['notDeleted']);
    await cell('{"id":"bo"}').waitFor();
    await load('Add new attribute to each item');
    const newField = { S: '1' };
    // Bo's `website` has to survive: writing back the outdated row with `newField` added would
    // lose it.
    await expect.poll(stored).toEqual([
      { ...people[0], newField },
      { ...people[1], ...website, newField },
    ]);
  });

  test.each(['Complex Filter', 'Async Filter'])('filters: %s', async label => {
    await load(label);
    await expect.poll(rows).toBe(1);
    expect(await cell('ada').count()).toBe(1);
    // Filtering changes only what is shown; the table keeps both items.
    expect(await stored()).toEqual(people);
  });

  test('adds an attribute and leaves all others as they were', async () => {
    await load('Add new attribute to each item');
    await expect.poll(names).toContain('newField');
    expect(await stored()).toEqual(people.map(person => ({ ...person, newField: { S: '1' } })));
  });
});

test('a script that nobody sees is told, and goes on to its end when its table is left', async () => {
  await fillTable();
  await button('Refetch table data').click();
  // 20 rounds over two items make 40 updates, one awaited after the other. The delay keeps them
  // going while the terminal is closed and opened and the table is left.
  shop.line.delayMs = 100;
  // `ADD` starts a missing number at zero, so `seen` counts the rounds and ends at 20 only if none
  // was lost or done twice.
  const update =
    "await db.update({ TableName, Key: { id }, UpdateExpression: 'ADD seen :one', ExpressionAttributeValues })";
  await run(`const ExpressionAttributeValues = { ':one': 1 };
    async function transform(data) {
      for (let round = 0; round < 20; round++) for (const { id } of data) ${update};
      return data;
    }`);
  // Both items have been counted at least once, so the script is surely at work before the
  // terminal is closed.
  await expect.poll(stored, { interval: 20 }).toMatchObject([{ seen: {} }, { seen: {} }]);
  const notice = page.getByText('The script for people is still running');
  await button('Terminal').click();
  await notice.waitFor();
  await button('Terminal').click();
  await notice.waitFor({ state: 'detached' });
  await page.getByRole('treeitem', { name: 'places' }).click();
  await notice.waitFor();
  await page.getByText('The script for people has ended.').waitFor();
  expect(await stored()).toMatchObject([{ seen: { N: '20' } }, { seen: { N: '20' } }]);

  await page.getByRole('treeitem', { name: TableName }).click();
  await button('Terminal').click();
  // The word comes from the script above, so its text is still in the editor. It occurs there more
  // than once, and `waitFor` accepts only a single match.
  await terminal().getByText('round').first().waitFor();
  // The pause leaves time to go to the other table before the error is thrown.
  const wait = 'await new Promise(resolve => setTimeout(resolve, 1_500))';
  await run(`async function transform() { ${wait}; throw new Error('No luck') }`);
  await terminal().getByText('Running...').waitFor();
  await page.getByRole('treeitem', { name: 'places' }).click();
  await page.getByText('The script for people failed').waitFor();
});
