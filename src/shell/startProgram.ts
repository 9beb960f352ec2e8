/*
 * Sets up what all main windows share and returns the handle through which the caller connects
 * windows, serves a browser or winds down. The log is opened before the first message is written
 * to it, while crash reports start without being awaited. Secrets and browser mode are created
 * once and passed on to the windows and to the background backend, so both ways of showing the
 * program work with the same objects.
 */
import { settingsStore } from '../backend/connections/settings/settingsStore';
import { ssoClients } from '../backend/connections/sso/ssoClients';
import { type Logger, logger, openProgramLog } from '../backend/logging/logger';
import { installLogRedaction } from '../backend/logging/redactLog';
import { finishWrites } from '../backend/tables/items/itemOperationHandlers';
import { readAutoUpdatesSetting } from './autoUpdates';
import { BackgroundBackend } from './BackgroundBackend';
import { BrowserMode } from './BrowserMode';
import { connectMainWindow } from './connectMainWindow';
import { startCrashReports } from './crashReports';
import { openExternal } from './desktop/services/openWithSystem';
import { provideServices } from './desktop/services/provideServices';
import type { ShellApp, ShellWindow } from './desktop/types';
import { keepSecrets } from './keepSecrets';
import type { ProgramSettings } from './ProgramSettings';
import { startUpdates } from './updates';

export interface Program {
  readonly logger: Logger;
  /** Puts the backend behind a window that was just created. */
  connect(mainWindow: ShellWindow): void;
  /** Lets the user's own browser show the program, and prints the link to it. */
  serveFromTerminal(): Promise<void>;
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
  const secrets = keepSecrets(app.channels, settings);
  const browserMode = new BrowserMode(settings);
  // Stays undefined until serveFromTerminal has run, so finishWork may find nothing to dispose of.
  let background: BackgroundBackend | undefined;

  return {
    logger,
    finishWork: async () => {
      background?.dispose();
      // Both waits run side by side. If one rejects, finishWork rejects at once and no longer
      // waits for the other.
      await Promise.all([finishWrites(), browserMode.close()]);
    },
    connect: mainWindow => {
      // A window that is already destroyed is passed over silently.
      if (!mainWindow.isDestroyed()) connectMainWindow(app, mainWindow, settings, { secrets, browserMode });
    },
    serveFromTerminal: async () => {
      // The two sides need each other: the backend sends through the browser mode, which exists
      // already, and the browser mode gets the backend's services only when it starts.
      background = new BackgroundBackend({ send: browserMode.send, secrets });
      const { services: backgroundServices, follow } = background;
      const { launchUrl, port } = await browserMode.start({ backgroundServices, follow });
      console.log(
        `Open this private link in a browser on this machine:\n\n  ${launchUrl}\n\n` +
          `From another one, first forward the port: ssh -L ${port}:127.0.0.1:${port} YOUR_SERVER\n` +
          'Whoever has the link can use your AWS profiles. Press Ctrl+C to end Sorvanta.',
      );
    },
  };
}
