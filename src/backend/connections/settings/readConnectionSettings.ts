import type { ConnectionSettings } from '../../../shared/protocol/connections';
import { userExcludedRegions } from '../../../shared/text/awsRegions';
import { logger } from '../../logging/logger';
import { textOf } from '../foreignData';
import { parseSocketLimit } from '../httpsTrust';
import { isTruthySetting } from './isTruthySetting';
import { settingsStore } from './settingsStore';

/** The settings as they are stored, under the names that the pages give them; undefined when they cannot be read. */
export async function readConnectionSettings(): Promise<ConnectionSettings | undefined> {
  try {
    return await readSettings();
  } catch (error) {
    logger.error('Failed to read the settings for the page', error);
    return undefined;
  }
}

async function readSettings(): Promise<ConnectionSettings> {
  const read = (key: string) => settingsStore.getItem(key);
  return {
    customConfigFile: textOf(await read('configFile')),
    customCredentialsFile: textOf(await read('sharedCredentialsFile')),
    customCAsPaths: textOf(await read('customHttpsCAPaths')),
    allowUnauthorizedHttpsConnections: isTruthySetting(await read('allowUnauthorizedHttpsConnections')),
    maxSockets: parseSocketLimit(await read('maxSockets')),
    excludedRegions: userExcludedRegions(await read('excludedRegions')),
    lazyRegionLoading: (await read('lazyRegionLoading')) !== false,
  };
}
