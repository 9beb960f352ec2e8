import { useContext, useLayoutEffect } from 'react';
import { platform } from '../../../platform';
import { getSelectedProfile, signInOf, TabsContext, type TabsState } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { markSigningIn } from '../../profiles/signIn';

/** Runs the credential process of a profile whenever the profile is selected, and not before: it may ask the user. */
export function useCredentialProcess(): void {
  const { dispatch } = useContext(TabsContext.storeContext);
  const profileName = useStoreSelector(TabsContext, selectProfileWithProcess);
  useLayoutEffect(() => {
    if (!profileName) return;
    markSigningIn({ dispatch }, profileName);
    platform.channelClient.send('CREDENTIAL_PROCESS_REQUEST', { profileName });
  }, [profileName, dispatch]);
}

function selectProfileWithProcess(state: TabsState): string | undefined {
  const profile = getSelectedProfile(state);
  return profile && signInOf(profile)?.method === 'credential-process' ? profile.name : undefined;
}
