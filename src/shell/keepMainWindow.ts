import type { EventEmitter } from 'node:events';
import type { ShellAppEvents, ShellWindow } from './desktop/types';

export interface MainWindowOptions {
  platform: NodeJS.Platform;
  createMainWindow(): ShellWindow;
  /** Ends the program; with a problem, the user hears of it. */
  quit(problem?: Error): void;
}

/**
 * Keeps one main window: whenever the user starts the program, the window comes forward, or a new one when it was
 * closed. With the last window the program ends, where the platform's programs do. Gives the function that shows it.
 */
export function keepMainWindow(
  app: EventEmitter<ShellAppEvents>,
  { platform, createMainWindow, quit }: MainWindowOptions,
): () => void {
  let mainWindow: ShellWindow | undefined;
  const showMainWindow = () => {
    if (!mainWindow || mainWindow.isDestroyed()) mainWindow = createMainWindow();
    else mainWindow.show();
  };
  app.on('activated', showMainWindow);
  app.on('all-windows-closed', problem => {
    if (problem || platform !== 'darwin') quit(problem);
  });
  return showMainWindow;
}
