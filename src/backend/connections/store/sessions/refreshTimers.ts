import { logger } from '../../../logging/logger';
import { awsTime } from '../../clients/shareClock';
import { isMfaSessionCredentials } from '../../credentials/createTemporaryCredentials';
import { mfaExpiryDelay, mfaSessionExpired, mfaSessionExpiredError } from '../../credentials/mfaSession';
import { CredentialProcessCredentials } from '../../credentials/process/CredentialProcessCredentials';
import type { ManagedCredentials } from '../../ManagedCredentials';
import { SSO_LOGIN_REQUIRED } from '../../sso/renewSsoAccessToken';
import { codeOf } from '../../sso/SsoAuthenticationError';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { describeProfileFailure, reportRecovery } from '../profileResults';
import { authenticationNeedOf } from './authenticationNeed';

const MINUTE = 60_000;

/**
 * Renews the profile's credentials again and again before they expire. An MFA session cannot be renewed: the user is
 * asked for a new code when it ends.
 */
export function temporaryCredentialsRefreshCron(store: ProfileStore, { name, credentials }: AwsProfile): void {
  clearRefreshInterval(store, name);
  // A command may ask the user something, so it only runs when its keys are needed.
  if (!credentials || credentials instanceof CredentialProcessCredentials || store.signal.aborted) return;
  const isMfaSession = isMfaSessionCredentials(credentials);
  logger.info(isMfaSession ? 'MFA session expiry prompt scheduled' : 'Refreshing credentials cron setup', name);
  const timer = isMfaSession
    ? setTimeout(() => endMfaSession(store, name), mfaExpiryDelay(credentials.expireTime))
    : setInterval(refreshing(store, name, credentials), refreshPeriod(credentials.expireTime));
  store.refreshTimers.set(name, timer);
}

/** Renews the session of a profile that was just loaded, if it has one. */
export function keepSignedIn(store: ProfileStore, profile: AwsProfile): void {
  const hasSession = profile.sso || isMfaSessionCredentials(profile.credentials);
  if (hasSession && !profile.status) temporaryCredentialsRefreshCron(store, profile);
}

export function clearRefreshInterval(store: ProfileStore, profileName: string): void {
  clearTimeout(store.refreshTimers.get(profileName));
  store.refreshTimers.delete(profileName);
}

export function clearRefreshIntervals(store: ProfileStore): void {
  for (const profileName of store.refreshTimers.keys()) clearRefreshInterval(store, profileName);
}

/** Milliseconds between two renewals of credentials that now last until this time. */
export function refreshPeriod(expireTime: Date | undefined, now = awsTime()): number {
  const left = (expireTime?.getTime() ?? Number.NaN) - now;
  return Number.isNaN(left) ? 25 * MINUTE : Math.min(Math.max(left - 30_000, MINUTE), 25 * MINUTE);
}

function endMfaSession(store: ProfileStore, profileName: string): void {
  clearRefreshInterval(store, profileName);
  const profile = store.profiles.get(profileName);
  if (!profile) return;
  logger.info('MFA session expired, prompting for a new code', profileName);
  if (!profile.mfaSerial) {
    // The page knows no device to ask for a code of.
    reportFailedRefresh(store, profile, mfaSessionExpired(profileName));
    return;
  }
  profile.error = mfaSessionExpiredError(profileName);
  store.send('SESSION/REFRESH/ERROR', { error: profile.error, profileName });
}

function refreshing(store: ProfileStore, profileName: string, credentials: ManagedCredentials): () => Promise<void> {
  let hasFailed = false;
  return async () => {
    logger.info('Refreshing temp credentials', profileName);
    const outcome = await credentials.refresh().then(
      () => undefined,
      (failure: unknown) => ({ failure }),
    );
    const profile = store.profiles.get(profileName);
    if (profile?.credentials !== credentials || !store.refreshTimers.has(profileName)) return;
    if (outcome) reportFailedRefresh(store, profile, outcome.failure);
    else if (hasFailed || profile.error?.operation === 'refresh-credentials') reportRecovery(store, profile);
    hasFailed = outcome !== undefined;
  };
}

function reportFailedRefresh(store: ProfileStore, profile: AwsProfile, failure: unknown): void {
  const { name: profileName } = profile;
  const work = { profileName, operation: 'refresh-credentials', failure } as const;
  const error = describeProfileFailure(store, { ...work, logText: 'Failed to refresh temporary credentials' });
  // Of the session that the credentials come from, also when it is that of a source profile.
  const isSessionOver = codeOf(failure) === SSO_LOGIN_REQUIRED || error.code === 'AWS_MFA_REQUIRED';
  const need = isSessionOver && authenticationNeedOf(store, profile, error);
  if (!need) {
    store.send('SESSION/REFRESH/ERROR', { error, profileName });
    return;
  }
  clearRefreshInterval(store, profileName);
  Object.assign(profile, { error, status: 'signed-out' });
  store.send('SESSION/AUTH_REQUIRED', { profileName, ...need, error });
}
