import { useContext, useEffect, useState } from 'react';
import { countOf } from '../../../../shared/text/countOf';
import { platform } from '../../../platform';
import { notifyInfo, notifySuccess, notifyWarning } from '../../../state/Notifications';
import { profileStatusOf, TabsContext } from '../../../state/tabs';
import { adoptSettings, getSetting, setSetting } from '../../../utils/SettingsProvider';
import { useIpcListener } from '../../../utils/useIpcListener';
import { getOfflineConfig } from '../../root/session/getOfflineConfig';
import { rememberIncludedProfiles } from '../included/rememberIncludedProfiles';
import { textsOf } from '../textsOf';

export interface ProfileLoad {
  /** False while nobody knows which profiles there are to load. */
  hasStarted: boolean;
  /** How many profiles were found; not all of them need to be loaded. */
  foundCount: number;
  loadedNames: readonly string[];
}

/** Whether this window has loaded profiles before: then every region is listed again. */
let isReload = false;

/** Loads all profiles, as soon as the component is shown, and tells how far that is. */
export function useProfileLoad(): ProfileLoad {
  const { dispatch } = useContext(TabsContext.storeContext);
  const [hasStarted, setStarted] = useState(() => textsOf(getSetting('includedProfiles')).length > 0);
  const [foundCount, setFoundCount] = useState(0);
  const [loadedNames, setLoadedNames] = useState<readonly string[]>([]);

  useIpcListener('POTENTIAL_PROFILES_COUNT', count => setFoundCount(Number.isFinite(count) ? count : 0));
  useIpcListener('POTENTIAL_PROFILES', ({ profiles, includedProfiles, revision, settings = {} }) => {
    adoptSettings(settings);
    dispatch({ type: 'CHANGE_EXCLUDED_REGIONS', excludedRegions: getSetting('excludedRegions') });
    setSetting('potentialProfiles', textsOf(profiles));
    rememberIncludedProfiles(textsOf(includedProfiles), revision);
    if (includedProfiles.length > 0) setStarted(true);
  });
  useIpcListener('NEW_DETECTED_PROFILES', ({ profiles }) => {
    notifyNewProfiles(profiles.length, () => dispatch({ type: 'OPEN_SETTINGS_SECTION', settingsSection: 'General' }));
  });
  useIpcListener('PROFILE_LOADED', name => setLoadedNames(names => [...names, name]));
  useIpcListener('PROFILES_RESULT', profiles => {
    isReload = true;
    const countWith = (wanted: string) => profiles.filter(profile => profileStatusOf(profile).status === wanted).length;
    const failedCount = countWith('failed');
    notifyLoaded(profiles.length - failedCount - countWith('connecting'), failedCount);
  });
  useEffect(requestProfiles, []);

  return { hasStarted, foundCount, loadedNames };
}

function requestProfiles(): void {
  platform.channelClient.send('PROFILES_REQUEST', {
    includedProfiles: getSetting('includedProfiles'),
    reload: isReload,
    offlineConfig: getOfflineConfig(),
  });
}

function notifyNewProfiles(count: number, openSettings: () => void): void {
  if (count === 0) return;
  const profiles = countOf(count, 'newly discovered AWS profile');
  notifyInfo(`Automatically included ${profiles}. You can exclude them in Settings.`, openSettings);
}

function notifyLoaded(loadedCount: number, failedCount: number): void {
  if (loadedCount > 0) notifySuccess(`${countOf(loadedCount, 'profile')} loaded`);
  if (failedCount > 0) {
    const comfort = loadedCount > 0 ? '; healthy profiles remain available' : '';
    notifyWarning(`${countOf(failedCount, 'profile')} could not be loaded${comfort}.`);
  }
}
