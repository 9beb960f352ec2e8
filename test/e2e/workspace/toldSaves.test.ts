/*
 * Checks what a page tells of changes that were under way when it was loaded anew or when the
 * program was killed. All tests share one shop with 30 people and run in order, so each must leave
 * the page and its notices fit for the next. To hit the middle of the work, a test delays the
 * line, polls the table until some changes are done, and only then interrupts.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { countPeople, openPeople, startPeopleShop } from '../../support/peopleShop';
import type { Shop } from '../../support/shop';

let shop: Shop;
let page: Page;

beforeAll(async () => {
  shop = await startPeopleShop();
  page = shop.program.page;
  await openPeople(page);
});
afterAll(() => shop?.close());

const button = (name: string) => page.getByRole('button', { name, exact: true });
const openHistory = () => page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();

/** What the page says of changes that an earlier one has made. */
async function savesTold(): Promise<string[]> {
  // Each direct child is one notice. Nothing is waited for here, so a test first waits for a text
  // that it expects, or a late notice would be missed.
  const notices = await page.getByLabel('Notifications').locator('> *').allInnerTexts();
  return notices.filter(text => text.includes('change'));
}

/** Loaded anew within a second, a page tells once more what it has just told. Nobody is as fast as a test. */
const pageKnowsWhatWasTold = () => page.waitForTimeout(1000);

/**
 * Asks the table and not the page, so it also works while the page is busy or gone.
 */
const checkedCount = () => countPeople(shop, 'attribute_exists(checked)');

async function checkAll(): Promise<void> {
  await page.getByRole('gridcell').first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Bulk edit all matching...' }).click();
  await page.getByLabel('Path of row 1').fill('checked');
  await button('Apply to all matching').click();
  await page.getByText('30 updated').waitFor();
  await button('Close').last().click();
}

test('what was told and cleared does not come back with the next page', async () => {
  await checkAll();
  await openHistory();
  await button('Undo last (30 items)').click();
  await page.getByText('30 changes reverted.').waitFor();
  await button('Clear').click();
  // Without this pause the reloaded page might rightly repeat a notice, and the empty list
  // expected below would fail.
  await pageKnowsWhatWasTold();
  await page.reload();
  await openPeople(page);
  await openHistory();
  await page.getByText('No changes recorded yet').waitFor();
  expect(await savesTold()).toEqual([]);
  await button('Close').last().click();
});

test('when the program is killed during an undo of many, the next start tells of it in one sentence', async () => {
  await checkAll();
  // A browser takes its time to write down what the page has stored.
  await page.waitForTimeout(2000);
  await openHistory();
  // Set only after `checkAll`, so that the bulk edit runs at full speed and the undo alone is
  // slow.
  shop.line.delayMs = 150;
  await button('Undo last (30 items)').click();
  // More than ten of the 30 are undone by now, and the kill should come before the rest.
  await expect.poll(checkedCount, { interval: 20 }).toBeLessThan(20);
  shop.program.kill();
  await shop.program.ended;
  shop.line.delayMs = 0;
  // The helpers use the shared `page`, so it has to be replaced by that of the new start.
  page = await shop.program.restart();
  await openPeople(page);
  await page.getByText('during an undo').waitFor();
  const [text = '', ...others] = await savesTold();
  expect(others).toEqual([]);
  const undone = text.match(/(\d+) of 30 changes of people were undone/)?.[1];
  // The sentence may lack this part, which then counts as 0. A single change is written as the
  // word "One".
  const inDoubt = text.match(/(\d+|One) changes? had no answer/)?.[1] ?? 0;
  const remaining = await checkedCount();
  // A change without an answer may or may not have reached the table, so only a range is certain.
  // With 12 undone and 3 in doubt, between 15 and 18 items still have `checked`. If the sentence
  // did not match, `undone` becomes NaN and this comparison fails.
  expect(remaining).toBeLessThanOrEqual(30 - Number(undone));
  expect(remaining).toBeGreaterThanOrEqual(30 - Number(undone) - (inDoubt === 'One' ? 1 : Number(inDoubt)));
  await openHistory();
  // Undone changes are entries of their own beside the 30 of the bulk edit: 12 undone give 42
  // entries.
  await page.getByText(`${30 + Number(undone)} entries, 30 undoable`).waitFor();
  await button('Close').last().click();
});

test('a page that is loaded anew during a bulk edit tells of it, and can stop it', async () => {
  await page.getByRole('gridcell').first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Bulk edit all matching...' }).click();
  await page.getByLabel('Path of row 1').fill('late');
  shop.line.delayMs = 700;
  await button('Apply to all matching').click();
  const lateCount = () => countPeople(shop, 'attribute_exists(late)');
  await expect.poll(lateCount, { interval: 20 }).toBeGreaterThan(0);
  // Must be in place before the reload, which raises the question. `once` leaves no listener
  // behind for later dialogs.
  page.once('dialog', dialog => dialog.accept());
  await page.reload();
  await page.getByText('A bulk edit of people is still running').waitFor();
  await button('Stop it').click();
  await page.getByText('still running').waitFor({ state: 'detached' });
  // Lifted only after the edit has stopped; at full speed earlier, it could have finished all 30
  // before the stop took effect.
  shop.line.delayMs = 0;
  await page.getByText(/\d of 30 changes of people were saved.* \d+ were not tried\.$/).waitFor();
  expect(await lateCount()).toBeLessThan(30);
  await openPeople(page);
  // The next test expects exactly one notice, so this one must not be told again after its reload.
  await pageKnowsWhatWasTold();
});

test('a page that is loaded anew during a save tells once how many changes were saved', async () => {
  // Opening an editor and leaving it with Escape puts the keyboard into the grid, so the next keys
  // select all rows and delete them.
  await page.getByRole('button', { name: 'Edit id' }).first().click();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+Delete');
  await page.getByText('30 unsaved changes').waitFor();
  shop.line.delayMs = 700;
  await button('Save Changes').click();
  await expect.poll(() => countPeople(shop), { interval: 20 }).toBeLessThan(30);
  page.once('dialog', dialog => dialog.accept());
  await page.reload();
  await page.getByRole('treeitem', { name: 'people' }).click();
  // The reload came in the middle of the save, yet all 30 deletions are carried out and reported
  // together.
  await page.getByText('30 of 30 changes of people were saved').waitFor();
  expect(await savesTold()).toHaveLength(1);
  await openHistory();
  await button('Undo last (30 items)').waitFor();
});
