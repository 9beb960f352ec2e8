/*
 * Registers the services by which pages reach the system, under the names that pages call. The
 * dialogs and the file services share one ChosenFiles: what the user picks is added there, and
 * `readText` and `writeText` work through it.
 */
import { provideMenu } from '../menu/setApplicationMenu';
import type { PageServices } from '../types';
import { ChosenFiles } from './ChosenFiles';
import { FileDialogs } from './dialogs/FileDialogs';
import type { DialogSystem } from './dialogs/runDialog';
import { openExternal, openPath, showItemInFolder } from './openWithSystem';

/** Gives pages what they need of the system: links, folders, dialogs, the files chosen in them, and the menu. */
export function provideServices(
  services: PageServices,
  { platform = process.platform, environment = process.env }: Partial<DialogSystem> = {},
): void {
  const dialogs = new FileDialogs({ platform, environment });
  const files = new ChosenFiles();

  // Arguments come from pages unchecked; this function and the next two test them themselves.
  services.provide('openExternal', (_page, address) => openExternal(address, platform));
  services.provide('openPath', (_page, path) => openPath(path, platform));
  services.provide('showItemInFolder', (_page, path) => showItemInFolder(path, platform));
  services.provide('showSaveDialog', async (page, options) => {
    const result = await dialogs.showSaveDialog(page, options);
    // Added before the page gets the result, so that a page which writes at once finds its path
    // known. Without a path there is nothing to add.
    if (result.filePath) files.add(result.filePath);
    return result;
  });
  services.provide('showOpenDialog', async (page, options) => {
    const result = await dialogs.showOpenDialog(page, options);
    files.add(...result.filePaths);
    return result;
  });
  services.provide('readText', (_page, path) => files.readText(path));
  services.provide('writeText', (_page, path, text) => files.writeText(path, text));
  provideMenu(services);
}
