import type { UiCommand } from '../../shared/protocol/commands';
import { DesktopChannelClient } from './DesktopChannelClient';
import { keptSecrets } from './keptSecrets';
import { pageClipboard } from './pageClipboard';
import type { PageShell } from './pageShell';
import type { Platform } from './types';

export function createDesktopPlatform(shell: PageShell): Platform {
  const channelClient = new DesktopChannelClient(shell);
  return {
    kind: 'desktop',
    channelClient,
    // What is sent before the window is connected waits in its shell.
    ready: async () => {},
    app: { getVersion: () => shell.version },
    shell: {
      openExternal: service(shell, 'openExternal'),
      showItemInFolder: service(shell, 'showItemInFolder'),
      openPath: service(shell, 'openPath'),
    },
    clipboard: pageClipboard,
    dialog: {
      showSaveDialog: service(shell, 'showSaveDialog'),
      showOpenDialog: service(shell, 'showOpenDialog'),
    },
    secrets: keptSecrets(channelClient),
    modulesAddress: shell.modulesAddress,
    offerCommands: isOffered => shell.offerCommands(event => isOffered(event as UiCommand)),
    readText: service(shell, 'readText'),
    writeText: service(shell, 'writeText'),
  };
}

/** Calls the service of the main process that goes by this name and takes the same arguments. */
function service<F extends (...callArguments: never[]) => Promise<unknown>>(shell: PageShell, name: string): F {
  return ((...callArguments) => shell.call(name, ...callArguments)) as F;
}
