/*
 * Drives a page of interface parts with real keys and clicks, and checks where the focus goes,
 * what a code editor reports and when a schema form objects. Locators are built afresh from
 * `kit.page` by small helpers, and `hasFocus` is polled wherever the focus moves some time after a
 * key. The editor tests expect absolute totals of edits and runs, so each needs an editor that
 * starts from zero. `kit.problems` is read at the end of a test, once the part in question has
 * done its work.
 */
import type { Locator } from 'playwright-core';
import { beforeEach, describe, expect, test } from 'vitest';
import { kitPageForTests } from '../../support/kitPage';

const kit = kitPageForTests();
const { section, press } = kit;
const dialog = (name: string) => kit.page.getByRole('dialog', { name });
/**
 * An element contains itself, so this holds for the control and for anything inside it. It looks
 * once and doesn't wait, so a focus that moves later has to be polled.
 */
const hasFocus = (control: Locator) => control.evaluate(element => element.contains(document.activeElement));

describe('a dialog', () => {
  const open = async () => {
    await section('Modals').getByRole('button', { name: 'Rename' }).click();
    return dialog('Rename the model');
  };

  test('keeps the focus inside, whatever opens in it, and gives it back', async () => {
    const rename = await open();
    const name = rename.getByRole('textbox');
    expect(await hasFocus(name)).toBe(true);
    await press('Shift+Tab');
    expect(await hasFocus(rename.getByRole('button', { name: 'Close Rename the model' }))).toBe(true);
    // The first Tab goes from the close button back to the text field, the second on to Region.
    await press('Tab', 'Tab');
    const region = rename.getByRole('button', { name: /Region/ });
    await press('Enter');
    await kit.page.getByRole('listbox').waitFor();
    await press('Escape');
    // Escape has to close the list alone and hand the focus to the button that opened it. The Tab
    // that follows counts from there, so it would land elsewhere if it came too early.
    await expect.poll(() => hasFocus(region)).toBe(true);

    await press('Tab');
    const menu = rename.getByRole('button', { name: 'Old model' });
    expect(await hasFocus(menu)).toBe(true);

    await press('Enter');
    await kit.page.getByRole('menuitem', { name: 'Keep a copy' }).waitFor();
    await press('Escape');
    await expect.poll(() => hasFocus(menu)).toBe(true);
    // Two Escapes have been pressed by now, one for the list and one for the menu. Had either gone
    // through to the dialog, it would be closed here; only the third one is meant for it.
    expect(await rename.isVisible()).toBe(true);
    await press('Escape');
    await expect.poll(() => hasFocus(section('Modals').getByRole('button', { name: 'Rename' }))).toBe(true);
  });

  test('opened from a menu gives the focus back to the button of the menu', async () => {
    const trigger = section('Modals').getByRole('button', { name: 'From a menu' });
    await trigger.press('Enter');
    // The first Enter opened the menu and this one chooses the entry that has the focus in it.
    // That entry goes away with its menu, so the focus can't return to it when the dialog closes
    // and has to go to the trigger.
    await press('Enter');
    await expect.poll(() => hasFocus(dialog('Rename the model').getByRole('textbox'))).toBe(true);
    await press('Escape');
    await expect.poll(() => hasFocus(trigger)).toBe(true);
  });

  test('never grows out of the window', async () => {
    // Less than the dialog wants, and more than a phone has.
    await kit.page.setViewportSize({ width: 650, height: 400 });
    await section('Modals').getByRole('button', { name: 'A long one' }).click();
    await expect
      .poll(() => dialog('Statements').evaluate(element => element.parentElement?.getAnimations().length))
      .toBe(0);
    const box = (await dialog('Statements').boundingBox())!;
    // With 16 pixels kept free at each edge, the right side may reach 634 and the bottom 384. The
    // box is measured only after the animations of the dialog's parent have ended, as it could
    // still move or grow before.
    expect(box.x + box.width).toBeLessThanOrEqual(650 - 16);
    expect(box.y).toBeGreaterThanOrEqual(16);
    expect(box.y + box.height).toBeLessThanOrEqual(400 - 16);
    // Without `exact` a name also matches as a part of a longer one, such as "Close Rename the
    // model" in the other dialog.
    expect(await dialog('Statements').getByRole('button', { name: 'Close', exact: true }).isVisible()).toBe(true);
    await kit.page.setViewportSize({ width: 1200, height: 800 });
  });
});

describe('a code editor', () => {
  const editor = (name = 'Item') => kit.page.getByRole('textbox', { name, exact: true });
  // The editor keeps its line elements in no dependable order, so they are sorted by their place
  // on the screen. It also draws spaces as non-breaking ones, which are turned back to let tests
  // compare with plain text.
  const lines = (name = 'Item') =>
    editor(name).evaluate(element =>
      [...element.closest('.code-editor')!.querySelectorAll('.view-line')]
        .sort((one, other) => one.getBoundingClientRect().top - other.getBoundingClientRect().top)
        .map(line => line.textContent?.replaceAll('\u00a0', ' ')),
    );
  const counts = () =>
    section('Code editor')
      .getByText(/^Edits/)
      .textContent();

  beforeEach(async () => {
    // Puts the caret into the second line, which is `lines()[1]`. The tests that press End first
    // rely on that.
    await section('Code editor').getByText('"customerId"').click();
  });

  test('takes over a text of its owner as one step that can be undone', async () => {
    await press('End', 'x');
    await section('Code editor').getByRole('button', { name: 'Replace the text' }).click();
    await expect.poll(lines).toEqual(['{ "replaced": true }']);
    // The typed "x" is the one edit. The text that came from the owner isn't reported back as an
    // edit.
    expect(await counts()).toBe('Edits: 1, runs: 0');
    await editor().focus();
    // The first undo takes back the whole replacement and leaves the "x"; the second takes back
    // the "x".
    await press('Control+z');
    expect((await lines())[1]).toBe('  "customerId": "C-10442",x');
    await press('Control+z');
    expect((await lines())[1]).toBe('  "customerId": "C-10442",');
    // Each undo counts as an edit: one for the typing and two for the undoing make 3.
    expect(await counts()).toBe('Edits: 3, runs: 0');
  });

  test('runs on Ctrl+Enter, once for each press, and breaks no line', async () => {
    const before = await lines();
    await kit.page.keyboard.down('Control');
    await kit.page.keyboard.down('Enter');
    // A second down with no up in between arrives as the repeat of a held key. It must not start a
    // second run, so the count stays at 1.
    await kit.page.keyboard.down('Enter');
    await kit.page.keyboard.up('Enter');
    await kit.page.keyboard.up('Control');
    expect([await counts(), await lines()]).toEqual(['Edits: 0, runs: 1', before]);
  });

  test('follows the theme of the page at once', async () => {
    const ground = () =>
      section('Code editor')
        .locator('.monaco-editor-background')
        .first()
        .evaluate(element => getComputedStyle(element).backgroundColor);
    const light = await ground();
    await kit.page.getByRole('button', { name: 'Dark', exact: true }).click();
    await expect.poll(ground).toBe('rgb(29, 31, 33)');
    // The same button switches back, and the colour read at the start must return.
    await kit.page.getByRole('button', { name: 'Dark', exact: true }).click();
    await expect.poll(ground).toBe(light);
  });

  test('in a dialog keeps its menu, and closes what it has opened before the dialog', async () => {
    await section('Code editor').getByRole('button', { name: 'In a dialog' }).click();
    await expect.poll(() => hasFocus(editor('Edited item'))).toBe(true);
    await dialog('Edit Item').getByText('"total"').click({ button: 'right' });
    await kit.page.getByText('Format Document').waitFor();
    await press('Escape');
    // Until the first menu is gone, its entry would pass for that of the second one.
    await kit.page.getByText('Format Document').waitFor({ state: 'detached' });
    await dialog('Edit Item').getByText('"total"').click({ button: 'right' });
    // The editor's menu takes no click that could belong to the one that opened it.
    await kit.page.getByText('Format Document').click({ delay: 200 });
    await expect.poll(() => lines('Edited item'), { timeout: 15_000 }).toContain('  "lines": [');

    await press('Control+f');
    const search = dialog('Edit Item').getByRole('textbox', { name: 'Find' });
    await expect.poll(() => hasFocus(search)).toBe(true);
    // Here Escape belongs to the search field. The focus goes back to the editor and the dialog
    // stays, until the next Escape closes it.
    await press('Escape');
    await expect.poll(() => hasFocus(editor('Edited item'))).toBe(true);
    expect(await dialog('Edit Item').isVisible()).toBe(true);
    await press('Escape');
    await dialog('Edit Item').waitFor({ state: 'detached' });
  });

  test('needs nothing from outside and obeys the policy of the page', async () => {
    // A bare "y" on a line of its own is no valid JSON, which gives the worker something to mark.
    // Waiting for the mark means that the worker has run before the problems are read.
    await press('End', 'Enter', 'y');
    // The mistake is marked by a worker.
    await section('Code editor').locator('.squiggly-error').first().waitFor();
    expect(kit.problems).toEqual([]);
  });
});

test('a schema form checks its data without code made at run time, which the policy forbids', async () => {
  const field = section('Schema forms').getByRole('textbox', { name: 'Session Hours' });
  // 0 lies just below the least value allowed, 1. Tab then leaves the field, as a user would.
  await field.fill('0');
  await field.press('Tab');
  await section('Schema forms').getByText('Enter 1 or more', { exact: true }).waitFor();
  expect(kit.problems).toEqual([]);
});
