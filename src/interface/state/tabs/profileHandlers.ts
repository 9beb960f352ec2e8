import { getSetting } from '../../utils/SettingsProvider';
import { changeTab } from './changes';
import type { TabsHandlers } from './handlers';
import { findNamed, putLast } from './namedRecords';
import { receiveProfileReload } from './receiveProfileReload';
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
    const chosen = chooseProfile(profiles);
    // The diagnostic stays: it explains why there is none.
    if (!chosen) return { ...state, profiles: [], isProfilesLoading: false };
    const loaded = { ...state, profiles, isProfilesLoading: false, profileDiscoveryDiagnostic: undefined };
    return changeTab(loaded, getSelectedTab(state), { profileName: chosen.name });
  },

  PROFILE_DISCOVERY_DIAGNOSTIC: (state, { payload }) => ({ ...state, profileDiscoveryDiagnostic: payload }),

  // Secrets have no business in the page.
  PROFILE_RESULT: (state, { profile: { credentials, ...facts } }) => {
    const known = findNamed(state.profiles, facts.name) ?? NOTHING_KNOWN;
    const profile = { ...known, ...facts, error: facts.error };
    return { ...state, profiles: putLast(state.profiles, profile), isProfilesLoading: false };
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

/** The default profile, unless it failed; else the first that did not; else the first. */
function chooseProfile(profiles: ProfileRecord[]): ProfileRecord | undefined {
  const usable = profiles.filter(profile => !profile.error);
  return findNamed(usable, getSetting('defaultProfile') ?? '') ?? usable[0] ?? profiles[0];
}
