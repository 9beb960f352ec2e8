import type { ProfileLoadOperation } from '../../../../shared/protocol/connections';
import { logger } from '../../../logging/logger';
import { isMfaSessionCredentials } from '../../credentials/createTemporaryCredentials';
import { ProfileReloadError } from '../../credentials/ProfileReloadError';
import { resolveReloadCredentials } from '../../credentials/resolveReloadCredentials';
import { checkCredentials } from '../../credentials/validateReloadCredentials';
import type { ManagedCredentials } from '../../ManagedCredentials';
import { loadRegionsForProfiles } from '../../regions/loadRegionsForProfiles';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { describeProfileFailure, sendProfileResult } from '../profileResults';
import { temporaryCredentialsRefreshCron } from './refreshTimers';
import { sourceNameOf } from './sourceChain';

export interface NewCredentials {
  profileName: string;
  credentials: ManagedCredentials | undefined;
  /** Where they come from. */
  operation: ProfileLoadOperation;
}

/**
 * Has a profile go on with new credentials if AWS accepts them: lists its regions and tells the page. The profiles that
 * draw on it follow. Never fails: the page is told of that too.
 */
export async function validateProfileLazy(store: ProfileStore, adoption: NewCredentials): Promise<void> {
  const { profileName, credentials, operation } = adoption;
  const { signal } = store;
  const profile = store.profiles.get(profileName);
  if (!profile || signal.aborted) return;
  if (!store.isShown(profileName)) {
    // Whether the credentials are any good shows with the profiles that draw on them.
    profile.credentials = credentials;
    return resolveDependentProfiles(store, profile);
  }
  try {
    await checkCredentials({ ...profile, credentials });
  } catch (failure) {
    const logText = `STS.getCallerIdentity failed for lazy ${profileName}`;
    profile.error = describeProfileFailure(store, { profileName, operation, failure, logText });
    sendProfileResult(store, profile);
    return;
  }
  logger.info(`Validated Profile ${profileName}`);
  Object.assign(profile, {
    credentials,
    error: undefined,
    awaitedMfaSerial: undefined,
    stale: undefined,
    staleReason: undefined,
  });
  temporaryCredentialsRefreshCron(store, profile);
  await loadRegionsForProfiles([profile], store.send, { signal }).catch(() => {
    // Only the signal ends it, and what that means is found out next.
  });
  // The profile was loaded again in the meantime, without these credentials.
  if (store.profiles.get(profileName) !== profile) return validateProfileLazy(store, adoption);
  profile.status = profile.error && 'signed-out';
  store.discovery.publishRegionLoadSummary(store.profiles.values());
  sendProfileResult(store, profile);
  if (profile.error) logger.warn(`Loading regions failed for lazy ${profileName}`);
  else void resolveDependentProfiles(store, profile);
}

/** Authenticates the profiles that wait for this one, now that it has credentials. */
export async function resolveDependentProfiles(store: ProfileStore, source: AwsProfile): Promise<void> {
  // What was built on an earlier MFA session ends with it, also where it still works.
  const isSourceRenewed = isMfaSessionCredentials(source.credentials);
  const dependents = [...store.profiles.values()].filter(profile => {
    const isDependent = sourceNameOf(profile) === source.name && profile !== source;
    return isDependent && (profile.status || profile.error || isSourceRenewed || !store.isShown(profile.name));
  });
  await Promise.all(dependents.map(dependent => authenticateThroughSource(store, dependent, source.name)));
}

/**
 * Gives the profile the credentials that its source profiles lead to. `authenticated` names a source that is good as it
 * is. When there is none, the user has asked for this, and is asked in turn for an MFA code that is missing.
 */
export async function authenticateThroughSource(
  store: ProfileStore,
  profile: AwsProfile,
  authenticated?: string,
): Promise<void> {
  const { name: profileName } = profile;
  const profiles = [...store.profiles.values()];
  const signal = AbortSignal.any([store.signal, AbortSignal.timeout(store.timeLimits.reload)]);
  try {
    await resolveReloadCredentials(profile, { profiles, authenticated: authenticated ? [authenticated] : [], signal });
  } catch (failure) {
    const work = { profileName, operation: 'validate-profile', failure } as const;
    if (!(failure instanceof ProfileReloadError) || failure.code !== 'MFA_REQUIRED') {
      profile.error = describeProfileFailure(store, work);
      sendProfileResult(store, profile);
    } else if (!authenticated) {
      const error = describeProfileFailure(store, work);
      store.send('SESSION/AUTH_REQUIRED', { profileName, method: 'mfa', mfaSerial: failure.mfaSerial, error });
    }
    return;
  }
  await validateProfileLazy(store, { profileName, credentials: profile.credentials, operation: 'validate-profile' });
}
