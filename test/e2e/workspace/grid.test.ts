/*
 * Works the grid with mouse and keyboard and checks where edits, focus, selection and scroll
 * position end up. The tests share one shop and one page and run in the order written: later ones
 * rely on the 1,000 loaded rows, on frozen columns or on the place in the grid that an earlier one
 * has left. Rows are addressed by position, so cell(3, 'status') means whatever item is third at
 * that moment. Most edits start with openCell(), and cellEditor() tells by its count whether a
 * cell is being edited.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Shop, startShop } from '../../support/shop';

let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startShop();
  page = shop.program.page;
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await grid().waitFor();
});
afterAll(() => shop?.close());

/**
 * beforeAll uses this constant further up. That works because the hook runs after the whole module
 * has been evaluated.
 */
const grid = () => page.getByRole('grid', { name: 'Items of orders' });
/**
 * The heading row has index 1, so row(1) looks for 2 and row(1000) for 1001. The attribute gives
 * the place in the whole list, whichever rows are in the DOM.
 */
const row = (number: number) => grid().locator(`[role=row][aria-rowindex="${number + 1}"]`);
const cell = (number: number, column: string) => row(number).getByRole('button', { name: `Edit ${column}` });
const scroll = () => grid().evaluate(({ scrollTop, scrollLeft }) => [scrollTop, scrollLeft]);
/**
 * Clicks the entries one after the other, so a submenu is reached by naming its parent first.
 */
const choose = async (...entries: string[]) => {
  for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click();
};

test('an edited cell is saved, and taken back from the history', async () => {
  const before = await cell(3, 'status').innerText();
  await cell(3, 'status').click();
  // The spaces at the start and in the middle are there on purpose: they have to survive editing,
  // saving and reading again.
  await page.keyboard.type('  now  lost');
  await page.keyboard.press('Enter');
  expect(await cell(3, 'status').innerText()).toBe('  now  lost');
  await page.getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('1 / 1 succeeded').waitFor();

  // Reads from the table again, so that the value seen next is the stored one and not a leftover
  // of the edit.
  await page.getByRole('button', { name: 'Refetch table data' }).click();
  await expect.poll(() => cell(3, 'status').innerText()).toBe('  now  lost');
  await page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();
  await page.getByRole('button', { name: 'Undo', exact: true }).click();
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  await expect.poll(() => cell(3, 'status').innerText()).toBe(before);
});

const cellEditor = () => page.getByRole('dialog', { name: 'Edit Attribute' }).getByRole('textbox');

/** For a moment, rows that have just moved open nothing. */
async function openCell(row: number, column: string): Promise<void> {
  // Every attempt clicks anew and then counts the editors, 0 or 1. The parameter hides the
  // function row() in here, while cell() goes on using the function.
  const open = async () => {
    await cell(row, column).click();
    return cellEditor().count();
  };
  await expect.poll(open).toBe(1);
}

test('the button saves the cell that is still being edited as well', async () => {
  await openCell(3, 'status');
  await page.keyboard.type('first');
  await page.keyboard.press('Enter');
  await openCell(4, 'status');
  // No Enter follows, so this text exists only in the open editor. The count of 2 below proves
  // that the button has saved it too.
  await page.keyboard.type('second');
  await page.getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('2 / 2 succeeded').waitFor();
  expect(await cell(4, 'status').innerText()).toBe('second');
  // The button is gone with the changes, and the keyboard among the rows again.
  await page.keyboard.press('Enter');
  expect(await cellEditor().inputValue()).toBe('second');
  await page.keyboard.press('Escape');
});

test('the cells of a row are filled in one after the other', async () => {
  await openCell(5, 'status');
  await page.keyboard.type('first line');
  // Alt+Enter breaks the line inside the cell, while a plain Enter would finish it.
  await page.keyboard.press('Alt+Enter');
  await page.keyboard.type('second');
  await page.keyboard.press('Tab');
  // Tab has stored the status and opened the next cell, total, which takes this number.
  await page.keyboard.type('12.5');
  await page.keyboard.press('Enter');
  expect(await cell(5, 'status').innerText()).toMatch(/^first line\s*second$/);
  expect(await cell(5, 'total').innerText()).toBe('12.5');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Shift+Tab');
  expect(await cellEditor().inputValue()).toContain('second');
  // The type of the value is asked for in a list.
  await page.keyboard.press('Alt+ArrowDown');
  // Closes just the list. The editor has to stay open, as the 7 typed below goes into it.
  await page.keyboard.press('Escape');
  await page.getByLabel('Attribute type').selectOption('Number');
  await page.keyboard.type('7');
  await page.keyboard.press('Enter');
  expect(await cell(5, 'status').innerText()).toBe('7');
  // Later tests wait for exactly "1 unsaved change", so nothing may be left over.
  await page.getByRole('button', { name: 'Discard All' }).click();
});

test('Tab stays with the item when its key changes', async () => {
  const orderId = await cell(6, 'orderId').innerText();
  await openCell(6, 'customerId');
  // The texts fill customerId, createdAt and orderId in turn. The first two are the key, so the
  // item may move between two presses of Tab, and the next text still has to reach the same item.
  for (const text of ['moved', '2026', 'O-new']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Tab');
  }
  await page.keyboard.press('Escape');
  await page.getByText('1 unsaved change').waitFor();
  // With its new key the item stands in the first row. Three edits of one item count as one
  // change, and after the discard row 6 holds the old item again.
  expect(await row(1).innerText()).toMatch(/moved\s+2026\s+O-new/);
  await page.getByRole('button', { name: 'Discard All' }).click();
  expect(await cell(6, 'orderId').innerText()).toBe(orderId);
});

test('who clicks a row and presses the keys for "Delete" means the row, and not the text of the cell', async () => {
  await openCell(5, 'status');
  await page.keyboard.press('Control+Delete');
  expect(await cellEditor().count()).toBe(0);
  await page.getByText('1 unsaved change').waitFor();
  // A deletion marks the row until it is saved, so its status stays readable. An empty text would
  // mean that the keys had cleared the cell.
  expect(await cell(5, 'status').innerText()).not.toBe('');
  await page.getByRole('button', { name: 'Discard All' }).click();
});

test('the keyboard stays with an item whose key changes', async () => {
  const editor = cellEditor();
  await openCell(8, 'customerId');
  await page.keyboard.type('moved');
  await page.keyboard.press('Enter');
  // The second Enter opens the cell that has the focus. "moved" in it shows that the focus went
  // along with the item, wherever its row is now.
  await page.keyboard.press('Enter');
  expect(await editor.inputValue()).toBe('moved');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard All' }).click();
});

test('a double click on what closes an editor opens nothing behind it', async () => {
  await openCell(2, 'status');
  const editor = page.getByRole('dialog', { name: 'Edit Attribute' });
  // Measured beforehand, because the button is gone after the first click.
  const save = (await editor.getByRole('button', { name: 'Save' }).boundingBox())!;
  await page.mouse.click(save.x + 5, save.y + 10);
  await editor.waitFor({ state: 'detached' });
  // Second half of the double click, sent by hand once the editor has gone, so that it surely
  // lands on what lies behind. clickCount 2 makes the browser treat it as part of a double click.
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  expect(await cellEditor().count()).toBe(0);
  expect(await row(2).getAttribute('aria-selected')).toBe('true');
});

test('a double click on what closes a dialog opens nothing behind it, although that fades', async () => {
  await page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();
  const close = page.getByRole('button', { name: 'Close', exact: true });
  await close.scrollIntoViewIfNeeded();
  await close.dblclick({ delay: 30 });
  await page.keyboard.press('Tab');
  expect(await cellEditor().count()).toBe(0);
});

test('a press on the next cell edits that one at once', async () => {
  const editor = cellEditor();
  await openCell(2, 'orderId');
  await cell(2, 'status').click();
  // The value is read without polling: the editor has to be at the new cell by the time the click
  // is done.
  expect(await editor.inputValue()).toBe(await cell(2, 'status').innerText());
  await page.keyboard.press('Escape');
  expect(await editor.count()).toBe(0);
});

test('who sorts with the mouse goes on in the first row', async () => {
  const heading = grid().getByRole('columnheader', { name: 'total' }).getByRole('button');
  for (const sort of ['ascending', 'descending']) {
    // Takes the first row out of view, so that the focus found there afterwards is due to the
    // sorting.
    await grid().evaluate(element => element.scrollTo({ top: 4000 }));
    await heading.click();
    await grid().locator(`[aria-sort=${sort}]`).waitFor();
    await expect.poll(() => row(1).locator(':focus').count()).toBe(1);
  }
  // The second round sorted descending, so the first row has the largest total. Enter has to open
  // just this cell, which shows that the focus is in the sorted column.
  const largest = await cell(1, 'total').innerText();
  await page.keyboard.press('Enter');
  expect(await cellEditor().inputValue()).toBe(largest);
  await page.keyboard.press('Escape');
  // The item that was selected before has moved away, and is no longer meant.
  await cell(3, 'status').click();
  await page.keyboard.press('Escape');
  await heading.click();
  await expect.poll(() => row(1).locator(':focus').count()).toBe(1);
  expect(await grid().locator('[role=row][aria-selected=true]').count()).toBe(0);
});

test('two rows are compared, and a value of one becomes the filter', async () => {
  await cell(1, 'status').click();
  // Closes the editor that the click has opened. The row stays selected, and the click with
  // Control adds row 4 to it.
  await page.keyboard.press('Escape');
  await row(4)
    .getByRole('gridcell')
    .first()
    .click({ modifiers: ['Control'] });
  await cell(4, 'customerId').click({ button: 'right' });
  await choose('Compare selected items…');
  await page.getByRole('dialog', { name: 'Visual item diff' }).getByText('orderId', { exact: true }).waitFor();
  await page.keyboard.press('Escape');

  const customer = await cell(4, 'customerId').innerText();
  await cell(4, 'customerId').click({ button: 'right' });
  await choose('Filter with...', `customerId = '${customer}'`);
  await page.getByText(/^Fetched \d+/).waitFor();
  const customers = await grid().getByRole('button', { name: 'Edit customerId' }).allInnerTexts();
  // Comparing sets checks that each row in view belongs to this customer, and fails as well if
  // there are no rows at all.
  expect(new Set(customers)).toEqual(new Set([customer]));
  // Brings back the 1,000 unfiltered rows, which the tests below need for row(1000).
  await page.getByRole('button', { name: 'Clear' }).click();
  await page.getByRole('button', { name: /^Scan/ }).first().click();
  await page.getByText(/1,000 found/).waitFor();
});

test('the keys of frozen columns stay in view, and the grid keeps its place behind another tab', async () => {
  await page.getByRole('button', { name: 'Change fetching options' }).click();
  // The switch is not inside its label text, so the path goes up to the parent that holds both.
  await page.getByText('Freeze key column(s)').locator('..').getByRole('switch').press('Space');
  await page.keyboard.press('Escape');
  await cell(1, 'customerId').click();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+End');
  await row(1000).waitFor();
  // Control+End has scrolled to the last row and far to the right. The key column can be visible
  // there only because it is frozen.
  expect(await cell(1000, 'customerId').isVisible()).toBe(true);
  const place = await scroll();
  // Both offsets have to be above zero, or finding the same place again below would prove nothing.
  expect(Math.min(...place)).toBeGreaterThan(0);

  await page.keyboard.press('Control+t');
  // Makes sure that the grid was really out of sight before the way back begins.
  await grid().waitFor({ state: 'hidden' });
  await page.getByRole('tab', { name: 'orders' }).click();
  expect(await scroll()).toEqual(place);
});

test('an editor that grows with its text leaves its cell in view', async () => {
  const edited = cell(1000, 'customerId');
  await openCell(1000, 'customerId');
  for (let line = 0; line < 6; line++) await page.keyboard.press('Shift+Enter');
  const overlap = async () => {
    const editor = (await page.getByRole('dialog', { name: 'Edit Attribute' }).boundingBox())!;
    // Distance from the top of the cell down to the bottom of the editor. An editor at 400 with a
    // height of 180 ends at 580; over a cell that starts at 580 this gives 0. Larger values mean
    // that the editor covers the cell, and one pixel is allowed.
    return editor.y + editor.height - (await edited.boundingBox())!.y;
  };
  await expect.poll(overlap).toBeLessThanOrEqual(1);
  await page.keyboard.press('Escape');
});

test('a column follows the edge that is dragged', async () => {
  // Goes back to the first row and column. It starts at row 1000, where the test before has left
  // the grid.
  await cell(1000, 'customerId').press('Control+Home');
  const heading = grid().getByRole('columnheader', { name: 'status' });
  const { x, y, width } = (await heading.boundingBox())!;
  await page.mouse.move(x + width, y + 10);
  await page.mouse.down();
  // The drag goes in four steps, so the page gets several moves as from a hand. A heading 200 wide
  // ends at 100, and its cells at 99.
  await page.mouse.move(x + width - 100, y + 10, { steps: 4 });
  await page.mouse.up();
  expect((await heading.boundingBox())?.width).toBe(width - 100);
  expect((await cell(1, 'status').boundingBox())?.width).toBeCloseTo(width - 101);
});

test('rows that are read again stay where they are, and others begin at the top', async () => {
  await cell(1, 'customerId').press('Control+End');
  const place = await scroll();
  const pages = () => shop.server.calls.filter(({ operation }) => operation === 'Scan').length;
  const pagesBefore = pages();
  await page.getByRole('button', { name: 'Refetch table data' }).click();
  // Ten more Scan calls show that the rows were really read again, and not just kept.
  await expect.poll(pages).toBe(pagesBefore + 10);
  await page.getByText('Incomplete, 1,000 found').waitFor();
  expect(await scroll()).toEqual(place);
  expect(await row(1000).getAttribute('aria-selected')).toBe('true');

  await cell(1000, 'customerId').click({ button: 'right' });
  await choose('Exclude this value');
  await page.getByRole('button', { name: /^Scan/ }).first().click();
  await row(1).waitFor();
  // Another filter gives other rows, so the old vertical position must not be carried over.
  expect((await scroll())[0]).toBe(0);
});

test('who corrects a value that has taken its item out of the rows does not open the next one', async () => {
  await cell(1, 'customerId').press('Home');
  const excluded = await cell(1, 'status').innerText();
  await cell(1, 'status').click({ button: 'right' });
  await choose('Exclude this value');
  await page.getByRole('button', { name: /^Scan/ }).first().click();
  await expect.poll(() => cell(1, 'status').innerText()).not.toBe(excluded);
  await openCell(1, 'status');
  // Gives the item the very value that the filter excludes, so it drops out of the rows at the
  // next fetch.
  await page.keyboard.type(excluded);
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+s');
  await page.getByText('1 / 1 succeeded').waitFor();
  await page.keyboard.press('Control+r');
  // Another status in row 1 tells that the fetch is done and a different item has moved up. Enter
  // must not open that one, although its row is selected.
  await expect.poll(() => cell(1, 'status').innerText()).not.toBe(excluded);
  await page.keyboard.press('Enter');
  expect(await cellEditor().count()).toBe(0);
  expect(await row(1).getAttribute('aria-selected')).toBe('true');
});

test('in a small window no button under the items lies on another', async () => {
  await page.setViewportSize({ width: 800, height: 600 });
  await page.getByRole('button', { name: 'Toggle auto-refresh' }).click();
  await page.getByRole('button', { name: 'Resume fetching' }).waitFor();
  const places = await page
    .locator('footer button')
    .evaluateAll(buttons => buttons.map(button => button.getBoundingClientRect()).filter(({ width }) => width > 0));
  // Guards the loop below, which would pass without checking anything if no buttons were found.
  expect(places.length).toBeGreaterThan(8);
  for (const [index, { left }] of places.entries()) {
    // Each button has to start at or after the right edge of the one before it, and the first at 0
    // or more. After a button from 0 to 40, one that starts at 44 passes and one at 38 fails.
    expect(left).toBeGreaterThanOrEqual(places[index - 1]?.right ?? 0);
  }
});
