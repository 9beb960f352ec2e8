import { isProfileOpen, type TabsAction } from '../../../state/tabs';
import type { TabsStore } from '../TabsStore';

type ProfileFacts = Extract<TabsAction, { type: 'PROFILE_RESULT' }>['profile'];

/** Tells the store about one profile. While all of them load, that one would pass for the whole list. */
export function updateProfile({ getState, dispatch }: TabsStore, profile: ProfileFacts): void {
  if (!getState().isProfilesLoading) dispatch({ type: 'PROFILE_RESULT', profile });
}

/** Takes back `markSignedOut`: the session was renewed elsewhere. */
export function markSignedIn({ getState, dispatch }: TabsStore, profileName: string): void {
  const profile = getState().profiles.find(({ name }) => name === profileName);
  if (profile && !isProfileOpen(profile))
    dispatch({ type: 'PROFILE_SESSION_CHANGED', profileName, event: 'signed-in' });
}

/** Has the tabs of the profile ask for a sign-in: the one in front at once, others when the user comes to them. */
export function markSignedOut({ dispatch }: TabsStore, profileName: string, mfaSerial?: string): void {
  dispatch({ type: 'PROFILE_SESSION_CHANGED', profileName, event: 'signed-out', mfaSerial });
}
