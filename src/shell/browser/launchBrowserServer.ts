import type { KeyValueStore } from '../../backend/connections/settings/openKeyValueStore';
import { isUserPort } from '../../shared/text/ports';
import {
  type BrowserServer,
  type BrowserServerOptions,
  DEFAULT_PORT,
  startBrowserServer,
} from './server/startBrowserServer';

type ServerOptions = Omit<BrowserServerOptions, 'port'>;

const PORT_KEY = 'browserPort';
/** For the time in which another program has the usual port. */
const SPARE_PORT_KEY = 'spareBrowserPort';

/**
 * Starts the server on its usual port, where the page finds again what it stored in the browser, or on a spare one while
 * that is taken.
 */
export async function launchBrowserServer(
  options: ServerOptions,
  settings: Pick<KeyValueStore, 'getItem' | 'setItem'>,
): Promise<BrowserServer> {
  const [usual, spare] = await Promise.all([settings.getItem(PORT_KEY), settings.getItem(SPARE_PORT_KEY)]);
  const ports = [isUserPort(usual) ? usual : DEFAULT_PORT, isUserPort(spare) ? spare : 0, 0];
  const server = await startOnFirstFree(ports, options);
  const isSpare = isUserPort(usual) && server.port !== usual;
  if (isSpare) {
    console.warn(
      `Another program uses port ${usual}. What your browser keeps for Sorvanta there is back once it is free.`,
    );
  }
  try {
    await settings.setItem(isSpare ? SPARE_PORT_KEY : PORT_KEY, server.port);
  } catch (failure) {
    await server.close();
    throw failure;
  }
  return server;
}

async function startOnFirstFree([port = 0, ...others]: readonly number[], options: ServerOptions) {
  try {
    return await startBrowserServer({ ...options, port });
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code !== 'EADDRINUSE' || others.length === 0) throw failure;
    return startOnFirstFree(others, options);
  }
}
