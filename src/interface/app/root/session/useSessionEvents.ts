/*
 * Follows a profile's session from its end to its return. When it ends, the user is told the next
 * step and the profile is marked signed out in the store. When it is back, the old notices go
 * first, then the interrupted requests run again. A failure is told to the user and recorded with
 * the profile.
 */
import { useContext } from 'react';
import type { AuthenticationMethod, AuthRequired } from '../../../../shared/protocol/connections';
import { notifySuccess } from '../../../state/Notifications';
import { TabsContext } from '../../../state/tabs';
import { useIpcListener } from '../../../utils/useIpcListener';
import type { TabsStore } from '../TabsStore';
import { rerunInterruptedRequests } from './interruptedRequests';
import { plainProfileName } from './plainProfileName';
import { notifyProfileFailure, notifySessionEnd, withdrawProfileNotices } from './profileNotices';
import { markSignedIn, markSignedOut, updateProfile } from './updateProfile';

/** Tells the user and the store when the session of a profile ends, fails or begins, and repeats what it interrupted. */
export function useSessionEvents(): void {
  const store = useContext(TabsContext.storeContext);
  useIpcListener('SESSION/AUTH_REQUIRED', event => requireAuthentication(store, event));
  useIpcListener('SESSION/REFRESH/ERROR', ({ profileName, error }) => {
    const name = plainProfileName(profileName);
    notifyProfileFailure('authenticate', name, error);
    updateProfile(store, { name, error });
  });
  useIpcListener('SESSION/REFRESHED', ({ profileName }) => {
    withdrawProfileNotices(profileName);
    // The profile is marked signed in before its requests are repeated, so they start from a store
    // that knows of the session.
    markSignedIn(store, profileName);
    rerunInterruptedRequests(store, profileName, 'Session refreshed');
  });
  useIpcListener('PROFILE_RESULT', profile => {
    const { name, error } = profile;
    // Not every result has a connecting field, hence the "in" check. A profile that is still
    // connecting has no error yet but does not count as open.
    const isOpen = !error && !('connecting' in profile && profile.connecting);
    if (isOpen) {
      withdrawProfileNotices(name);
      rerunInterruptedRequests(store, name, 'Session restored');
    }
    // The loading screen reports on all of them together.
    if (store.getState().isProfilesLoading) return;
    // Read before the dispatch below, which may change the connecting flag that the notices depend
    // on.
    const known = store.getState().profiles.find(profile => profile.name === name);
    store.dispatch({ type: 'PROFILE_RESULT', profile });
    // A profile that was still connecting failed to load; one that was known and settled, or not
    // known at all, failed to authenticate.
    if (error) notifyProfileFailure(known?.connecting ? 'load' : 'authenticate', name, error);
    // Nobody asked for one that only comes late.
    else if (isOpen && !known?.connecting) notifySuccess(`Profile ${name} loaded`);
  });
}

/**
 * The text is also the subject by which notifySessionEnd groups profiles: two that must sign in
 * again within a few seconds share one notice.
 */
const nextSteps: Record<AuthenticationMethod, string> = {
  mfa: 'Enter a new MFA code',
  'credential-process': 'Re-run the credential process',
  sso: 'Sign in again',
};

function requireAuthentication(store: TabsStore, event: AuthRequired): void {
  const name = plainProfileName(event.profileName);
  // Nothing can be marked or named without a name; "profile dev" gives "dev", but "profile " alone
  // gives an empty one.
  if (!name) return;
  notifySessionEnd(name, nextSteps[event.method]);
  markSignedOut(store, name, event.mfaSerial);
}
