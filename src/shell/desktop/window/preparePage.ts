import type { Page } from 'puppeteer-core';
import { HELLO_BINDING } from '../messages/pageMessages';
import type { WindowOptions } from '../types';
import type { OpenedPage } from './AppPage';
import { applyPlace } from './windowBounds';

/** Makes the empty page of a new window ready for the first real one. The preload runs at the start of every document. */
export async function preparePage(page: Page, preload: string, window: WindowOptions): Promise<OpenedPage> {
  const session = await page.createCDPSession();
  await Promise.all([
    session.send('Page.enable'),
    session.send('Runtime.enable'),
    session.send('Runtime.addBinding', { name: HELLO_BINDING }),
    page.evaluateOnNewDocument(preload),
    applyPlace(session, window),
  ]);
  return { page, session };
}
