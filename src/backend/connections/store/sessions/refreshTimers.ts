import { logger } from '../../../logging/logger';
import { isMfaSessionCredentials } from '../../credentials/createTemporaryCredentials';
import { mfaExpiryDelay, mfaSessionExpired, mfaSessionExpiredError } from '../../credentials/mfaSession';
import { CredentialProcessCredentials } from '../../credentials/process/CredentialProcessCredentials';
import type { ManagedCredentials } from '../../ManagedCredentials';
import { SSO_LOGIN_REQUIRED } from '../../sso/renewSsoToken';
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
export function startRefreshTimer(store: ProfileStore, { name, credentials }: AwsProfile): void {
  stopRefreshTimer(store, name);
  // A command may ask the user something, so it only runs when its keys are needed.
  if (!credentials || credentials instanceof CredentialProcessCredentials || store.signal.aborted) return;
  const timer = isMfaSessionCredentials(credentials)
    ? setTimeout(() => endMfaSession(store, name), mfaExpiryDelay(credentials.expireTime))
    : setInterval(refreshing(store, name, credentials), refreshPeriod(credentials.expireTime));
  store.refreshTimers.set(name, timer);
}

export function stopRefreshTimer(store: ProfileStore, profileName: string): void {
  clearTimeout(store.refreshTimers.get(profileName));
  store.refreshTimers.delete(profileName);
}

export function stopRefreshTimers(store: ProfileStore): void {
  for (const profileName of store.refreshTimers.keys()) stopRefreshTimer(store, profileName);
}

/** Milliseconds between two renewals of credentials that now last until this time. */
export function refreshPeriod(expireTime: Date | undefined, now = Date.now()): number {
  const left = (expireTime?.getTime() ?? Number.NaN) - now;
  return Number.isNaN(left) ? 25 * MINUTE : Math.min(Math.max(left - 30_000, MINUTE), 25 * MINUTE);
}

function endMfaSession(store: ProfileStore, profileName: string): void {
  stopRefreshTimer(store, profileName);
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
  const error = describeProfileFailure(store, { profileName, operation: 'refresh-credentials', failure });
  // Of the session that the credentials come from, also when it is that of a source profile.
  const isSessionOver = codeOf(failure) === SSO_LOGIN_REQUIRED || error.code === 'AWS_MFA_REQUIRED';
  const need = isSessionOver && authenticationNeedOf(store, profile, error);
  if (!need) {
    store.send('SESSION/REFRESH/ERROR', { error, profileName });
    return;
  }
  stopRefreshTimer(store, profileName);
  Object.assign(profile, { error, authenticationRequired: true, lazy: true });
  store.send('SESSION/AUTH_REQUIRED', { profileName, ...need, error });
}
