import { isCredentialError, isProfileLoadErrorRecord } from '../../../platform/safeErrors';
import { notifyInfo } from '../../../state/Notifications';
import { getSelectedTab } from '../../../state/tabs';
import type { TabsStore } from '../TabsStore';
import { isAuthRequiredError } from './interruptedRequests';
import { markSignedOut, updateProfile } from './updateProfile';

/** Draws from the failed request of a tab what it says about the tab's profile. */
export function learnFromFailure(store: TabsStore, tabKey: string, error: unknown): void {
  markProfileTlsError(store, tabKey, error);
  handleExpiredSession(store, tabKey, error);
}

/** Without a trusted connection nothing of the profile works, so all of it shows the error. */
function markProfileTlsError(store: TabsStore, tabKey: string, error: unknown): void {
  if (!isProfileLoadErrorRecord(error) || error.code !== 'AWS_TLS_ERROR') return;
  const name = error.profile || getSelectedTab(store.getState(), tabKey)?.profileName;
  if (name) updateProfile(store, { name, error });
}

/** Asks for a new session in the way of the tab's profile, at once or when the user comes back to that profile. */
function handleExpiredSession(store: TabsStore, tabKey: string, error: unknown): void {
  // The backend announces the others itself.
  if (!isCredentialError(error) || isAuthRequiredError(error)) return;
  notifyInfo('Your session has expired.');
  const state = store.getState();
  const profileName = getSelectedTab(state, tabKey)?.profileName;
  const { sso, mfaSerial } = state.profiles.find(({ name }) => name === profileName) ?? {};
  if (!profileName || (!sso && !mfaSerial)) return;
  if (!sso && mfaSerial && getSelectedTab(state)?.profileName === profileName) {
    store.dispatch({ type: 'CHANGE_MFA_DETAILS', mfaDetails: { profileName, mfaSerial } });
  } else {
    markSignedOut(store, profileName);
  }
}
