import { logger } from '../../../logging/logger';
import { ProfileReloadError } from '../../credentials/ProfileReloadError';
import { resolveReloadCredentials } from '../../credentials/resolveReloadCredentials';
import { checkCredentials } from '../../credentials/validateReloadCredentials';
import { ExplainedError } from '../../errors/ExplainedError';
import { errorMessageOf } from '../../errors/thrownValue';
import type { SingleFlight } from '../../singleFlight';
import { resumeCachedSsoSession } from '../../sso/cachedSsoSession';
import type { AwsProfile } from '../../types';
import { connectEndpointProfile } from './connectEndpointProfile';

export interface ProfileValidation {
  /** All that were found: sources are looked for among them. */
  profiles: readonly AwsProfile[];
  /** Names of those among them that go on with the session that they have. */
  authenticated: readonly string[];
  overrideAccessKey: string | undefined;
  /** Ends the search for credentials. */
  signal: AbortSignal;
  /** Keeps a source that several profiles share from being resolved for each of them. */
  singleFlight: SingleFlight;
}

/** Gives the profile its credentials. False when it has to wait for the user; fails when it cannot be used. */
export async function validateProfile(profile: AwsProfile, validation: ProfileValidation): Promise<boolean> {
  logger.info(`Validating profile ${profile.name}`);
  if (profile.endpointUrl) {
    const result = await connectEndpointProfile(profile, validation.overrideAccessKey);
    if (!result.ok) throw Object.assign(new ExplainedError(result.message), { code: result.errorCode });
    return true;
  }
  if (profile.sso) return !profile.ssoConfigError && resumeCachedSsoSession(profile);
  // The command may ask the user something, so it only runs when the profile is opened.
  if (profile.credentialProcess || !(await resolveCredentials(profile, validation))) return false;
  await checkCredentials(profile);
  logger.info(`Validated Profile ${profile.name}`);
  return true;
}

async function resolveCredentials(profile: AwsProfile, validation: ProfileValidation): Promise<boolean> {
  const { name, sourceProfile, mfaSerial } = profile;
  const { profiles, authenticated, signal, singleFlight } = validation;
  if (authenticated.includes(name)) return true;
  const source = profiles.find(candidate => candidate.name === sourceProfile);
  if (sourceProfile && !source) {
    throw new ExplainedError(`Failed to find source profile ${sourceProfile} for profile ${name}`);
  }
  try {
    if (source && !authenticated.includes(source.name)) {
      await singleFlight(source.name, () => resolveReloadCredentials(source, { profiles, signal, authenticated }));
    }
    await resolveReloadCredentials(profile, { profiles, signal, authenticated: source && [source.name] });
    return true;
  } catch (reason) {
    if (!mfaSerial && !(source && sourceNeedsSession(source))) throw reason;
    if (reason instanceof ProfileReloadError) profile.awaitedMfaSerial = reason.mfaSerial;
    logger.info(`Profile ${name} waits for the user to authenticate`, errorMessageOf(reason));
    return false;
  }
}

function sourceNeedsSession({ sso, credentialProcess, mfaSerial, sourceProfile }: AwsProfile): boolean {
  return Boolean(sso || credentialProcess || mfaSerial || sourceProfile);
}
