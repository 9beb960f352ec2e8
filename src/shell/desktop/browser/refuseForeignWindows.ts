import type { Browser, Target } from 'puppeteer-core';

export interface OwnPages {
  readonly origin: string;
  isBootAddress(address: string): boolean;
}

/** Closes every web page that the browser shows beside the program's windows. Other sites go where links go. */
export function refuseForeignWindows(browser: Browser, own: OwnPages, openOutside: (address: string) => void): void {
  const known = new WeakSet<Target>();
  const look = (target: Target) => {
    const address = target.url();
    if (own.isBootAddress(address)) known.add(target);
    if (known.has(target) || target.type() !== 'page' || !/^https?:/.test(address)) return;
    known.add(target);
    if (new URL(address).origin !== own.origin) openOutside(address);
    void target.page().then(page => page?.close());
  };
  browser.targets().forEach(look);
  browser.on('targetcreated', look);
  browser.on('targetchanged', look);
}
