/*
 * Settles which of the found profiles are included, then reports the outcome to the page and to
 * the discovery diagnostics. The names that the page receives are also the return value, by which
 * startAwsProfiles selects what to connect, so both work from the same choice. No profile is
 * connected or changed here.
 */
import type { DiscoveredProfiles } from '../../files/readAwsProfiles';
import { profilePreferencesStore } from '../../preferences/ProfilePreferencesStore';
import { readConnectionSettings } from '../../settings/readConnectionSettings';
import { hasUsableCachedSsoSession } from '../../sso/cachedSsoSession';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';

/** Tells the page what was found. Gives the names of the profiles that the user wants to see. */
export async function announceProfiles(
  store: ProfileStore,
  { profiles, discoverySucceeded }: DiscoveredProfiles,
  legacyIncludedProfilesHint: string[] | undefined,
): Promise<string[]> {
  const options = { discoverySucceeded, legacyIncludedProfilesHint };
  const choice = await profilePreferencesStore.reconcileDiscoveredProfiles(profiles, options);
  const { includedProfiles, revision, newlyIncludedProfiles } = choice;
  // Skipped profiles are neither counted nor listed for the page, but the diagnostic below still
  // has them, marked as excluded.
  const eligible = profiles.filter(({ shouldSkip }) => !shouldSkip).map(({ name }) => name);
  store.send('POTENTIAL_PROFILES_COUNT', eligible.length);
  store.send('POTENTIAL_PROFILES', {
    profiles: eligible,
    includedProfiles,
    revision,
    settings: await readConnectionSettings(),
  });
  if (newlyIncludedProfiles.length > 0 && !choice.isFirstRun && !choice.isMigration) {
    store.send('NEW_DETECTED_PROFILES', { profiles: newlyIncludedProfiles });
  }
  store.discovery.publishProfileDiscoveryDiagnostic({
    profiles: profiles.map(({ name, shouldSkip, sso }) => ({
      name,
      excluded: shouldSkip === true,
      sso: sso !== undefined,
    })),
    includedProfiles,
    ssoLoginRequiredProfiles: await profilesWithoutSession(profiles),
  });
  return includedProfiles;
}

/** Names of profiles that need a sign-in. Empty when there are others that can be used without one. */
async function profilesWithoutSession(profiles: readonly AwsProfile[]): Promise<string[]> {
  // A single profile without SSO settles it, even a skipped one, since the whole list is passed
  // in.
  if (profiles.some(({ sso }) => !sso)) return [];
  const names = profiles.map(async ({ name, sso }) => {
    // With SSO profiles a and b, of which only a has a usable session, this gives [[], ['b']],
    // flattened to ['b'].
    return sso && (await hasUsableCachedSsoSession({ ...sso, profileName: name })) ? [] : [name];
  });
  return (await Promise.all(names)).flat();
}
