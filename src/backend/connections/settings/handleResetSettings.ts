import type { Handler } from '../../../shared/protocol/messaging';
import { logger } from '../../logging/logger';
import { errorMessageOf } from '../errors/thrownValue';
import { profilePreferencesStore } from '../preferences/ProfilePreferencesStore';
import { tableListCache } from '../regions/TableListCache';
import { settingsStore } from './settingsStore';

/**
 * Forgets the settings of the backend, the choice of profiles and the tables that it remembers. All of it is read again
 * at the next load of the profiles.
 */
export const handleResetSettings: Handler<'RESET_SETTINGS'> = async () => {
  try {
    await Promise.all([settingsStore.clear(), profilePreferencesStore.clear(), tableListCache.clear()]);
    return {};
  } catch (error) {
    logger.error('Failed to clear the settings', error);
    return { error: errorMessageOf(error) };
  }
};
