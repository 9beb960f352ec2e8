import type { OfflineConfig } from '../../../../shared/protocol/connections';
import { getSetting } from '../../../utils/SettingsProvider';

/** Where the backend looks for local endpoints, as the settings say at this moment. */
export function getOfflineConfig(): OfflineConfig {
  return {
    port: getSetting('port') ?? undefined,
    regions: getSetting('regions'),
    overrideAccessKey: getSetting('overrideAccessKey'),
    endpoints: getSetting('localEndpoints'),
  };
}
