import { isCredentialError, isProfileLoadErrorRecord } from '../../../platform/safeErrors';
import { notifyError } from '../../../state/Notifications';
import { getSelectedTab, isProfileOpen, signInOf } from '../../../state/tabs';
import type { TabsStore } from '../TabsStore';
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

/** Tells once that the session of the tab's profile ended, and asks for a new one where the profile knows a sign-in. */
function handleExpiredSession(store: TabsStore, tabKey: string, error: unknown): void {
  if (!isCredentialError(error)) return;
  const state = store.getState();
  const profileName = getSelectedTab(state, tabKey)?.profileName;
  const profile = state.profiles.find(({ name }) => name === profileName);
  // A profile that is not open already says why: the backend announced it, or another request failed before.
  if (!profile || !isProfileOpen(profile)) return;
  const { name } = profile;
  // Nothing in it depends on the request, so that several failures give the same notice.
  notifyError(`Renew the credentials of profile ${name}, then try again.`, 'Your session has expired.', () => ({
    type: 'SHOW_MODAL',
    data: { error },
  }));
  if (signInOf(profile)) markSignedOut(store, name);
}
