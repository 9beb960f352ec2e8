/*
 * Opens the program's page in the browser, starting its server on first use and keeping it for
 * later openings. Closing is final: it waits for a start under way, then closes that server.
 */
import type { BrowserServer } from './server/startBrowserServer';

type OpenedServer = Pick<BrowserServer, 'launchUrl' | 'close'>;

export interface OpenInBrowserOptions {
  start(): Promise<OpenedServer>;
  openExternal(address: string): Promise<void>;
}

export interface OpenInBrowserController {
  /** Starts the server the first time. Callers at the same time share one opening. */
  open(): Promise<void>;
  close(): Promise<void>;
}

export function createOpenInBrowserController({ start, openExternal }: OpenInBrowserOptions): OpenInBrowserController {
  let server: Promise<OpenedServer> | undefined;
  let opening: Promise<void> | undefined;
  let isClosing = false;

  async function openLink(): Promise<void> {
    server ??= start();
    const { launchUrl } = await server.catch(failure => {
      // Forgetting the failed promise lets the next call start afresh.
      server = undefined;
      throw failure;
    });
    // Closing may have begun during the wait; the page would then lead nowhere.
    if (!isClosing) await openExternal(launchUrl);
  }

  return {
    open: async () => {
      if (isClosing) throw new Error('Sorvanta is closing.');
      opening ??= openLink().finally(() => {
        opening = undefined;
      });
      return opening;
    },
    close: async () => {
      isClosing = true;
      // A failed start leaves nothing to close.
      const started = await server?.catch(() => undefined);
      await started?.close();
    },
  };
}
