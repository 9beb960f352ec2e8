import { getSelectedTab } from '../../state/tabs';
import type { TabsStore } from '../root/TabsStore';

/** Moves the selected tab to a profile. Only a profile that has no session asks for a code. */
export function changeProfile({ getState, dispatch }: TabsStore, profileName: string): void {
  const state = getState();
  const profile = state.profiles.find(({ name }) => name === profileName);
  const isWaiting = profile?.authenticationRequired ?? false;
  if (!isWaiting && getSelectedTab(state)?.profileName === profileName) return;
  dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName });
  // The store asks whenever the profile has a device for codes.
  if (!isWaiting) dispatch({ type: 'CHANGE_MFA_DETAILS' });
}
