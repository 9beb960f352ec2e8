import type { TabsAction } from '../../../state/tabs';
import type { TabsStore } from '../TabsStore';

type ProfileFacts = Extract<TabsAction, { type: 'PROFILE_RESULT' }>['profile'];

/** Tells the store about one profile. While all of them load, that one would pass for the whole list. */
export function updateProfile({ getState, dispatch }: TabsStore, profile: ProfileFacts): void {
  if (!getState().isProfilesLoading) dispatch({ type: 'PROFILE_RESULT', profile });
}

/** Takes back `markSignedOut`: the session was renewed elsewhere. */
export function markSignedIn(store: TabsStore, name: string): void {
  const profile = store.getState().profiles.find(other => other.name === name);
  if (profile?.authenticationRequired) updateProfile(store, { name, authenticationRequired: false, lazy: false });
}

/** Lets the tabs of the profile ask for a sign-in when the user comes to them. */
export function markSignedOut(store: TabsStore, name: string): void {
  updateProfile(store, { name, authenticationRequired: true, lazy: true, error: undefined });
}
