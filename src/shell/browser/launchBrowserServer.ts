import type { KeyValueStore } from '../../backend/connections/settings/openKeyValueStore';
import { isUserPort } from '../../shared/text/ports';
import {
  type BrowserServer,
  type BrowserServerOptions,
  DEFAULT_PORT,
  startBrowserServer,
} from './server/startBrowserServer';

const PORT_KEY = 'browserPort';

/**
 * Starts the server on the port of the last time, so that the page finds again what it stored in the browser, or on
 * another one when that is taken.
 */
export async function launchBrowserServer(
  options: Omit<BrowserServerOptions, 'port'>,
  settings: Pick<KeyValueStore, 'getItem' | 'setItem'>,
): Promise<BrowserServer> {
  const stored = await settings.getItem(PORT_KEY);
  const port = isUserPort(stored) ? stored : DEFAULT_PORT;
  const server = await startBrowserServer({ ...options, port }).catch((failure: NodeJS.ErrnoException) => {
    if (failure.code !== 'EADDRINUSE') throw failure;
    return startBrowserServer({ ...options, port: 0 });
  });
  try {
    await settings.setItem(PORT_KEY, server.port);
  } catch (failure) {
    await server.close();
    throw failure;
  }
  return server;
}
