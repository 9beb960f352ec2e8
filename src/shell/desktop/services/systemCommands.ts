import { posix } from 'node:path';
import { pathToFileURL } from 'node:url';

export interface SystemCommand {
  program: string;
  arguments: string[];
}

export const WINDOWS_FILE_MANAGER = 'explorer.exe';

/** Opens an address with the program that the system has for it. */
export function openCommand(target: string, platform: NodeJS.Platform): SystemCommand {
  if (platform === 'darwin') return { program: 'open', arguments: [target] };
  if (platform === 'win32') return { program: 'rundll32.exe', arguments: ['url.dll,FileProtocolHandler', target] };
  return { program: 'xdg-open', arguments: [target] };
}

export function openFolderCommand(path: string, platform: NodeJS.Platform): SystemCommand {
  if (platform === 'win32') return { program: WINDOWS_FILE_MANAGER, arguments: [`"${path}"`] };
  return openCommand(path, platform);
}

/** The ways to show an item in its folder, the best first. */
export function showCommands(path: string, platform: NodeJS.Platform): SystemCommand[] {
  if (platform === 'darwin') return [{ program: 'open', arguments: ['-R', path] }];
  if (platform === 'win32') return [{ program: WINDOWS_FILE_MANAGER, arguments: [`/select,"${path}"`] }];
  // A comma would begin the next item.
  const address = pathToFileURL(path).href.replaceAll(',', '%2C');
  const selectItem = [
    '--session',
    '--print-reply',
    '--dest=org.freedesktop.FileManager1',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1.ShowItems',
    `array:string:${address}`,
    'string:',
  ];
  return [{ program: 'dbus-send', arguments: selectItem }, openFolderCommand(posix.dirname(path), platform)];
}
