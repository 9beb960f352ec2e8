import type { Page } from 'playwright-core';

/** Opens a table and chooses a file for it as a user does. Comes back when the program has read the file. */
export async function chooseImportFile(page: Page, table: string, path: string): Promise<void> {
  await page.getByRole('treeitem', { name: table, exact: true }).click();
  await page.getByRole('grid', { name: `Items of ${table}` }).waitFor();
  const browser = await page.context().newCDPSession(page);
  try {
    await browser.send('Page.enable');
    await browser.send('Page.setInterceptFileChooserDialog', { enabled: true });
    const isChosen = new Promise<void>((resolve, reject) => {
      browser.once('Page.fileChooserOpened', ({ backendNodeId = 0 }) => {
        browser.send('DOM.setFileInputFiles', { files: [path], backendNodeId }).then(() => resolve(), reject);
      });
    });
    await page.getByRole('button', { name: 'Import', exact: true }).click();
    await page.getByRole('menuitem', { name: 'Import from file' }).click();
    await isChosen;
  } finally {
    await browser.detach();
  }
  const wizard = page.getByRole('dialog', { name: 'Import Wizard' });
  await wizard.getByText(/^Analyzed/).waitFor();
}
