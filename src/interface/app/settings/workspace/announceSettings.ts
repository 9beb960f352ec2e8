import { platform } from '../../../platform';
import type { TabsAction } from '../../../state/tabs';
import { getSetting, type Settings } from '../../../utils/SettingsProvider';
import { applyFont } from '../../root/start/applyFont';
import { changeExcludedRegions } from '../general/changeExcludedRegions';

/** Tells everybody who keeps settings of their own what the stored ones say now, in place of the former ones. */
export function announceSettings(
  dispatch: (action: TabsAction) => void,
  former: Pick<Settings, 'excludedRegions'>,
): void {
  const { channelClient } = platform;
  changeExcludedRegions(dispatch, { added: getSetting('excludedRegions'), removed: former.excludedRegions });
  channelClient.send('SET_LAZY_REGION_LOADING', getSetting('lazyRegionLoading') !== false);
  channelClient.send('SET_AUTO_UPDATES', getSetting('autoUpdates') !== false);
  channelClient.send('DISABLE_CRASH_ANALYTICS', getSetting('disableCrashAnalytics') === true);
  dispatch({ type: 'ADD_NEW_FAV' });
  applyFont();
}
