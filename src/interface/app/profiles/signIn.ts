import { platform } from '../../platform';
import { isProfileOpen, type ProfileRecord, signInOf, ssoSourceOf } from '../../state/tabs';
import type { TabsStore } from '../root/TabsStore';

/** Starts the sign-in that the profile asks for. */
export function signIn(store: TabsStore, profile: ProfileRecord): void {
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
  // For another kind of source the backend may answer with a question, or not at all.
  const waiting = way?.method === 'source' ? ssoSourceOf(profile, store.getState().profiles) : way && profile;
  // A profile that still works stays open.
  if (waiting && !isProfileOpen(waiting)) markSigningIn(store, waiting.name);
}

/** The tabs of the profile wait until the backend tells how the sign-in ended. */
export function markSigningIn({ dispatch }: Pick<TabsStore, 'dispatch'>, profileName: string): void {
  dispatch({ type: 'PROFILE_SESSION_CHANGED', profileName, event: 'sign-in-started' });
}
