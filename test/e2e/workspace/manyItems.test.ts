/*
 * Works on more items than the grid has loaded: a bulk edit with its undo, then a copy of selected
 * rows into a table with a different key. What the dialogs report is checked against complete
 * scans of the tables. The fill callback runs while the shop starts and sets the client that the
 * tests later read with. The undo leaves the tickets as they were before the copy test begins.
 */
import type { DynamoDB } from '@aws-sdk/client-dynamodb';
import { DynamoDBDocument } from '@aws-sdk/lib-dynamodb';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createTable } from '../../support/createTable';
import { type Shop, startShop } from '../../support/shop';

/**
 * The closed tickets are there to show that a bulk edit of the open ones leaves the others alone.
 */
const OPEN = 2_000;
const CLOSED = 40;

let shop: Shop;
let page: Page;
let tables: DynamoDBDocument;

beforeAll(async () => {
  shop = await startShop({ fill: fillTables });
  page = shop.program.page;
  await page.getByRole('treeitem', { name: 'tickets' }).click();
  await grid().waitFor();
});
afterAll(() => shop?.close());

async function fillTables(dynamo: DynamoDB): Promise<void> {
  // Kept in the shared variable, because stored and the copy test reach the tables through it.
  tables = DynamoDBDocument.from(dynamo);
  await createTable(dynamo, 'tickets');
  await createTable(dynamo, 'archive', { number: 'N', owner: 'S' });
  // Ticket 9 is open and belongs to user-2, since 9 % 7 is 2; ticket 2000 is the first closed one.
  // The labels are a set, a type that the undo and the copy have to preserve.
  const tickets = Array.from({ length: OPEN + CLOSED }, (_, index) => ({
    id: String(index),
    owner: `user-${index % 7}`,
    status: index < OPEN ? 'open' : 'closed',
    labels: new Set(['a', String(index)]),
  }));
  // DynamoDB takes at most 25 writes in a batch. The 2,040 tickets make 82 batches, the last one
  // with 15.
  for (let start = 0; start < tickets.length; start += 25) {
    const writes = tickets.slice(start, start + 25).map(Item => ({ PutRequest: { Item } }));
    await tables.batchWrite({ RequestItems: { tickets: writes } });
  }
}

const grid = () => page.getByRole('grid', { name: 'Items of tickets' });
const cell = (text: string) => grid().getByText(text, { exact: true }).first();
const choose = async (...entries: string[]) => {
  for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click();
};

/**
 * One scan call returns a limited amount of data, so the loop goes on from LastEvaluatedKey until
 * there is none. A page without items does not end it as long as a key comes with it.
 */
async function stored(TableName: string): Promise<Record<string, unknown>[]> {
  const items: Record<string, unknown>[] = [];
  let ExclusiveStartKey: Record<string, unknown> | undefined;
  do {
    const read = await tables.scan({ TableName, ExclusiveStartKey });
    items.push(...(read.Items ?? []));
    ExclusiveStartKey = read.LastEvaluatedKey;
  } while (ExclusiveStartKey);
  return items;
}

/** Thousands of writes take their time on a busy machine. */
const patience = { timeout: 60_000 };

test('an attribute is set on all 2,000 matching items, and taken back from each', { timeout: 180_000 }, async () => {
  const before = await stored('tickets');
  await cell('open').click({ button: 'right' });
  await choose('Filter with...', "status = 'open'");
  // The pattern accepts 1,010 to 1,099, well below the 2,000 tickets that match. The bulk edit
  // therefore has to reach items that have not been found on the screen.
  await page.getByText(/ 1,0[1-9]\d found/).waitFor();
  await cell('open').click({ button: 'right' });
  await choose('Bulk edit all matching...');

  const dialog = page.getByRole('dialog', { name: 'Bulk edit all matching items in tickets' });
  await dialog.getByLabel('Path of row 1').fill('priority');
  await dialog.getByLabel('Value of row 1').fill('high');
  await dialog.getByText('+priority: "high"').first().waitFor();
  await dialog.getByRole('button', { name: 'Apply to all matching' }).click();
  await dialog.getByText('2,000 updated').waitFor(patience);
  // The length shows that no open ticket was missed, and the status check below shows that no
  // closed one was touched.
  const changed = (await stored('tickets')).filter(item => item.priority === 'high');
  expect(changed).toHaveLength(OPEN);
  expect(changed.every(item => item.status === 'open')).toBe(true);
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();

  await page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();
  await page.getByRole('button', { name: 'Undo last (2,000 items)' }).click();
  await page.getByText('2,000 changes reverted.').waitFor(patience);
  // A scan promises no useful order, so the items are compared by id. The comparison covers whole
  // items, which also shows that no trace of priority is left.
  const byId = (items: Record<string, unknown>[]) => new Map(items.map(item => [item.id, item]));
  expect(byId(await stored('tickets'))).toEqual(byId(before));
  await page.getByRole('dialog').getByRole('button', { name: 'Close', exact: true }).click();
});

test('rows are copied to a table with another key, beside the items there or over them', async () => {
  await cell('open').click();
  // The clicked row and two steps down with Shift make the three rows that the name of the dialog
  // below expects.
  for (const key of ['Escape', 'Shift+ArrowDown', 'Shift+ArrowDown']) await page.keyboard.press(key);
  const selected = await grid().getByRole('row', { selected: true }).allInnerTexts();
  // A row's text is split into lines and compared with the whole id, so that id 5 is not found in
  // a row that shows 15.
  const tickets = (await stored('tickets')).filter(({ id }) =>
    selected.some(text => text.split('\n').includes(`${id}`)),
  );
  // The archive has a numeric key, so a ticket with id '12' becomes an item with number 12 and
  // without id.
  const copies = tickets.map(({ id, ...attributes }) => ({ number: Number(id), ...attributes }));
  const [copy, ...otherCopies] = copies;
  // Has both key attributes of the first copy, so the two collide. Its text attribute tells
  // afterwards which of them survived.
  const existing = { number: copy?.number, owner: tickets[0]?.owner, text: 'older' };
  await tables.put({ TableName: 'archive', Item: existing });
  const archived = async () => new Map((await stored('archive')).map(item => [item.number, item]));
  const byNumber = (items: { number?: number | undefined }[]) => new Map(items.map(item => [item.number, item]));

  await cell('open').click({ button: 'right' });
  await choose('Copy to table...');
  const dialog = page.getByRole('dialog', { name: 'Copy 3 items from tickets to table...' });
  await dialog.getByLabel('Search tables').fill('arch');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  // Tickets have no attribute called number, so the source of that key has to be chosen. The owner
  // has the same name in both tables.
  await dialog.getByLabel('Source attribute for number').selectOption('id');
  await dialog.getByRole('button', { name: 'Copy 3 items', exact: true }).click();
  await dialog.getByText('1 skipped').waitFor();
  // Without overwriting, the older item stays as it was and the two other copies are added beside
  // it.
  expect(await archived()).toEqual(byNumber([existing, ...otherCopies]));

  await dialog.getByText('Overwrite existing items').click();
  await dialog.getByRole('button', { name: 'Copy again' }).click();
  await dialog.getByText('3 copied').waitFor();
  // Now the older item is replaced as a whole: its text is gone as well.
  expect(await archived()).toEqual(byNumber(copies));
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();
});
