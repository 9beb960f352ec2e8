import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type BrowserContext, chromium } from 'playwright-core';

/**
 * The windows of a program that runs in a process of its own, as pages to work with.
 * Its browser must have the argument "--remote-debugging-port=0", with which it outlives a program that crashes.
 */
export async function attachToWindows(dataDirectory: string): Promise<BrowserContext> {
  const [port] = (await readFile(join(dataDirectory, 'window', 'DevToolsActivePort'), 'utf8')).split('\n');
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const [context] = browser.contexts();
  if (!context) throw new Error('The program has no window.');
  return context;
}
