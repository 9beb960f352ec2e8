import type { Handler } from '../../../shared/protocol/messaging';
import { redactSecrets } from '../../../shared/text/redaction';
import { logger } from '../../logging/logger';
import { tableListCache } from '../regions/TableListCache';
import { settingsStore } from './settingsStore';

/** Forgets the settings of the backend and the tables that it remembers; each setting is read again at the next load of the profiles. */
export const handleResetSettings: Handler<'RESET_SETTINGS'> = async () => {
  try {
    await Promise.all([settingsStore.clear(), tableListCache.clear()]);
    return {};
  } catch (error) {
    logger.error('Failed to clear the settings', error);
    return { error: redactSecrets(error instanceof Error ? error.message : error) };
  }
};
