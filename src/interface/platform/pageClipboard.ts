import type { Platform } from './types';

/** The clipboard as the page itself reaches it. */
export const pageClipboard: Platform['clipboard'] = {
  writeText: async text => clipboardOfPage().writeText(text),
  readText: async () => clipboardOfPage().readText(),
};

/** Pages without a secure connection have none. */
function clipboardOfPage(): Clipboard {
  if (!('clipboard' in navigator)) throw new Error('Clipboard is unavailable');
  return navigator.clipboard;
}
