import { setSetting } from '../../../utils/SettingsProvider';

/** Keeps the choice of profiles as the backend has it. */
export function rememberIncludedProfiles(names: string[], revision: number | undefined): void {
  setSetting('includedProfiles', names);
  setSetting('profilePreferencesRevision', revision);
}
