/*
 * Tests the controls of the kit page in a browser, by keyboard and pointer as a user works with
 * them: menus, dialogs, toasts, tooltips and tabs, besides fonts and colours. `section` narrows a
 * search to one part of the page and `press` sends keys; `hasFocus` then asks the page where the
 * focus is, which many of these tests turn on. Where a change may take a moment the tests poll,
 * and elsewhere they compare directly.
 */
import type { Locator } from 'playwright-core';
import { beforeEach, describe, expect, test } from 'vitest';
import { findFaintTexts } from '../../support/contrast';
import { kitPageForTests } from '../../support/kitPage';

const kit = kitPageForTests();
const { section, press } = kit;
const entry = (name: string) => kit.page.getByRole('menuitem', { name });
const hasFocus = (control: Locator) => control.evaluate(element => element === document.activeElement);

test('the page loads nothing from outside and breaks no rule of its policy', async () => {
  const loadedFonts = () =>
    kit.page.evaluate(() => [...document.fonts].filter(font => font.status === 'loaded').map(font => font.family));
  await expect.poll(loadedFonts).toEqual(expect.arrayContaining(['Inter Variable', 'IBM Plex Mono']));
  expect(kit.problems).toEqual([]);
});

test('texts show the letters that they have', async () => {
  // A font may draw `->` as an arrow or `8x8` with a multiplication sign. Then two of the four
  // texts would be equally wide, and the set would hold fewer than four widths.
  const widths = await kit.page.evaluate(() =>
    ['8x8', '8×8', '->', '→'].map(text => {
      const shown = document.createElement('span');
      shown.textContent = text;
      document.body.append(shown);
      const { width } = shown.getBoundingClientRect();
      shown.remove();
      return width;
    }),
  );
  expect(new Set(widths).size).toBe(4);
});

test.each(['light', 'dark'])('every text can be read in the %s theme', async theme => {
  if (theme === 'dark') await kit.page.getByRole('button', { name: 'Dark' }).click();
  // Moves the pointer off the button just clicked, so that its hover colours are not measured.
  await kit.page.mouse.move(1, 1);
  // The code editor colours its text some time after it is there.
  await kit.page.locator('.bracket-highlighting-1').first().waitFor();
  await kit.page.getByText("'paid'", { exact: true }).waitFor();
  // Opened so that the entries of the menu are checked as well.
  await section('Menus and popovers').getByRole('button', { name: 'Export' }).press('Enter');
  expect(await findFaintTexts(kit.page)).toEqual([]);
});

test('a busy button keeps its size and the focus', async () => {
  // The names cover the buttons at rest and while busy, so the same six are found by index before
  // and after the change.
  const buttons = section('Buttons').getByRole('button', {
    name: /Query|Running|Copying|Check|Deleting|Saving|Save Item/,
  });
  const sizes = () => Promise.all([0, 1, 2, 3, 4, 5].map(index => buttons.nth(index).boundingBox()));
  const busy = await sizes();
  await section('Buttons').getByRole('button', { name: 'Finish' }).click();
  expect(await sizes()).toEqual(busy);

  await buttons.first().focus();
  // A click from a script does not move the focus, as one with the mouse would. If the first
  // button has lost it afterwards, turning busy is what took it away.
  await section('Buttons')
    .getByRole('button', { name: 'Start' })
    .evaluate(element => (element as HTMLElement).click());
  expect(await hasFocus(buttons.first())).toBe(true);
});

describe('a dropdown menu', () => {
  const trigger = () => section('Menus and popovers').getByRole('button', { name: 'Export' });
  const chosen = () =>
    section('Menus and popovers')
      .getByText(/^Chosen:/)
      .textContent();

  test('works with the keyboard alone and gives the focus back', async () => {
    await trigger().press('ArrowUp');
    expect(await hasFocus(entry('Delete'))).toBe(true);
    await press('Escape');
    await trigger().press('Enter');
    expect(await hasFocus(entry('Edit'))).toBe(true);

    // Two steps from Edit lead to the entry "Copy as", where ArrowRight opens the submenu and
    // ArrowLeft closes it without closing the menu itself.
    await press('ArrowDown', 'ArrowDown', 'ArrowRight');
    await entry('JSON').waitFor();
    await press('ArrowLeft');
    await entry('JSON').waitFor({ state: 'detached' });
    expect(await hasFocus(entry('Copy as'))).toBe(true);

    // From the long entry past the disabled one and the line to the last.
    await press('ArrowDown', 'ArrowDown');
    expect(await hasFocus(entry('Delete'))).toBe(true);
    await press('Enter');
    expect(await chosen()).toBe('Chosen: Delete');
    await expect.poll(() => hasFocus(trigger())).toBe(true);
  });

  test('ignores a disabled entry, and closes whole after a choice in a submenu', async () => {
    await trigger().click();
    // Without `force` Playwright would wait for the entry to become enabled.
    await entry('Restore').click({ force: true });
    expect(await chosen()).toBe('Chosen: nothing yet');
    await entry('Copy as').click();
    await entry('CSV').click();
    expect(await chosen()).toBe('Chosen: CSV');
    await expect.poll(() => kit.page.getByRole('menu').count()).toBe(0);
  });

  test('does not follow a pointer that merely lies where it opens', async () => {
    await trigger().click();
    // Leaves the pointer where "Copy as" will be when the menu opens again. After 400 ms a single
    // menu and the focus on Edit show that the entry under the resting pointer did not open its
    // submenu.
    await entry('Copy as').hover();
    await entry('JSON').waitFor();
    await press('Escape');
    await trigger().press('Enter');
    await kit.page.waitForTimeout(400);
    expect(await kit.page.getByRole('menu').count()).toBe(1);
    expect(await hasFocus(entry('Edit'))).toBe(true);
  });

  test('opens from an icon button, which keeps its tooltip', async () => {
    const more = section('Menus and popovers').getByRole('button', { name: 'More' });
    await more.click();
    expect(await more.getAttribute('aria-expanded')).toBe('true');
    await press('Escape');
    await kit.page.getByRole('tooltip', { name: 'More' }).waitFor();
  });
});

describe('a context menu', () => {
  const region = (name: string) => section('Menus and popovers').getByText(name, { exact: true });
  const entries = () => kit.page.getByRole('menuitem').allTextContents();

  // With room beneath, so that no menu has to move up.
  beforeEach(() => section('Menus and popovers').evaluate(element => element.scrollIntoView()));

  test('opens at the pointer, with the entries that the click itself has changed', async () => {
    const box = (await region('orders').boundingBox())!;
    await kit.page.mouse.click(box.x + 20, box.y + 10, { button: 'right' });
    const menu = (await kit.page.getByRole('menu').boundingBox())!;
    // The click is at 20, 10 from the corner of the region and the menu is expected at 20, 12: two
    // pixels below the pointer, with less than two of tolerance.
    expect(Math.abs(menu.x - box.x - 20)).toBeLessThan(2);
    expect(Math.abs(menu.y - box.y - 12)).toBeLessThan(2);
    expect(await hasFocus(entry('Edit'))).toBe(true);
    await entry('Edit').click();
    await section('Menus and popovers').getByText('Chosen: orders: Edit').waitFor();
  });

  test('shows every entry, also where too few fit below the pointer and above it', async () => {
    await kit.page.setViewportSize({ width: 1200, height: 280 });
    await region('orders').evaluate(element => {
      // Half of 280 leaves 140 pixels above the pointer and 140 below it. `isCut` is true when the
      // menu has more content than height, that is, when one would have to scroll.
      const pointer = { clientX: 300, clientY: innerHeight / 2 };
      element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, ...pointer }));
    });
    const isCut = () => kit.page.getByRole('menu').evaluate(menu => menu.scrollHeight > menu.clientHeight);
    expect(await isCut()).toBe(false);
    // Gives the page room again for the tests that follow.
    await kit.page.setViewportSize({ width: 1200, height: 800 });
  });

  test('opens only the innermost of two, and none without entries', async () => {
    await region('inner region').click({ button: 'right' });
    expect(await entries()).toEqual(['Inner action']);
    await press('Escape');
    await expect.poll(entries).toEqual([]);

    // `dispatchEvent` gives false when a listener has called `preventDefault`. True therefore
    // means that the kit left the event alone and the system can show its own menu.
    const isLeftToSystem = region('no entries').evaluate(element =>
      element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX: 5 })),
    );
    expect(await isLeftToSystem).toBe(true);
    expect(await entries()).toEqual([]);
  });

  test('moves to where the secondary click goes next, then gives the focus back', async () => {
    await region('orders').focus();
    await region('orders').click({ button: 'right' });
    const { x, y, width, height } = (await region('inner region').boundingBox())!;
    // Clicks while the first menu is still open. At the end the focus must return to "orders",
    // which had it before the first menu, and not get lost with an entry that is gone.
    await kit.page.mouse.click(x + width - 2, y + height / 2, { button: 'right' });
    await expect.poll(entries).toEqual(['Inner action']);
    await press('Escape');
    await expect.poll(() => hasFocus(region('orders'))).toBe(true);
  });

  test('called from the keyboard opens just inside the corner of a small element', async () => {
    const corner = await region('inner region').evaluate(element => {
      element.style.cssText = 'display: block; width: 10px; height: 40px; padding: 0; overflow: hidden';
      // Without coordinates the event has 0, 0, which does not say where the menu belongs, so the
      // place must come from the element.
      element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
      const { left, top } = element.getBoundingClientRect();
      return { x: left, y: top };
    });
    const menu = (await kit.page.getByRole('menu').boundingBox())!;
    // The element is 10 wide and 40 high. The menu is expected 10 to the right, where the width
    // ends, but 16 down, plus the same two pixels as below a pointer: a step of 16 in both
    // directions would land outside the element.
    expect(Math.abs(menu.x - corner.x - 10)).toBeLessThan(2);
    expect(Math.abs(menu.y - corner.y - 16 - 2)).toBeLessThan(2);
  });
});

test('a toast over a dialog can be clicked, and an equal one does not appear twice', async () => {
  const toasts = section('Toasts and dialogs');
  const opener = toasts.getByRole('button', { name: 'Open a dialog' });
  await opener.click();
  const dialog = kit.page.getByRole('dialog', { name: 'Export' });
  await dialog.getByRole('button', { name: 'Export', exact: true }).click();
  // The second click would raise an equal toast. Two of them would also make the next line fail,
  // since Playwright refuses to click when a name fits two buttons.
  await dialog.getByRole('button', { name: 'Export', exact: true }).click();
  await kit.page.getByRole('button', { name: 'Show Error Details' }).click();
  expect(await toasts.getByText(/^Details shown/).textContent()).toBe('Details shown: 1');
  expect(await dialog.isVisible()).toBe(true);

  await kit.page.getByRole('button', { name: 'Close notification' }).click();
  await expect.poll(() => kit.page.getByText('Export failed').count()).toBe(0);

  // Escape closes the menu first, then the dialog.
  const format = dialog.getByRole('button', { name: 'Format' });
  await format.click();
  await press('Escape');
  await expect.poll(() => hasFocus(format)).toBe(true);
  await press('Escape');
  await dialog.waitFor({ state: 'detached' });
  await expect.poll(() => hasFocus(opener)).toBe(true);
});

test('a tooltip that waits for its delay does not take the Escape of the dialog around it', async () => {
  await section('Menus and popovers').getByRole('button', { name: 'Popover', exact: true }).click();
  const popover = kit.page.getByRole('dialog', { name: 'Columns' });
  await popover.getByRole('button', { name: 'Hide all' }).hover();
  // Escape comes right after the pointer, while the tooltip is still waiting for its delay, and
  // has to close the popover.
  await press('Escape');
  await popover.waitFor({ state: 'detached' });
});

test('arrow keys move between tabs, Enter chooses, and closing one does not choose it', async () => {
  const tabs = section('Tabs');
  const panel = () => tabs.getByRole('tabpanel').textContent();
  await tabs.getByRole('tab', { name: 'orders', exact: true }).focus();
  await press('ArrowRight');
  expect(await hasFocus(tabs.getByRole('tab', { name: 'customers' }))).toBe(true);
  // The focus has moved on but the panel has not: only Enter chooses.
  expect(await panel()).toBe('The items of orders');
  await press('Enter');
  expect(await panel()).toBe('The items of customers');

  // Closes a tab that is not the chosen one, so the panel must stay as it was.
  await tabs.getByRole('button', { name: 'Close Designer' }).click();
  expect(await panel()).toBe('The items of customers');
  expect(await tabs.getByRole('tab', { name: 'Designer' }).count()).toBe(0);
});
