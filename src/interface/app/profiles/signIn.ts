import { platform } from '../../platform';
import { isProfileOpen, type ProfileRecord, signInOf } from '../../state/tabs';
import type { TabsStore } from '../root/TabsStore';

/** Starts the sign-in that the profile asks for. */
export function signIn(store: Pick<TabsStore, 'dispatch'>, profile: ProfileRecord): void {
  const { name: profileName } = profile;
  const way = signInOf(profile);
  if (way?.method === 'mfa') {
    const { mfaSerial } = way;
    store.dispatch({ type: 'CHANGE_MFA_DETAILS', mfaDetails: { profileName, mfaSerial } });
    return;
  }
  platform.channelClient.send(way?.method === 'credential-process' ? 'CREDENTIAL_PROCESS_REQUEST' : 'SSO_REQUEST', {
    profileName,
  });
  // For a source the backend may answer with a question, or not at all. A profile that still works stays open.
  const isAnswered = way !== undefined && way.method !== 'source';
  if (isAnswered && !isProfileOpen(profile)) markSigningIn(store, profileName);
}

/** The tabs of the profile wait until the backend tells how the sign-in ended. */
export function markSigningIn({ dispatch }: Pick<TabsStore, 'dispatch'>, profileName: string): void {
  dispatch({ type: 'PROFILE_SESSION_CHANGED', profileName, event: 'sign-in-started' });
}
