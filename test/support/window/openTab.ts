import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { findBrowser } from '../../../src/shell/desktop/findBrowser';

/** A browser as its user has it: with tabs, a profile of its own, and no debugging by the program. */
export interface UserBrowser {
  /** Opens an address in a tab. */
  openTab(address: string): Promise<Page>;
  close(): Promise<void>;
}

export async function startUserBrowser(): Promise<UserBrowser> {
  const { path: executablePath, problem } = findBrowser();
  if (!executablePath) throw new Error(problem);
  const browser = await chromium.launch({
    executablePath,
    // As root, in containers, Chromium starts only without its sandbox.
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  const context: BrowserContext = await browser.newContext({
    acceptDownloads: true,
    viewport: { width: 1440, height: 800 },
  });
  return {
    openTab: async address => {
      const page = await context.newPage();
      await page.goto(address);
      return page;
    },
    close: () => browser.close(),
  };
}
