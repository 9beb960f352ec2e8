import type { CDPSession } from 'puppeteer-core/internal/api/CDPSession.js';
import type { WindowOptions } from '../types';
import { applyPlace } from './windowBounds';

/**
 * Makes the empty page of a new window ready for the first real one. The preload runs at the start of every document.
 * The domain "Runtime" stays off: with it the page's scripts take three times as long to start.
 */
export async function preparePage(session: CDPSession, preload: string, window: WindowOptions): Promise<void> {
  await Promise.all([
    session.send('Page.enable'),
    session.send('Inspector.enable'),
    session.send('Page.addScriptToEvaluateOnNewDocument', { source: preload }),
    applyPlace(session, window),
  ]);
}
