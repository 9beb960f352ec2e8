import { createBrowserPlatform } from './browser/browserPlatform';
import { createDesktopPlatform } from './desktopPlatform';
import type { Platform } from './types';

export { type FilePromptRequest, promptForText } from './browser/promptForText';
export type * from './types';

/** The one way out of the page. Read it where it is used: a test or a trial page may replace it at any time. */
export let platform: Platform = choosePlatform();

/** Puts a stand-in in the place of the real platform. */
export function setPlatform(replacement: Platform): void {
  platform = replacement;
}

/** A page outside the program's windows is one in the user's own browser. */
function choosePlatform(): Platform {
  return window.__sorvantaShell ? createDesktopPlatform(window.__sorvantaShell) : createBrowserPlatform();
}
