import { type Browser, chromium, type Page } from 'playwright-core';
import { findBrowser } from '../../../src/shell/desktop/findBrowser';

/** A browser as its user has it: with tabs, a profile of its own, and no debugging by the program. */
export interface UserBrowser {
  /** Opens an address in a tab. */
  openTab(address: string): Promise<Page>;
  close(): Promise<void>;
}

/** The installed browser, without a window. */
export async function launchBrowser(more: readonly string[] = []): Promise<Browser> {
  const { path: executablePath, problem } = findBrowser();
  if (!executablePath) throw new Error(problem);
  // As root, in containers, Chromium starts only without its sandbox.
  return chromium.launch({ executablePath, args: [...(process.getuid?.() === 0 ? ['--no-sandbox'] : []), ...more] });
}

export async function startUserBrowser(): Promise<UserBrowser> {
  const browser = await launchBrowser();
  const context = await browser.newContext({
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
