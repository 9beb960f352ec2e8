/*
 * Hides the welcome page and then asks for the reset twice: Escape must leave the page hidden, and
 * the confirmed reset must bring it back.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startShop } from '../../support/shop';

test('a reset asks once, says what goes, and brings the welcome page back', async () => {
  const shop = await startShop();
  // Registered right after the start, so the shop is closed even when a later step fails.
  onTestFinished(() => shop.close());
  const { page } = shop.program;
  const dialog = page.getByRole('dialog', { name: 'Reset all settings?' });
  const welcomeSwitch = page.getByText('Show welcome page on startup');
  const chooseReset = async () => {
    for (const key of ['F10', 'ArrowRight', 'r', 'Enter']) await page.keyboard.press(key);
    await dialog.getByText('The choice to hide the welcome page').waitFor();
  };

  await welcomeSwitch.click();
  await welcomeSwitch.waitFor({ state: 'hidden' });
  await chooseReset();
  await page.keyboard.press('Escape');
  // `count` does not wait, so the dialog has to be gone before the check below means anything.
  await dialog.waitFor({ state: 'hidden' });
  expect(await welcomeSwitch.count()).toBe(0);

  await chooseReset();
  await dialog.getByRole('button', { name: 'Reset all settings', exact: true }).click();
  await welcomeSwitch.waitFor();
  await dialog.waitFor({ state: 'hidden' });
});
