import { useContext } from 'react';
import type { AuthenticationMethod, AuthRequired } from '../../../../shared/protocol/connections';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { notifyError, notifySuccess, notifyWarning } from '../../../state/Notifications';
import { getSelectedTab, TabsContext } from '../../../state/tabs';
import { useIpcListener } from '../../../utils/useIpcListener';
import type { TabsStore } from '../TabsStore';
import { rerunInterruptedRequests } from './interruptedRequests';
import { plainProfileName } from './plainProfileName';
import { markSignedIn, markSignedOut, updateProfile } from './updateProfile';

/** Tells the user and the store when the session of a profile ends, fails or begins, and repeats what it interrupted. */
export function useSessionEvents(): void {
  const store = useContext(TabsContext.storeContext);

  useIpcListener('SESSION/AUTH_REQUIRED', event => requireAuthentication(store, event));
  useIpcListener('SESSION/REFRESH/ERROR', ({ profileName, error }) => {
    const name = plainProfileName(profileName);
    notifyError(safeErrorMessage(error, `Failed to refresh session for profile ${name}`));
    updateProfile(store, { name, error });
  });
  useIpcListener('SESSION/REFRESHED', ({ profileName }) => {
    markSignedIn(store, profileName);
    rerunInterruptedRequests(store, profileName, 'Session refreshed');
  });
  useIpcListener('PROFILE_RESULT', profile => {
    const { name, error } = profile;
    if (!error) rerunInterruptedRequests(store, name, 'Session restored');
    // The loading screen reports on all of them together.
    if (store.getState().isProfilesLoading) return;
    store.dispatch({ type: 'PROFILE_RESULT', profile });
    if (error) notifyError(error, `Failed to authenticate profile ${name}`);
    else notifySuccess(`Profile ${name} loaded`);
  });
}

const nextSteps: Record<AuthenticationMethod, string> = {
  mfa: 'Enter a new MFA code',
  'credential-process': 'Re-run the credential process',
  sso: 'Sign in again',
};

function requireAuthentication(store: TabsStore, event: AuthRequired): void {
  const name = plainProfileName(event.profileName);
  if (!name) return;
  notifyWarning(
    `The session for profile ${name} has expired. ${nextSteps[event.method]} to continue; your open tabs and pending edits are kept.`,
  );
  markSignedOut(store, name);

  const state = store.getState();
  const mfaSerial = event.mfaSerial ?? state.profiles.find(profile => profile.name === name)?.mfaSerial;
  if (event.method === 'mfa' && mfaSerial && getSelectedTab(state)?.profileName === name) {
    store.dispatch({ type: 'CHANGE_MFA_DETAILS', mfaDetails: { profileName: name, mfaSerial } });
  }
}
