import type { ChannelRegistry, SendFunction } from '../../shared/protocol/messaging';
import { handleCodeCompletionRequest } from '../agent/completion/handleCodeCompletionRequest';
import type { SecretBox } from '../agent/server/McpSettingsRecord';
import type { ProfileStore } from '../connections/store/ProfileStore';
import { ChannelHandlers } from './ChannelHandlers';
import { type DesktopServices, startDesktopServices } from './desktopServices';
import { registerConnectionHandlers } from './registerConnectionHandlers';
import { registerTableHandlers } from './registerTableHandlers';
import { registerTransferHandlers } from './registerTransferHandlers';

export interface BackendWiring {
  /** For other backends of the program, which have none of their own. */
  backgroundServices: DesktopServices;
  /** Ends what only a page that is gone could follow or stop; another one may come. Saves and bulk edits go on. */
  endPage(): void;
  /** Removes every handler and ends what reads in the background. */
  dispose(): void;
}

export interface BackendServices {
  /** Without it no secret outlives the program. */
  secrets?: SecretBox;
  /** Those of another backend, to be used in place of own ones. */
  forwarded?: DesktopServices;
}

/** Attaches the whole backend to the channels of a window or of a browser session. */
export function registerBackendHandlers(
  store: ProfileStore,
  send: SendFunction,
  registry: ChannelRegistry,
  { secrets, forwarded }: BackendServices = {},
): BackendWiring {
  const channels = new ChannelHandlers(registry);
  // Pages answer their own commands; one that comes here all the same goes back.
  channels.on('UI', (_event, command) => send(command));
  registerConnectionHandlers(channels, send, store);
  registerTableHandlers(channels, send, store);
  registerTransferHandlers(channels, send, store);
  channels.handle('CODE_COMPLETION_REQUEST', handleCodeCompletionRequest);

  const { services: backgroundServices, dispose: endServices } = forwarded
    ? { services: forwarded, dispose: () => {} }
    : startDesktopServices({ store, send, secrets });
  channels.atEnd(endServices);
  channels.handle('MCP_SERVER_REQUEST', backgroundServices.MCP_SERVER_REQUEST);
  channels.handle('SCHEDULED_EXPORTS_REQUEST', backgroundServices.SCHEDULED_EXPORTS_REQUEST);
  channels.handle('RESET_SETTINGS', backgroundServices.RESET_SETTINGS);
  return { backgroundServices, endPage: () => channels.endPage(), dispose: () => channels.dispose() };
}
