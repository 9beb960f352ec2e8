import { platform } from '../../../platform';
import type { TabsAction } from '../../../state/tabs';
import { getSetting } from '../../../utils/SettingsProvider';
import { applyFont } from '../../root/start/applyFont';

/** Tells everybody who keeps settings of their own what the stored ones say now. */
export function announceSettings(dispatch: (action: TabsAction) => void): void {
  const { channelClient } = platform;
  const excludedRegions = getSetting('excludedRegions');
  channelClient.send('CHANGE_EXCLUDED_REGIONS', excludedRegions);
  channelClient.send('SET_LAZY_REGION_LOADING', getSetting('lazyRegionLoading') !== false);
  channelClient.send('SET_AUTO_UPDATES', getSetting('autoUpdates') !== false);
  channelClient.send('DISABLE_CRASH_ANALYTICS', getSetting('disableCrashAnalytics') === true);
  dispatch({ type: 'CHANGE_EXCLUDED_REGIONS', excludedRegions });
  dispatch({ type: 'ADD_NEW_FAV' });
  applyFont();
}
