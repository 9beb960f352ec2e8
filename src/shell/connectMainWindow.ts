/*
 * Wires a main window to the program: backend handlers, theme, modules for scripts, menu, the
 * hand-over to a browser and the way to quit. One send function carries events to the window and
 * to browser mode alike, and the store, the handlers and the desktop channels share it. The page
 * is loaded last, when the wiring is in place, and the window's closed event undoes what was
 * registered on the app.
 */
import { createRequire } from 'node:module';
import { ProfileStore } from '../backend/connections/store/ProfileStore';
import { logger } from '../backend/logging/logger';
import { type BackendServices, registerBackendHandlers } from '../backend/messaging/registerBackendHandlers';
import { productLinks } from '../shared/productLinks';
import type { SendFunction } from '../shared/protocol/messaging';
import { applicationMenu } from './applicationMenu';
import type { BrowserMode } from './BrowserMode';
import { createOpenInBrowserController } from './browser/createOpenInBrowserController';
import { setApplicationMenu } from './desktop/menu/setApplicationMenu';
import { showErrorBox } from './desktop/services/dialogs/showErrorBox';
import { openExternal, openPath } from './desktop/services/openWithSystem';
import type { ShellApp, ShellWindow } from './desktop/types';
import { registerDesktopChannels } from './desktopChannels';
import { hasUnsavedChanges } from './hasUnsavedChanges';
import { createLoggedSender } from './loggedSender';
import type { ProgramSettings } from './ProgramSettings';
import { applyTheme, themeName } from './systemTheme';

/** Puts the backend behind the main window and loads its page. What belongs to the window ends with it. */
export function connectMainWindow(
  app: ShellApp,
  window: ShellWindow,
  settings: ProgramSettings,
  { browserMode, ...services }: BackendServices & { browserMode: BrowserMode },
): void {
  const sendToWindow = createLoggedSender(window);
  const send: SendFunction = (channel, ...payload) => {
    sendToWindow(channel, ...payload);
    browserMode.send(channel, ...payload);
  };
  const syncOsTheme = () => {
    // A theme change may arrive when the window is already destroyed, and nothing can be applied
    // to it then.
    if (window.isDestroyed()) return;
    applyTheme(window, app.theme).catch(error => logger.warn('Failed to set os_theme in renderer', error));
    send('THEME_CHANGED', { theme: themeName(app.theme) });
  };
  window.page.on('document-ready', syncOsTheme);
  app.theme.on('changed', syncOsTheme);

  // The user's own scripts may use whatever this program may. The network is no module, but they have no other way to it.
  const load = createRequire(import.meta.url);
  // Scripts ask for fetch by name as for a module. Node has no built-in module of that name, so
  // the global function is handed out.
  window.page.provideModules(name => (name === 'fetch' ? fetch : load(name)));

  const store = new ProfileStore(send, app.channels);
  logger.info('Main Window created!');
  const wiring = registerBackendHandlers(store, send, app.channels, services);
  window.page.on('document-gone', wiring.endPage);

  const browser = createOpenInBrowserController({
    start: () => {
      return browserMode.start({
        backgroundServices: wiring.backgroundServices,
        // The browser's page ends with this window.
        follow: () => window.page.askBeforeClosing(browserMode.hasUnsavedChanges),
      });
    },
    openExternal,
  });
  app.channels.handle('OPEN_IN_BROWSER', ({ sender }) => {
    // The channels belong to the app, so a request can come from another window's page; the
    // sender's id tells them apart.
    if (sender.id !== window.page.id) throw new Error('Open in browser is available from the main Sorvanta window.');
    return browser.open() as Promise<undefined>;
  });

  /** For what has no place of its own to say that it failed. */
  const attempt = (failure: string, action: () => Promise<void>) => {
    // Returns at once and leaves a failure to the log and an error box, so menu commands need not
    // wait or catch.
    action().catch(error => {
      logger.warn(failure, error);
      return showErrorBox(failure, error.message, { page: window.page });
    });
  };
  let isLooking = false;
  /** Ends the program, unless the user would rather save something first. */
  const quit = async () => {
    // The keys may be held.
    if (isLooking) return;
    // Set before the first await, so a second call during the look returns at once instead of
    // looking again.
    isLooking = true;
    const hasChanges = browserMode.hasUnsavedChanges || (await hasUnsavedChanges(app.windows));
    isLooking = false;
    // Runs in the page. On a refusal confirm gives false and the && stops there, so the program
    // stays. On consent the event is dispatched first; it cannot be cancelled, so dispatchEvent
    // gives true and quitting follows.
    const question =
      "confirm('Changes that are not saved will be lost. Quit Sorvanta?') && dispatchEvent(new Event('changesgivenup'))";
    if (!hasChanges || (await window.page.executeJavaScript(question))) await settings.quit();
  };
  const openLink = (address: string) => attempt('The link could not be opened', () => openExternal(address));
  const removeDesktopChannels = registerDesktopChannels({
    app,
    sendToMain: send,
    openLink,
    pageAddress: settings.pageAddress,
  });
  const menu = applicationMenu({
    version: settings.version,
    platform: settings.platform,
    isDevelopment: settings.isDevelopment,
    links: productLinks,
    command: name => send(name),
    openLink,
    openInBrowser: () => attempt('Could not open Sorvanta in your browser', browser.open),
    openLogsDirectory: () =>
      attempt('The logs could not be shown', async () => {
        // A problem comes back as a result and not as a rejection; throwing it lets attempt show
        // it like other failures.
        const problem = await openPath(settings.logsDirectory);
        if (problem) throw new Error(problem);
      }),
    openDevTools: () => window.page.openDevTools(),
    quit: () => attempt('The program could not be ended', quit),
  });
  setApplicationMenu(menu, window, settings.platform);

  // The app can outlive the window, so its listener, handler and channels are taken off here, or
  // they would go on serving a window that is gone. Closing the browser server is not awaited. The
  // wiring goes before the store it was built on.
  window.once('closed', () => {
    browser.close().catch(error => logger.warn('Browser server cleanup failed', error));
    app.channels.removeHandler('OPEN_IN_BROWSER');
    app.theme.removeListener('changed', syncOsTheme);
    removeDesktopChannels();
    wiring.dispose();
    store.dispose();
  });

  logger.info(`Opening ${settings.pageAddress}`);
  window.page.load(settings.pageAddress).catch(error => logger.error('Error file loading URL', error));
  logger.info('IPC started');
  logger.info('Main create window finished');
}
