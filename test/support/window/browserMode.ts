import type { Page } from 'playwright-core';
import type { Program } from '../program';
import { createFakePrograms } from './fakePrograms';
import { startUserBrowser } from './openTab';

/** The way of a program into its user's own browser. */
export interface BrowserMode {
  /** For the program, whose links then end here. */
  readonly environment: NodeJS.ProcessEnv;
  /** Opens the program in a tab, as its user does. */
  open(program: Program): Promise<Page>;
  /** Opens the private link once more. */
  openAgain(): Promise<Page>;
  close(): Promise<void>;
}

export async function prepareBrowserMode(): Promise<BrowserMode> {
  const programs = await createFakePrograms();
  await programs.add('xdg-open', {});
  const browser = await startUserBrowser();
  const lastLink = async () => (await programs.calls('xdg-open')).at(-1)?.[0] ?? '';
  return {
    environment: { PATH: programs.environment.PATH },
    async open({ page }) {
      await page.getByRole('button', { name: 'Settings', exact: true }).click();
      await page.getByRole('button', { name: 'Open in browser' }).click();
      await page.getByRole('button', { name: 'Open in browser' }).waitFor();
      return browser.openTab(await lastLink());
    },
    openAgain: async () => browser.openTab(await lastLink()),
    close: async () => {
      await browser.close();
      await programs.dispose();
    },
  };
}
