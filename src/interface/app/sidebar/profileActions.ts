import { countOf } from '../../../shared/text/countOf';
import { platform } from '../../platform';
import { notifySuccess } from '../../state/Notifications';
import type { TabsAction } from '../../state/tabs';
import { addExcludedRegions } from '../../utils/SettingsProvider';

type Dispatch = (action: TabsAction) => void;

/** Looks for tables in these regions no more, in any profile. */
export function excludeRegions(dispatch: Dispatch, names: readonly string[]): void {
  const excludedRegions = addExcludedRegions(names);
  platform.channelClient.send('CHANGE_EXCLUDED_REGIONS', excludedRegions);
  dispatch({ type: 'CHANGE_EXCLUDED_REGIONS', excludedRegions });
  notifySuccess(`${countOf(names.length, 'region')} excluded from scanning. Reloading profiles...`);
  dispatch({ type: 'PROFILES_REQUEST' });
}
