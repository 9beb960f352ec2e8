import { isMfaSessionCredentials } from '../../credentials/createTemporaryCredentials';
import { longTermCredentialsOf } from '../../credentials/resolveReloadCredentials';
import type { AwsProfile } from '../../types';

/**
 * Has profiles that were read anew go on with the MFA sessions that they had before, for which the user would be asked
 * for another code. Gives the names of these profiles.
 */
export function keepMfaSessions(former: ReadonlyMap<string, AwsProfile>, profiles: readonly AwsProfile[]): string[] {
  const current = new Map(profiles.map(profile => [profile.name, profile]));
  const kept = profiles.filter(profile => {
    const { credentials, error } = former.get(profile.name) ?? {};
    // AWS may have refused the session before its time.
    if (error || !credentials || !isMfaSessionCredentials(credentials) || credentials.needsRefresh()) return false;
    return sessionOrigin(profile.name, former) === sessionOrigin(profile.name, current);
  });
  for (const profile of kept) {
    longTermCredentialsOf(profile);
    profile.credentials = former.get(profile.name)?.credentials;
  }
  return kept.map(({ name }) => name);
}

/** What the session was requested for and with: after a change it may belong to another account. */
function sessionOrigin(profileName: string, profiles: ReadonlyMap<string, AwsProfile>): string {
  const { mfaSerial, roleArn, sourceProfile } = profiles.get(profileName) ?? {};
  const { longTermCredentials, credentials } = profiles.get(sourceProfile ?? profileName) ?? {};
  return JSON.stringify([mfaSerial, roleArn, sourceProfile, (longTermCredentials ?? credentials)?.accessKeyId]);
}
