import { isExpiredCredentialsError } from '../../credentials/refresh/isExpiredCredentialsError';
import { isEndpointProfile } from '../../regions/profileKey';
import type { AwsProfile, RefreshOutcome } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { describeProfileFailure, reportRecovery } from '../profileResults';
import { authenticationNeedOf } from './authenticationNeed';
import { sourceNameOf } from './sourceChain';

/** Renews the credentials of a profile without the user. Never fails. */
export async function refreshProfileCredentials(store: ProfileStore, profileName: string): Promise<RefreshOutcome> {
  const profile = store.profiles.get(profileName);
  const { credentials } = profile ?? {};
  if (!profile || !credentials || isEndpointProfile(profile)) return { status: 'not-refreshable' };
  const formerKey = credentials.accessKeyId;
  try {
    await refreshWithSource(store, profile);
  } catch (failure) {
    const error = describeProfileFailure(store, { profileName, operation: 'refresh-credentials', failure });
    profile.error = error;
    const need = authenticationNeedOf(store, profile, error);
    return need ? { status: 'auth-required', ...need, error } : { status: 'failed', error };
  }
  // The same keys again, such as those of a file that nobody changed, would be refused again.
  if (credentials.accessKeyId === formerKey) return { status: 'not-refreshable' };
  if (profile.error) reportRecovery(store, profile);
  return { status: 'refreshed' };
}

/** Renews the credentials of the source profile too when AWS refuses those: another tool may have put new ones there. */
async function refreshWithSource(store: ProfileStore, profile: AwsProfile): Promise<void> {
  try {
    await profile.credentials?.refresh();
  } catch (failure) {
    const source = sourceNameOf(profile);
    if (!source || !isExpiredCredentialsError(failure)) throw failure;
    const outcome = await refreshProfileCredentials(store, source);
    if ('error' in outcome) throw outcome.error;
    await profile.credentials?.refresh();
  }
}
