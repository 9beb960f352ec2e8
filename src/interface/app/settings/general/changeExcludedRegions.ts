import type { ExcludedRegionsChange } from '../../../../shared/protocol/connections';
import { changeExcluded } from '../../../../shared/text/awsRegions';
import { platform } from '../../../platform';
import type { TabsAction } from '../../../state/tabs';
import { getSetting, setSetting } from '../../../utils/SettingsProvider';

/** Makes the change in the backend's list and in this page's own, which may lack what other pages have changed. */
export function changeExcludedRegions(dispatch: (action: TabsAction) => void, change: ExcludedRegionsChange): void {
  const excludedRegions = changeExcluded(getSetting('excludedRegions'), change);
  setSetting('excludedRegions', excludedRegions);
  platform.channelClient.send('CHANGE_EXCLUDED_REGIONS', change);
  dispatch({ type: 'CHANGE_EXCLUDED_REGIONS', excludedRegions });
}
