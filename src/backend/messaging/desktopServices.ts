/*
 * Builds the handlers for three service channels on top of one server manager and one export
 * scheduler, which share the same send and store. The caller registers the handlers and calls
 * dispose when its backend ends. A settings reset concerns both objects, so its handler also
 * reloads them.
 */
import type { DESKTOP_SERVICE_CHANNELS } from '../../shared/protocol/channels';
import type { Handler, SendFunction } from '../../shared/protocol/messaging';
import { createMcpServerManager } from '../agent/server/createMcpServerManager';
import { handleMcpServerRequest } from '../agent/server/handleMcpServerRequest';
import type { SecretBox } from '../agent/server/McpSettingsRecord';
import { handleResetSettings } from '../connections/settings/handleResetSettings';
import type { ProfileStore } from '../connections/store/ProfileStore';
import { logger } from '../logging/logger';
import { createExportScheduler } from '../transfer/schedule/createExportScheduler';
import { handleScheduledExportsRequest } from '../transfer/schedule/handleScheduledExportsRequest';

/** What the program has once, however many pages it serves. */
export type DesktopServices = { [C in (typeof DESKTOP_SERVICE_CHANNELS)[number]]: Handler<C> };

export interface DesktopServiceOptions {
  store: ProfileStore;
  send: SendFunction;
  /** Without it no secret outlives the program. */
  secrets?: SecretBox | undefined;
}

/** Starts the scheduled exports and, if the user wants it, the server for AI tools. */
export function startDesktopServices({ store, send, secrets }: DesktopServiceOptions): {
  services: DesktopServices;
  dispose(): void;
} {
  const agentServer = createMcpServerManager(send, store, secrets);
  const exportScheduler = createExportScheduler(send, store);
  return {
    services: {
      MCP_SERVER_REQUEST: handleMcpServerRequest(agentServer),
      SCHEDULED_EXPORTS_REQUEST: handleScheduledExportsRequest(exportScheduler),
      RESET_SETTINGS: async (event, request) => {
        // The reset comes first, so that both reloads start from its outcome; if it throws,
        // neither runs and the caller gets the error.
        const reply = await handleResetSettings(event, request);
        // A failed reload is only logged: the next step still runs and the page still gets its
        // reply.
        await agentServer.reload().catch(error => logger.error('[mcp] reading the settings again failed', error));
        await exportScheduler.reload().catch(error => logger.error('Loading scheduled exports failed', error));
        return reply;
      },
    },
    dispose: () => {
      exportScheduler.dispose();
      // Not awaited, since endings are synchronous: dispose returns while the server may still be
      // closing, and a late failure goes to the log.
      agentServer.dispose().catch(error => logger.error('[mcp] dispose failed', error));
    },
  };
}
