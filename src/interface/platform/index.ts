import { createDesktopPlatform } from './desktopPlatform';
import type { Platform } from './types';

export type * from './types';

/** The one way out of the page. Read it where it is used: a test or a trial page may replace it at any time. */
export let platform: Platform = choosePlatform();

/** Puts a stand-in in the place of the real platform. */
export function setPlatform(replacement: Platform): void {
  platform = replacement;
}

function choosePlatform(): Platform {
  if (window.__sorvantaShell) return createDesktopPlatform(window.__sorvantaShell);
  return unconnectedPlatform();
}

function unconnectedPlatform(): Platform {
  return new Proxy({} as Platform, {
    get: () => {
      throw new Error('This page has no connection to Sorvanta. Open it from the program.');
    },
  });
}
