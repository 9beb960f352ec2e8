import { platform } from '../../platform';
import { notifySuccess } from '../../state/Notifications';
import type { ProfileRecord, TabsAction } from '../../state/tabs';
import { addExcludedRegions } from '../../utils/SettingsProvider';
import { countOf } from '../countOf';

type Dispatch = (action: TabsAction) => void;

/** Looks for tables in these regions no more, in any profile. */
export function excludeRegions(dispatch: Dispatch, names: readonly string[]): void {
  const excludedRegions = addExcludedRegions(names);
  platform.channelClient.send('CHANGE_EXCLUDED_REGIONS', excludedRegions);
  dispatch({ type: 'CHANGE_EXCLUDED_REGIONS', excludedRegions });
  notifySuccess(`${countOf(names.length, 'region')} excluded from scanning. Reloading profiles...`);
  dispatch({ type: 'PROFILES_REQUEST' });
}

export function canAuthenticate({ sso, credentialProcess, mfaSerial, sourceProfile }: ProfileRecord): boolean {
  return Boolean(sso || credentialProcess || mfaSerial || sourceProfile);
}

/** Starts the sign-in that the profile asks for. */
export function authenticateProfile(dispatch: Dispatch, profile: ProfileRecord): void {
  const { name: profileName, sso, sourceProfile, credentialProcess, mfaSerial } = profile;
  if (sso || sourceProfile) platform.channelClient.send('SSO_REQUEST', { profileName });
  else if (credentialProcess) platform.channelClient.send('CREDENTIAL_PROCESS_REQUEST', { profileName });
  else if (mfaSerial) dispatch({ type: 'CHANGE_MFA_DETAILS', mfaDetails: { profileName, mfaSerial } });
}
