/*
 * Opens the main window in the state its keeper gives and puts a backend behind it. The window
 * comes first, because the sender needs it; the store, the handlers and the desktop channels are
 * then built on that sender, followed by theme and menu. The page is loaded after that, and
 * closing the window ends what was set up for it.
 */
import { join } from 'node:path';
import { settingsStore } from '../backend/connections/settings/settingsStore';
import { ProfileStore } from '../backend/connections/store/ProfileStore';
import { logger } from '../backend/logging/logger';
import { registerBackendHandlers } from '../backend/messaging/registerBackendHandlers';
import { applicationMenu } from './applicationMenu';
import { createWindowStateKeeper } from './desktop/createWindowStateKeeper';
import { setApplicationMenu } from './desktop/menu/setApplicationMenu';
import { openExternal, openPath } from './desktop/services/openWithSystem';
import type { ShellApp, ShellWindow } from './desktop/types';
import { registerDesktopChannels } from './desktopChannels';
import { createLoggedSender } from './loggedSender';
import { productLinks } from './productLinks';
import { applyTheme, themeName } from './systemTheme';

export interface ProgramSettings {
  version: string;
  isDevelopment: boolean;
  /** Where windows find the interface. */
  pageAddress: string;
  dataDirectory: string;
  logsDirectory: string;
  quit(): Promise<void>;
}

/** Opens the main window with the backend behind it. What belongs to the window ends with it. */
export function createMainWindow(app: ShellApp, settings: ProgramSettings): ShellWindow {
  // The state must be known before the window is created, while manage needs the finished window,
  // hence two steps.
  const keeper = createWindowStateKeeper({
    width: 1440,
    height: 800,
    file: join(settings.dataDirectory, 'window-state.json'),
  });
  const window = app.createWindow(keeper.state);
  keeper.manage(window);

  const send = createLoggedSender(window);
  const store = new ProfileStore(send, app.channels);
  const wiring = registerBackendHandlers(store, send, app.channels);
  const removeDesktopChannels = registerDesktopChannels({
    app,
    sendToMain: send,
    openExternal,
    pageAddress: settings.pageAddress,
  });
  logger.info('Main Window created!');

  const syncOsTheme = () => {
    // An app-wide theme change may reach this listener when the window is already destroyed.
    if (window.isDestroyed()) return;
    applyTheme(window, app.theme).catch(error => logger.warn('Failed to set os_theme in renderer', error));
    send('THEME_CHANGED', { theme: themeName(app.theme) });
  };
  window.page.on('document-ready', syncOsTheme);
  app.theme.on('changed', syncOsTheme);

  setApplicationMenu(
    applicationMenu({
      version: settings.version,
      platform: process.platform,
      isDevelopment: settings.isDevelopment,
      links: productLinks,
      command: name => send(name),
      openExternal: address =>
        void openExternal(address).catch(error => logger.warn('The link could not be opened', error)),
      // A problem comes back as text and not as a rejection, so the result has to be tested.
      openLogsDirectory: () => void openPath(settings.logsDirectory).then(problem => problem && logger.warn(problem)),
      openDevTools: () => window.page.openDevTools(),
      clearSettings: () => settingsStore.clear(),
      quit: () => void settings.quit(),
    }),
    window,
  );

  // The theme and the channels belong to the app and can outlive the window; a listener left there
  // would go on being called for it. The wiring ends before the store it uses.
  window.once('closed', () => {
    app.theme.removeListener('changed', syncOsTheme);
    removeDesktopChannels();
    wiring.dispose();
    store.dispose();
  });

  logger.info(`Opening ${settings.pageAddress}`);
  // Not awaited: the caller gets the window while its page still loads, and a failed load is only
  // logged.
  window.page.load(settings.pageAddress).catch(error => logger.error('Error file loading URL', error));
  return window;
}
