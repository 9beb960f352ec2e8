import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { dataDirectory } from '../backend/connections/settings/dataDirectory';
import { openKeyValueStore } from '../backend/connections/settings/openKeyValueStore';
import { ssoClients } from '../backend/connections/sso/ssoClients';
import { logger, openProgramLog } from '../backend/logging/logger';
import { installLogRedaction } from '../backend/logging/redactLog';
import { readAutoUpdatesSetting } from './autoUpdates';
import { createMainWindow, type ProgramSettings } from './createMainWindow';
import { createShellApp } from './desktop/createShellApp';
import { openExternal } from './desktop/services/openWithSystem';
import { provideServices } from './desktop/services/provideServices';
import { keyFile, keyRing } from './desktop/services/secrets/keySources';
import { NamedSecrets } from './desktop/services/secrets/NamedSecrets';
import { SecretStore } from './desktop/services/secrets/SecretStore';
import type { ShellWindow } from './desktop/types';
import { isDevelopmentMode } from './developmentMode';
import { startUpdates } from './updates';

const DEVELOPMENT_SERVER = 'http://127.0.0.1:3000';

/** Beside this file when built: the interface, and the script that windows run before it. */
const builtFile = (name: string) => fileURLToPath(new URL(name, import.meta.url));

const manifest = JSON.parse(readFileSync(builtFile('../package.json'), 'utf8')) as {
  productName: string;
  version: string;
};
const data = dataDirectory();
const isDevelopment = isDevelopmentMode(true);
const settings: ProgramSettings = {
  version: manifest.version,
  isDevelopment,
  pageAddress: isDevelopment ? `${DEVELOPMENT_SERVER}/` : '/',
  dataDirectory: data,
  logsDirectory: join(data, 'logs'),
  quit,
};

openProgramLog({ directory: settings.logsDirectory, fileName: 'main.log', alsoConsole: isDevelopment });
logger.info('Main process started...');
installLogRedaction();
startUpdates(readAutoUpdatesSetting());
ssoClients.openExternal = openExternal;

const app = createShellApp({
  name: manifest.productName,
  version: manifest.version,
  dataDirectory: data,
  host: 'sorvanta.localhost',
  interfaceDirectory: builtFile('./build'),
  preloadFile: builtFile('./preload.js'),
  contentSecurityPolicy: [
    "default-src 'none'",
    "script-src 'self'",
    "worker-src 'self'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self'",
    "img-src 'self' data:",
    "connect-src 'self' ws://sorvanta.localhost",
  ].join('; '),
  trustedOrigins: isDevelopment ? [DEVELOPMENT_SERVER] : [],
  browserPath: process.env.SORVANTA_BROWSER,
  // Lets tests look into the windows.
  browserArguments: process.env.SORVANTA_BROWSER_ARGUMENTS?.split(' ') ?? [],
  reportError: (message, error) => logger.error(message, error),
});
provideServices(app.services);
const secrets = new NamedSecrets(
  new SecretStore([keyRing(manifest.productName), keyFile(join(data, 'secret.key'))], logger.warn),
  openKeyValueStore(join(data, 'secrets')),
);
app.channels.handle('READ_SECRET', (_event, request) => secrets.read(request));
app.channels.handle('WRITE_SECRET', (_event, request) => secrets.write(request));

let mainWindow: ShellWindow | undefined;

/** Brings the main window forward, or a new one when it was closed. */
function showMainWindow(): void {
  if (!mainWindow || mainWindow.isDestroyed()) mainWindow = createMainWindow(app, settings);
  else mainWindow.show();
}

async function quit(): Promise<void> {
  await app.quit();
  process.exit();
}

app.on('activated', showMainWindow);
app.on('all-windows-closed', () => {
  if (process.platform !== 'darwin') void quit();
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => void quit());
process.on('uncaughtException', error => logger.error('An error was left unhandled', error));
process.on('unhandledRejection', error => logger.error('A failure was left unhandled', error));

try {
  if (await app.acquireLock()) {
    showMainWindow();
    await app.whenReady();
  }
} catch (error) {
  const message = error instanceof Error ? error.message : String(error);
  logger.error('Sorvanta could not start', error);
  console.error(message);
  process.exitCode = 1;
  await app.quit();
}
