import { errorMessageOf } from '../errors/thrownValue';
import type { ManagedCredentials } from '../ManagedCredentials';
import { SsoCredentials } from '../sso/SsoCredentials';
import type { AwsProfile, SsoSettings } from '../types';
import { createTemporaryCredentials, isMfaSessionCredentials } from './createTemporaryCredentials';
import { ProfileReloadError } from './ProfileReloadError';
import { CredentialProcessCredentials } from './process/CredentialProcessCredentials';
import { runCredentialProcess } from './process/runCredentialProcess';

export interface CredentialChainOptions {
  /** Where source profiles are found. */
  profiles: readonly AwsProfile[];
  /** Serves every profile of the chain that asks for a code. */
  mfaCode?: string | undefined;
  /** Ends the work, which then fails with the signal's reason. */
  signal?: AbortSignal | undefined;
  /** Names of source profiles whose credentials are good as they are, because the user has authenticated them. */
  authenticated?: readonly string[] | undefined;
}

/**
 * Gives the profile the credentials that its settings lead to, and its source profiles theirs. Never asks the user:
 * it fails with a `ProfileReloadError` that says what is missing. Roles and MFA sessions are requested on first use.
 */
export async function resolveReloadCredentials(profile: AwsProfile, options: CredentialChainOptions): Promise<void> {
  await resolve(profile, options, new Set());
}

/**
 * What MFA sessions are requested with. It is remembered on the profile, since a session cannot request the next one.
 */
export function longTermCredentialsOf(profile: AwsProfile): ManagedCredentials | undefined {
  if (!isMfaSessionCredentials(profile.credentials)) profile.longTermCredentials ??= profile.credentials;
  return profile.longTermCredentials;
}

async function resolve(profile: AwsProfile, options: CredentialChainOptions, visited: Set<string>): Promise<void> {
  const { signal } = options;
  signal?.throwIfAborted();
  if (visited.has(profile.name)) throw failure(`Profile ${profile.name} has a circular source_profile chain.`);
  visited.add(profile.name);
  if (profile.ssoConfigError) throw failure(profile.ssoConfigError);
  if (profile.sso) {
    const credentials = await resumeSso(profile.name, profile.sso);
    signal?.throwIfAborted();
    profile.credentials = credentials;
  } else if (profile.credentialProcess) {
    const keys = await runCredentialProcess(profile, { signal });
    profile.credentials = new CredentialProcessCredentials(profile, keys);
  } else {
    const source = await resolveSource(profile, options, visited);
    profile.credentials = credentialsOver(source, profile, options);
  }
}

async function resumeSso(profileName: string, sso: SsoSettings): Promise<SsoCredentials> {
  const credentials = new SsoCredentials({ ...sso, profileName });
  try {
    await credentials.get();
    return credentials;
  } catch (error) {
    throw failure(errorMessageOf(error));
  }
}

async function resolveSource(
  { name, sourceProfile }: AwsProfile,
  options: CredentialChainOptions,
  visited: Set<string>,
): Promise<AwsProfile | undefined> {
  if (!sourceProfile) return undefined;
  const source = options.profiles.find(known => known.name === sourceProfile);
  if (!source) throw failure(`Source profile ${sourceProfile} for ${name} no longer exists.`);
  if (!options.authenticated?.includes(source.name)) await resolve(source, options, visited);
  return source;
}

function credentialsOver(
  source: AwsProfile | undefined,
  profile: AwsProfile,
  { mfaCode }: CredentialChainOptions,
): ManagedCredentials | undefined {
  const { name, mfaSerial, roleArn } = profile;
  if (mfaSerial && !mfaCode) {
    throw new ProfileReloadError('MFA_REQUIRED', `Enter an MFA code to reload profile ${name}.`, { mfaSerial });
  }
  if (!mfaSerial && !roleArn) return source?.credentials ?? profile.credentials;
  const holder = roleArn ? source : (source ?? profile);
  const base = holder && (mfaSerial ? longTermCredentialsOf(holder) : holder.credentials);
  if (base) return createTemporaryCredentials({ profile, source: base, mfaCode });
  throw failure(
    roleArn
      ? `Profile ${name} has role_arn but no usable source_profile.`
      : `Profile ${name} has no long-term credentials to request an MFA session with.`,
  );
}

function failure(message: string): ProfileReloadError {
  return new ProfileReloadError('AUTHENTICATION_FAILED', message);
}
