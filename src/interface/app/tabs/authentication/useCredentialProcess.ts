import { useContext, useLayoutEffect } from 'react';
import { platform } from '../../../platform';
import { getSelectedProfile, isProfileOpen, signInOf, TabsContext, type TabsState } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { markSigningIn } from '../../profiles/signIn';

/**
 * Runs the credential process of a profile when the profile is selected, and not before: it may ask the user. So it does
 * not run again for a profile that has its session.
 */
export function useCredentialProcess(): void {
  const { getState, dispatch } = useContext(TabsContext.storeContext);
  const profileName = useStoreSelector(TabsContext, selectProfileWithProcess);
  useLayoutEffect(() => {
    const profile = getSelectedProfile(getState());
    if (!profileName || !profile || isProfileOpen(profile)) return;
    markSigningIn({ dispatch }, profileName);
    platform.channelClient.send('CREDENTIAL_PROCESS_REQUEST', { profileName });
  }, [profileName, getState, dispatch]);
}

function selectProfileWithProcess(state: TabsState): string | undefined {
  const profile = getSelectedProfile(state);
  return profile && signInOf(profile)?.method === 'credential-process' ? profile.name : undefined;
}
