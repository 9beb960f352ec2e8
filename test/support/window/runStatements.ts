import type { Page } from 'playwright-core';

/** Types PartiQL statements that write into the editor of the open table, and runs them as a batch. */
export async function runStatements(page: Page, statements: readonly string[]): Promise<void> {
  await page.getByRole('radio', { name: 'SQL', exact: true }).click();
  await page
    .getByRole('textbox', { name: /SQL|PartiQL/ })
    .first()
    .focus();
  await page.keyboard.press('Control+A');
  await page.keyboard.insertText(statements.join(';\n'));
  await page.keyboard.press('Control+Enter');
  await page.getByRole('button', { name: `Run ${statements.length} statements`, exact: true }).click();
}
