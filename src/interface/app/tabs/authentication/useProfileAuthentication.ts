import { useContext, useLayoutEffect, useState } from 'react';
import type { ProfileReference } from '../../../../shared/protocol/connections';
import { platform } from '../../../platform';
import { getSelectedTab, type ProfileRecord, TabsContext, type TabsState } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { useIpcListener } from '../../../utils/useIpcListener';
import { plainProfileName } from '../../root/session/plainProfileName';

/** What the main area of the selected tab shows: a sign-in that runs or waits, a failed profile, or the tab itself. */
export type ProfileAuthState = 'settings' | 'loading' | 'prompt' | 'error' | 'content';

export interface ProfileAuthentication {
  state: ProfileAuthState;
  /** Nothing stands before what the tab shows. */
  isTabOpen: boolean;
  /** The selected tab's, when it is loaded. */
  profile: ProfileRecord | undefined;
  /** Starts the sign-in that the profile asks for. */
  authenticate(): void;
  /** Says whether a code that was asked for is being checked. */
  setLoading(isLoading: boolean): void;
}

/** Follows the session of the selected tab's profile. That of another profile shows when one of its tabs is selected. */
export function useProfileAuthentication(): ProfileAuthentication {
  const { getState, dispatch } = useContext(TabsContext.storeContext);
  const profile = useStoreSelector(TabsContext, selectProfile);
  const isInSettings = useStoreSelector(TabsContext, state => getSelectedTab(state)?.activeSection === 'SETTINGS');
  const [news, setNews] = useSessionNews(profile);

  function authenticate(): void {
    const profileName = getSelectedTab(getState())?.profileName ?? '';
    const { sso, credentialProcess, mfaSerial } = profile ?? {};
    if (!sso && !credentialProcess && mfaSerial) {
      dispatch({ type: 'CHANGE_MFA_DETAILS', mfaDetails: { profileName, mfaSerial } });
      return;
    }
    const channel = credentialProcess && !sso ? 'CREDENTIAL_PROCESS_REQUEST' : 'SSO_REQUEST';
    platform.channelClient.send(channel, { profileName });
    // Nobody answers for a profile that is not loaded or has nothing to sign in with: the prompt stays.
    if (sso || credentialProcess) setNews('loading');
  }

  const state = isInSettings ? 'settings' : authStateOf(profile, news);
  return {
    state,
    isTabOpen: state === 'settings' || state === 'content',
    profile,
    authenticate,
    setLoading: isLoading => setNews(isLoading ? 'loading' : undefined),
  };
}

/** What happened to the session since the profile was selected; nothing as long as the profile's record tells it all. */
type SessionNews = 'loading' | 'prompt' | 'settled' | undefined;

function useSessionNews(profile: ProfileRecord | undefined) {
  const { getState } = useContext(TabsContext.storeContext);
  const [news, setNews] = useState<SessionNews>();
  const profileName = profile?.name;
  const hasProcess = Boolean(profile?.credentialProcess && !profile.sso);

  useLayoutEffect(() => {
    setNews(hasProcess ? 'loading' : undefined);
    if (profileName && hasProcess) platform.channelClient.send('CREDENTIAL_PROCESS_REQUEST', { profileName });
  }, [profileName, hasProcess]);

  const isSelected = (name: string) => plainProfileName(name) === getSelectedTab(getState())?.profileName;
  const forget = (event: ProfileReference) => isSelected(event.profileName) && setNews(undefined);
  useIpcListener('SESSION/AUTH_REQUIRED', event => isSelected(event.profileName) && setNews('prompt'));
  useIpcListener('SESSION/REFRESH/ERROR', forget);
  useIpcListener('SESSION/REFRESHED', forget);
  useIpcListener('RELOAD_PROFILE_RESULT', result => result.status === 'success' && forget(result));
  useIpcListener('PROFILE_RESULT', ({ name, error }) => {
    if (isSelected(name)) setNews(undefined);
    // Another sign-in that succeeded takes the prompt away, but not a sign-in that runs.
    else if (!error) setNews(current => (current === 'loading' ? current : 'settled'));
  });
  return [news, setNews] as const;
}

function selectProfile(state: TabsState): ProfileRecord | undefined {
  const profileName = getSelectedTab(state)?.profileName;
  return state.profiles.find(({ name }) => name === profileName);
}

function authStateOf(profile: ProfileRecord | undefined, news: SessionNews): ProfileAuthState {
  if (news === 'loading' || news === 'prompt') return news;
  if (profile?.error) return 'error';
  return !news && profile && isWaitingForUser(profile) ? 'prompt' : 'content';
}

/** A credential process waits for nobody: it runs when its profile is selected. */
function isWaitingForUser({ sso, lazy, credentialProcess, mfaSerial, authenticationRequired }: ProfileRecord): boolean {
  if (sso) return Boolean(lazy);
  return !credentialProcess && Boolean(mfaSerial) && authenticationRequired;
}
