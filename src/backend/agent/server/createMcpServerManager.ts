/*
 * Joins the settings record, the profiles source and the message sender into a manager and starts
 * it without waiting. The caller gets the manager at once; what it asks meanwhile queues behind
 * `init`.
 */
import type { SendFunction } from '../../../shared/protocol/messaging';
import { settingsStore } from '../../connections/settings/settingsStore';
import { logger } from '../../logging/logger';
import { createProfilesSource, type ProfileLookup } from '../tools/profilesSource';
import { McpServerManager } from './McpServerManager';
import { McpSettingsRecord, type SecretBox } from './McpSettingsRecord';

/** The one manager of the program. The server starts by itself when it ran before. */
export function createMcpServerManager(
  emit: SendFunction,
  store: ProfileLookup,
  secrets?: SecretBox,
): McpServerManager {
  const record = new McpSettingsRecord(settingsStore, secrets);
  const manager = new McpServerManager({ record, source: createProfilesSource(store), emit });
  manager.init().then(
    ({ enabled, state, url, error = '' }) => {
      // A port that is taken ends here with an error text. The handler below gets failures of the
      // settings record.
      if (enabled) logger.info('[mcp] server', { state, url, error });
    },
    error => logger.error('[mcp] initialization failed', error),
  );
  return manager;
}
