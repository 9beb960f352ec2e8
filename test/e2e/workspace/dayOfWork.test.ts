/*
 * Plays a working session on the orders table twice, once in the program's window and once in a
 * browser tab, and compares what the grid displays with what the table holds. shown() reads the
 * rendered rows, stored() scans the table through a second client, and both give rows of the same
 * form and order, so that they can be compared directly. The tests of one place share a shop and
 * build on each other: the customer filter that the first one sets last is still in force when the
 * later ones edit.
 */
import { DynamoDBDocument } from '@aws-sdk/lib-dynamodb';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { displayValue, isBinaryTag, type LosslessValue, normalizeItem } from '../../../src/shared/values';
import type { Program } from '../../support/program';
import type { SampleItem } from '../../support/samples/SampleTable';
import { type Shop, startShop } from '../../support/shop';
import { type BrowserMode, prepareBrowserMode } from '../../support/window/browserMode';
import { pressControl } from '../../support/window/pressControl';

/**
 * The first test ends with a filter on this customer, which leaves five orders. The later tests
 * edit these, and stored() selects the same ones by default.
 */
const customerId = 'C-1001';
let shop: Shop;
let program: Program;
let page: Page;
/** Somebody else who works on the same table. */
let colleague: DynamoDBDocument;

let browser: BrowserMode;

/** An item as the grid says it: texts by column, without the empty ones. */
type Row = Record<string, string>;

/**
 * Sorts in place by createdAt as text, so "2027-01-01" comes before "2027-01-02". As shown() and
 * stored() both end here, neither the order of a scan nor that of the grid matters in a
 * comparison. Each row needs a createdAt.
 */
const inOrder = (rows: Row[]) => rows.sort((a, b) => a.createdAt!.localeCompare(b.createdAt!));
const grid = () => page.getByRole('grid', { name: 'Items of orders' });
/**
 * The row is found by its orderId, because its position changes when createdAt is edited. An item
 * without an orderId, such as the one added below, cannot be reached this way: without a text the
 * filter lets every row through.
 */
const cell = ({ orderId }: Row, column: string) =>
  grid()
    .getByRole('row')
    .filter({ hasText: orderId! })
    .getByRole('button', { name: `Edit ${column}` });
/**
 * With exact, "Close" does not match a longer name that contains it. Playwright ignores exact for
 * a regular expression, so /^Undo last/ still matches a name that goes on after these words.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

interface Filter {
  name: string;
  value: string;
  type?: 'Number';
}

/** Puts one filter in the place of all others and runs it. */
async function find({ name, value, type }: Filter): Promise<void> {
  await button('Clear filters').click();
  await page.getByRole('combobox', { name: 'Attribute name' }).fill(name);
  // Leaves the name field, since the group looked up next is labelled with the name just entered.
  await page.keyboard.press('Tab');
  const filter = page.getByRole('group', { name: `Filter ${name}` });
  await filter.getByRole('textbox', { name: 'Attribute value' }).fill(value);
  // DynamoDB tells the number 59 from the text "59", so a filter on total finds nothing unless the
  // type is set.
  if (type) await filter.getByRole('combobox', { name: 'Value type' }).selectOption(type);
  await page.keyboard.press('Enter');
}

async function enterInCell(row: Row, column: string, text: string): Promise<void> {
  // For a moment, a row that has only just come to its place opens nothing.
  await vi.waitFor(async () => {
    // The double click is repeated together with the check. A single click followed by waiting
    // could wait for an editor that never opens.
    await cell(row, column).dblclick();
    expect(await page.getByRole('dialog', { name: 'Edit Attribute' }).isVisible()).toBe(true);
  });
  // The keys go to whatever has the focus, hence the check for the open dialog before. The typed
  // text is expected to replace the old value, not to be added to it.
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

async function enterInForm(name: string, text: string): Promise<void> {
  // Several entries can begin with the same name, such as the quantity of each order line. The
  // first one is taken, which agrees with the expectation below, where replace() without the g
  // flag changes just the first quantity.
  const entry = page.getByRole('treeitem', { name: new RegExp(`^${name}`) }).first();
  await entry.hover();
  await entry.getByRole('button', { name: 'Edit value' }).click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

/** What the grid says. */
async function shown(): Promise<Row[]> {
  // Runs inside the page and returns plain strings. It sees just the rows that are in the DOM at
  // that moment, so it suits short, filtered lists.
  const lines = await grid().evaluate(element =>
    Array.from(element.querySelectorAll('[role=row]'), row =>
      Array.from(row.querySelectorAll<HTMLElement>('[aria-colindex]'), ({ textContent }) => textContent.trim()),
    ),
  );
  // The first row holds the headings, which become the property names. A text belongs to the
  // heading with the same index, and empty ones are dropped: names [a, b, c] with texts ["1", "",
  // "3"] give { a: "1", c: "3" }. An attribute that an item lacks is therefore absent here just as
  // in stored().
  const [names = [], ...rows] = lines;
  return inOrder(
    rows.map(row => Object.fromEntries(row.flatMap((text, index) => (text ? [[names[index], text]] : [])))),
  );
}

/** What the table holds, as the grid should say it. */
async function stored(isWanted = (item: SampleItem) => item.customerId === customerId): Promise<Row[]> {
  // This is one scan call, and DynamoDB ends a call after 1 MB, so the sample table has to fit
  // into that.
  const { Items = [] } = await colleague.scan({ TableName: 'orders' });
  return inOrder(
    Items.filter(isWanted).map(item =>
      Object.fromEntries(Object.entries(normalizeItem(item)).map(([name, value]) => [name, textOf(value)])),
    ),
  );
}

/** A cell shows the beginning of a long text. */
const textOf = (value: LosslessValue) => `${isBinaryTag(value) ? 'B' : ''}${displayValue(value)}`.slice(0, 300);

describe.each(['the window', 'a browser tab'] as const)('in %s', place => {
  beforeAll(async () => {
    browser = await prepareBrowserMode();
    // The shop is started with the environment of the prepared browser, so the browser has to come
    // first.
    shop = await startShop({ environment: browser.environment });
    program = shop.program;
    colleague = DynamoDBDocument.from(shop.colleague);
    page = place === 'the window' ? program.page : await browser.open(program);
    // Room for every column.
    await page.setViewportSize({ width: 3200, height: 900 });
    await page.getByRole('treeitem', { name: 'orders' }).click();
    await grid().waitFor();
  });
  afterAll(async () => {
    await browser?.close();
    await shop?.close();
  });

  test('a stopped scan goes on to its end, and filters find just what matches', async () => {
    await page.getByText('Incomplete, 1,000 found').waitFor();
    await button('Resume fetching').click();
    await page.getByText(/^Fetched 1,200/).waitFor();
    // The heading row counts as well: 1,200 items and one heading make 1201.
    expect(await grid().getAttribute('aria-rowcount')).toBe('1201');

    await find({ name: 'total', value: '59', type: 'Number' });
    // Two digits and a comma cannot match the earlier "Fetched 1,200", so the wait does not end on
    // the status of the scan before.
    await page.getByText(/^Fetched \d\d,/).waitFor();
    expect(await shown()).toEqual(await stored(({ total }) => total === 59));

    await find({ name: 'customerId', value: customerId });
    await page.getByText(/^Fetched 5,/).waitFor();
    expect(await shown()).toEqual(await stored());
  });

  test('changes of every kind are in the table once they are saved, and out of it once they are undone', async () => {
    const before = await shown();
    // The rows come in order of createdAt, and the names tell what happens to each: a new status,
    // a new quantity, a new sort key, deletion, nothing.
    const [late, wrong, moved, cancelled, untouched] = before as [Row, Row, Row, Row, Row];
    await enterInCell(late, 'status', 'lost');

    await cell(wrong, 'status').click({ modifiers: ['Alt'] });
    await page.getByRole('radio', { name: 'Form View' }).click();
    await enterInForm('quantity', '9');
    await button('Save item changes').click();

    // createdAt belongs to the key, and DynamoDB cannot change a key in place. The old item has to
    // go and a new one has to come, yet this counts as one change below.
    await enterInCell(moved, 'createdAt', '2027-01-01');
    await cell(cancelled, 'status').click({ button: 'right' });
    await page.getByRole('menuitem', { name: /^Delete/ }).click();

    await button('Add item').click();
    await enterInForm('customerId', customerId);
    await enterInForm('createdAt', '2027-01-02');
    await button('Save new item').click();
    // One for each item touched: status, quantity, key, deletion and the new item. Until they are
    // saved, the table has to equal the state from before.
    await page.getByText('5 unsaved changes').waitFor();
    expect(await stored()).toEqual(before);

    await button('Save Changes').click();
    await page.getByText('5 / 5 succeeded').waitFor();
    // Listed by createdAt, as inOrder() returns them. The moved order now comes after the
    // untouched one, and the cancelled one is missing.
    const after = [
      { ...late, status: 'lost' },
      { ...wrong, lines: wrong.lines?.replace(/"quantity":\d/, '"quantity":9') },
      untouched,
      { ...moved, createdAt: '2027-01-01' },
      { customerId, createdAt: '2027-01-02' },
    ];
    expect(await stored()).toEqual(after);
    expect(await shown()).toEqual(after);

    await page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();
    await button(/^Undo last/).click();
    // The undo needs time to reach the table and then the grid, so both are polled.
    await expect.poll(stored).toEqual(before);
    await button('Close').click();
    await expect.poll(shown).toEqual(before);
  });

  test('what a colleague has changed meanwhile is neither overwritten nor lost', async () => {
    const [order] = (await shown()) as [Row];
    // Writes straight to the table, past the program. The attribute name goes in through a
    // placeholder because "status" is a reserved word in DynamoDB expressions.
    const change = (name: string, value: string) =>
      colleague.update({
        TableName: 'orders',
        Key: { customerId, createdAt: order.createdAt },
        UpdateExpression: 'SET #name = :value',
        ExpressionAttributeNames: { '#name': name },
        ExpressionAttributeValues: { ':value': value },
      });

    // First case: both sides change the same attribute. The save must leave "refunded" in the
    // table until the user decides.
    await change('status', 'refunded');
    await enterInCell(order, 'status', 'paid');
    await button('Save Changes').click();
    await page.getByText('The table holds "refunded", yours is "paid".').waitFor();
    expect((await stored())[0]).toEqual({ ...order, status: 'refunded' });
    await button('Take theirs').click();
    await expect.poll(shown).toEqual(await stored());

    // Second case: the colleague touches another attribute. The save goes through without a
    // question, and both values stand.
    await change('claim', 'open');
    await enterInCell(order, 'status', 'paid');
    await button('Save Changes').click();
    await expect.poll(async () => (await stored())[0]).toEqual({ ...order, status: 'paid', claim: 'open' });
    await expect.poll(shown).toEqual(await stored());

    // Third case: the grid has already displayed claim as "open" when it becomes "closed". The
    // first attempt asks to save again and displays both changes together; the second attempt
    // writes them.
    await change('claim', 'closed');
    await enterInCell(order, 'status', 'sent');
    await button('Save Changes').click();
    await page.getByText(/save again to keep both/).waitFor();
    expect((await shown())[0]).toEqual({ ...order, status: 'sent', claim: 'closed' });
    await button('Save Changes').click();
    await expect.poll(async () => (await stored())[0]).toEqual({ ...order, status: 'sent', claim: 'closed' });

    // The last save turned status from "paid" to "sent", and the item has changed since. The
    // forced undo takes back the status alone and leaves the colleague's "reopened".
    await change('claim', 'reopened');
    await page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();
    await button('Undo last').click();
    await button('Force undo').click();
    await expect.poll(async () => (await stored())[0]).toEqual({ ...order, status: 'paid', claim: 'reopened' });
    await button('Close').click();
    await expect.poll(shown).toEqual(await stored());
  });

  test.runIf(place === 'the window')(
    'the program does not end with unsaved changes before the user has agreed',
    async () => {
      const [row] = await shown();
      await enterInCell(row!, 'status', 'lost');
      const session = await program.windows.newCDPSession(page);
      const quit = async (answer: 'accept' | 'dismiss') => {
        // The wait starts before the keys are pressed, because an event that came earlier would be
        // missed.
        const asked = page.waitForEvent('dialog');
        // The browser takes no more keys until the question is answered.
        pressControl(session, 'q').catch(() => {});
        const question = await asked;
        expect(question.message()).toBe('Changes that are not saved will be lost. Quit Sorvanta?');
        await question[answer]();
      };
      await quit('dismiss');
      expect(await cell(row!, 'status').innerText()).toBe('lost');
      // Accepting ends the program, so nothing that needs it can follow in this place.
      await quit('accept');
      expect(await program.ended).toBe(0);
    },
  );
});
