import { join } from 'node:path';
import { openKeyValueStore } from '../backend/connections/settings/openKeyValueStore';
import { settingsStore } from '../backend/connections/settings/settingsStore';
import { ssoClients } from '../backend/connections/sso/ssoClients';
import { type Logger, logger, openProgramLog } from '../backend/logging/logger';
import { installLogRedaction } from '../backend/logging/redactLog';
import { finishWrites } from '../backend/tables/items/itemOperationHandlers';
import { readAutoUpdatesSetting } from './autoUpdates';
import { connectMainWindow } from './connectMainWindow';
import { startCrashReports } from './crashReports';
import { openExternal } from './desktop/services/openWithSystem';
import { provideServices } from './desktop/services/provideServices';
import { keyFile, keyRing } from './desktop/services/secrets/keySources';
import { NamedSecrets } from './desktop/services/secrets/NamedSecrets';
import { SecretStore } from './desktop/services/secrets/SecretStore';
import type { ShellApp, ShellWindow } from './desktop/types';
import type { ProgramSettings } from './ProgramSettings';
import { startUpdates } from './updates';

export interface Program {
  readonly logger: Logger;
  /** Puts the backend behind a window that was just created. */
  connect(mainWindow: ShellWindow): void;
  /** Completes the changes of items that are being saved, but lets nobody wait for long. */
  finishWork(): Promise<void>;
}

/** Starts what the program has once, however many main windows it opens. */
export function startProgram(app: ShellApp, settings: ProgramSettings): Program {
  openProgramLog({
    directory: settings.logsDirectory,
    fileName: 'main.log',
    alsoConsole: settings.isDevelopment,
  });
  logger.info('Main process started...');
  installLogRedaction();
  void startCrashReports(settingsStore);
  startUpdates(readAutoUpdatesSetting());

  ssoClients.openExternal = openExternal;
  provideServices(app.services);
  const secretStore = new SecretStore(
    [keyRing(settings.name), keyFile(join(settings.dataDirectory, 'secret.key'))],
    logger.warn,
  );
  const secrets = new NamedSecrets(secretStore, openKeyValueStore(join(settings.dataDirectory, 'secrets')));
  app.channels.handle('READ_SECRET', (_event, request) => secrets.read(request));
  app.channels.handle('WRITE_SECRET', (_event, request) => secrets.write(request));

  return {
    logger,
    finishWork: finishWrites,
    connect: mainWindow => {
      if (!mainWindow.isDestroyed()) connectMainWindow(app, mainWindow, settings, { secrets: secretStore });
    },
  };
}
