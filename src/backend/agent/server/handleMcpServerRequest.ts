/*
 * Turns messages of the settings page into calls of the manager. The `action` of a request picks
 * the operation, and the reply carries the status it leaves, or the current status with an error
 * text when the action is unknown or the operation fails.
 */
import type { McpServerReply, McpServerStatus } from '../../../shared/protocol/agent';
import type { Handler } from '../../../shared/protocol/messaging';
import { messageOf, readMember } from '../../../shared/text/causes';
import { logger } from '../../logging/logger';
import type { McpServerManager, McpSettingsChanges } from './McpServerManager';

const MAX_ERROR_LENGTH = 600;

type Action = McpServerReply['action'];

const OPERATIONS: Record<Action, (manager: McpServerManager, changes: McpSettingsChanges) => Promise<McpServerStatus>> =
  {
    status: manager => manager.status(),
    start: manager => manager.start(),
    stop: manager => manager.stop(),
    update: (manager, changes) => manager.update(changes),
    'regenerate-token': manager => manager.regenerateToken(),
  };

/** Serves the settings page of the server for agents. Never fails. */
export function handleMcpServerRequest(manager: McpServerManager): Handler<'MCP_SERVER_REQUEST'> {
  // `status` may have to read the settings and can fail itself; `snapshot` reads nothing.
  const currentStatus = () => manager.status().catch(() => manager.snapshot());
  return async (_event, request: unknown) => {
    const action = readMember(request, 'action') as Action;
    // Own members only, so that an inherited name such as "toString" is not taken for an
    // operation.
    if (!Object.hasOwn(OPERATIONS, action)) {
      return { action, status: await currentStatus(), error: `Unknown MCP server action "${action}".` };
    }
    try {
      // `update` destructures its argument, so missing settings become an empty object.
      const changes = (readMember(request, 'settings') ?? {}) as McpSettingsChanges;
      return { action, status: await OPERATIONS[action](manager, changes) };
    } catch (error) {
      logger.error('[mcp] request failed', { action, error });
      const message = messageOf(error);
      return { action, status: await currentStatus(), error: message.slice(0, MAX_ERROR_LENGTH) };
    }
  };
}
