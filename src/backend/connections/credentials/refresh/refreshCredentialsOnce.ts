/*
 * Lets callers whose keys were refused at the same time share one renewal per host and profile.
 * The shared work asks the host, turns an exception into a `failed` outcome and emits the matching
 * event, all before the waiting callers get the outcome.
 */
import { logger } from '../../../logging/logger';
import { toProfileLoadError } from '../../errors/toProfileLoadError';
import { createSingleFlight, type SingleFlight } from '../../singleFlight';
import type { RefreshOutcome } from '../../types';
import type { CredentialHost } from './CredentialHost';

/**
 * Keyed by host, so a newly installed host never joins a renewal of its predecessor, and weak, so
 * a removed host can be collected.
 */
const refreshesOf = new WeakMap<CredentialHost, SingleFlight>();

/** Has the host renew the profile's credentials and tells the page how it went: once for all who ask meanwhile. */
export function refreshCredentialsOnce(host: CredentialHost, profileName: string): Promise<RefreshOutcome> {
  const refreshes = refreshesOf.get(host) ?? createSingleFlight();
  refreshesOf.set(host, refreshes);
  return refreshes(profileName, async () => {
    const outcome = await refresh(host, profileName);
    // Announcing inside the shared work keeps it to one event, however many callers wait.
    announce(host, profileName, outcome);
    return outcome;
  });
}

async function refresh(host: CredentialHost, profileName: string): Promise<RefreshOutcome> {
  try {
    return await host.refreshProfileCredentials(profileName);
  } catch (failure) {
    // Only the profile name is logged, because the thrown value may carry keys.
    logger.warn('Credential refresh threw unexpectedly', profileName);
    const error = toProfileLoadError(failure, { profile: profileName, operation: 'refresh-credentials' });
    return { status: 'failed', error };
  }
}

function announce({ emit }: CredentialHost, profileName: string, outcome: RefreshOutcome): void {
  switch (outcome.status) {
    case 'refreshed':
      logger.info('Credentials refreshed silently', profileName);
      emit('SESSION/REFRESHED', { profileName });
      break;
    case 'auth-required': {
      // `status` is split off so that the event holds just what the user needs to act.
      const { status, ...need } = outcome;
      logger.info('Credentials expired and need the user to authenticate', profileName, need.method);
      emit('SESSION/AUTH_REQUIRED', { profileName, ...need });
      break;
    }
    case 'failed':
      emit('SESSION/REFRESH/ERROR', { profileName, error: outcome.error });
      break;
    // Nothing is emitted here; the caller fails with its own error.
    case 'not-refreshable':
      break;
  }
}
