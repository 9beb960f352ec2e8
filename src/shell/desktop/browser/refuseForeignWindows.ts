import type { BrowserPage, RunningBrowser } from './RunningBrowser';

export interface OwnPages {
  readonly origin: string;
  isBootAddress(address: string): boolean;
}

/** A window that is just opening, and the developer tools. */
const TOLERATED = /^$|^about:blank$|^devtools:/;

/** Closes every page that the browser shows beside the program's windows, its own too. Other sites go where links go. */
export function refuseForeignWindows(
  browser: RunningBrowser,
  own: OwnPages,
  openOutside: (address: string) => void,
): void {
  const known = new Set<string>();
  const look = ({ targetId, url }: BrowserPage) => {
    if (own.isBootAddress(url)) known.add(targetId);
    if (known.has(targetId) || TOLERATED.test(url)) return;
    known.add(targetId);
    if (/^https?:/.test(url) && new URL(url).origin !== own.origin) openOutside(url);
    // It may have closed by itself.
    browser.send('Target.closeTarget', { targetId }).catch(() => {});
  };
  browser.pages.forEach(look);
  browser.on('page', look);
}
