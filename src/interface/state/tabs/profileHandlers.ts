import { getSetting } from '../../utils/SettingsProvider';
import { changeTab } from './changes';
import type { TabsHandlers } from './handlers';
import { findNamed, putInPlace, putLast } from './namedRecords';
import { awaitedCodeOf, factsAfter, isProfileOpen, profileStatusOf } from './profileStatus';
import { receiveProfileReload } from './receiveProfileReload';
import { requestTableDetails } from './schemaLoad';
import { getSelectedTab } from './selectors';
import type { ProfileRecord } from './types';

export const profileHandlers = {
  PROFILES_REQUEST: state => ({
    ...state,
    profiles: [],
    isProfilesLoading: true,
    profileDiscoveryDiagnostic: undefined,
  }),

  PROFILES_RESULT: (state, { payload: profiles }) => {
    // Their profiles may belong to other accounts now.
    for (const open of state.tabs) if (open.schema) requestTableDetails(open);
    const tab = getSelectedTab(state);
    // After a reload the user goes on where they were, also to see whether a failed profile has come round.
    const chosen = findNamed(profiles, tab?.profileName ?? '') ?? chooseProfile(profiles);
    // The diagnostic stays: it explains why there is none.
    if (!chosen) return { ...state, profiles: [], isProfilesLoading: false };
    const loaded = { ...state, profiles, isProfilesLoading: false, profileDiscoveryDiagnostic: undefined };
    return changeTab(loaded, tab, { profileName: chosen.name });
  },

  PROFILE_DISCOVERY_DIAGNOSTIC: (state, { payload }) => ({ ...state, profileDiscoveryDiagnostic: payload }),

  // Secrets have no business in the page.
  PROFILE_RESULT: (state, { profile: { credentials, ...facts } }) => {
    const known = findNamed(state.profiles, facts.name) ?? NOTHING_KNOWN;
    const profile = { ...known, ...facts, error: facts.error, isSigningIn: undefined, connecting: facts.connecting };
    // Many come late one after the other, while the user looks for one of them in the list.
    const put = known.connecting || facts.connecting ? putInPlace : putLast;
    return { ...state, profiles: put(state.profiles, profile), isProfilesLoading: false };
  },

  PROFILE_SESSION_CHANGED: (state, { profileName, event, mfaSerial }) => {
    const known = findNamed(state.profiles, profileName);
    if (!known) return state;
    const profile = { ...known, ...factsAfter[event], mfaSerial: mfaSerial ?? known.mfaSerial };
    const changed = { ...state, profiles: putInPlace(state.profiles, profile) };
    const mfaDetails = awaitedCodeOf(profile);
    const tab = getSelectedTab(changed);
    return mfaDetails && tab?.profileName === profileName ? changeTab(changed, tab, { mfaDetails }) : changed;
  },

  RELOAD_PROFILE_REQUESTED: (state, { profileName }) => {
    const { [profileName]: earlierError, ...profileReloadErrors } = state.profileReloadErrors;
    const reloadingProfileNames = [...new Set([...state.reloadingProfileNames, profileName])];
    return { ...state, reloadingProfileNames, profileReloadErrors };
  },

  RELOAD_PROFILE_RESULT: (state, { payload }) => receiveProfileReload(state, payload),
} satisfies Partial<TabsHandlers>;

const NOTHING_KNOWN: Omit<ProfileRecord, 'name'> = {
  regions: [],
  sso: false,
  authenticationRequired: false,
  localEndpoint: false,
};

/** The default profile, unless it failed; else the first that is ready, or may become so; else the first. */
function chooseProfile(profiles: ProfileRecord[]): ProfileRecord | undefined {
  const usable = profiles.filter(profile => profileStatusOf(profile).status !== 'failed');
  const chosen = findNamed(usable, getSetting('defaultProfile') ?? '');
  return chosen ?? usable.find(isProfileOpen) ?? usable[0] ?? profiles[0];
}
