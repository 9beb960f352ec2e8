import { isEndpointProfile } from '../../regions/profileKey';
import type { RefreshOutcome } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { describeProfileFailure, reportRecovery } from '../profileResults';
import { authenticationNeedOf } from './authenticationNeed';

/** Renews the credentials of a profile without the user. Never fails. */
export async function refreshProfileCredentials(store: ProfileStore, profileName: string): Promise<RefreshOutcome> {
  const profile = store.profiles.get(profileName);
  const { credentials } = profile ?? {};
  if (!profile || !credentials || isEndpointProfile(profile)) return { status: 'not-refreshable' };
  const formerKey = credentials.accessKeyId;
  try {
    await credentials.refresh();
  } catch (failure) {
    const work = { profileName, operation: 'refresh-credentials', failure } as const;
    const error = describeProfileFailure(store, { ...work, logText: 'Silent credential refresh failed' });
    profile.error = error;
    const need = authenticationNeedOf(store, profile, error);
    return need ? { status: 'auth-required', ...need, error } : { status: 'failed', error };
  }
  // The same keys again, such as those of a file that nobody changed, would be refused again.
  if (credentials.accessKeyId === formerKey) return { status: 'not-refreshable' };
  if (profile.error) reportRecovery(store, profile);
  return { status: 'refreshed' };
}
