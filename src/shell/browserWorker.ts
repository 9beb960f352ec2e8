/*
 * Runs the backend for one session in a worker thread. Its imports load ahead of time, then the
 * thread blocks until the gate opens. After that come the log, the redaction and the handlers for
 * stray errors, and last the router with its secrets, which are handed to the worker's start
 * together with the port.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';
import { dataDirectory } from '../backend/connections/settings/dataDirectory';
import { logger, openProgramLog } from '../backend/logging/logger';
import { installLogRedaction } from '../backend/logging/redactLog';
import { MessageRouter } from '../backend/messaging/MessageRouter';
import { startBrowserWorker } from '../backend/messaging/session/startBrowserWorker';
import { keepSecrets } from './keepSecrets';

/* The thread of one browser session. */

// Everything is loaded now; the page is still to come.
Atomics.wait(workerData.gate, 0, 0);

openProgramLog({ directory: join(dataDirectory(), 'logs'), fileName: 'browser.log' });
installLogRedaction();
// One failed message must not cost the user the whole session.
process.on('uncaughtException', error => logger.error('An error was left unhandled', error));
process.on('unhandledRejection', error => logger.error('A failure was left unhandled', error));

try {
  const manifest = readFileSync(new URL('../package.json', import.meta.url), 'utf8');
  const router = new MessageRouter();
  const secrets = keepSecrets(router, { name: JSON.parse(manifest).productName, dataDirectory: dataDirectory() });
  await startBrowserWorker({ port: parentPort!, router, secrets, hasDesktopServices: workerData.desktopServices });
} catch (error) {
  console.error('Browser backend failed to start', error);
  // In a worker thread this ends only the thread, with code 1; the main process goes on.
  process.exit(1);
}
