import { parseTablePath } from '../../../../shared/text/tablePath';
import { isCredentialError, isProfileLoadErrorRecord } from '../../../platform/safeErrors';
import { isProfileOpen, signInOf } from '../../../state/tabs';
import type { TabsStore } from '../TabsStore';
import { notifyExpiredSession } from './profileNotices';
import { markSignedOut, updateProfile } from './updateProfile';

/** Draws from the failed request for a table what it says about the table's profile: its tab may have another by now. */
export function learnFromFailure(store: TabsStore, tablePath: string, error: unknown): void {
  const { profileName } = parseTablePath(tablePath);
  markProfileTlsError(store, profileName, error);
  handleExpiredSession(store, profileName, error);
}

/** Without a trusted connection nothing of the profile works, so all of it shows the error. */
function markProfileTlsError(store: TabsStore, profileName: string, error: unknown): void {
  if (!isProfileLoadErrorRecord(error) || error.code !== 'AWS_TLS_ERROR') return;
  const name = error.profile || profileName;
  if (name) updateProfile(store, { name, error });
}

/** Tells once that the session of the profile ended, and asks for a new one where the profile knows a sign-in. */
function handleExpiredSession(store: TabsStore, profileName: string, error: unknown): void {
  if (!isCredentialError(error)) return;
  const profile = store.getState().profiles.find(({ name }) => name === profileName);
  // A profile that is not open already says why: the backend announced it, or another request failed before.
  if (!profile || !isProfileOpen(profile)) return;
  notifyExpiredSession(profileName, error);
  if (signInOf(profile)) markSignedOut(store, profileName);
}
