/*
 * Takes a change of the included profiles from the page, checks its shape and passes it to the
 * shared store, then reports back through `send`. A malformed payload is answered with a failure
 * before the store is touched.
 */
import type { IncludedProfilesChange } from '../../../shared/protocol/connections';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { logger } from '../../logging/logger';
import { membersOf } from '../foreignData';
import { profilePreferencesStore } from './ProfilePreferencesStore';
import { uniqueNames } from './profilePreferences';

const SAVE_FAILED = 'Failed to save included AWS profiles.';

/** Stores the user's choice of profiles and tells the page what the choice now is. */
export function handleIncludedProfiles(send: SendFunction): Listener<'INCLUDED_PROFILES'> {
  return async (_event, payload: unknown) => {
    const change = readChange(payload);
    if (!change) {
      logger.warn('Ignoring malformed included profiles update');
      send('INCLUDED_PROFILES_SAVE_FAILED', { message: SAVE_FAILED });
      return;
    }
    logger.info('IncludedProfiles', change.includedProfiles);
    try {
      // The page gets the merged list of the store, which may hold names that another writer added
      // and the request lacked.
      const { includedProfiles, revision } = await profilePreferencesStore.updateIncludedProfiles(change);
      send('INCLUDED_PROFILES_UPDATED', { includedProfiles, revision });
    } catch (error) {
      logger.error('Failed to persist included profiles', error);
      send('INCLUDED_PROFILES_SAVE_FAILED', { message: SAVE_FAILED, ...(await readCurrentChoice()) });
    }
  };
}

/** Also takes the list alone. */
function readChange(payload: unknown): IncludedProfilesChange | undefined {
  const change = membersOf(Array.isArray(payload) ? { includedProfiles: payload } : payload);
  // A text is refused here because uniqueNames would turn "a" into an empty list, and storing that
  // would wipe the choice.
  if (!Array.isArray(change.includedProfiles)) return undefined;
  return {
    includedProfiles: uniqueNames(change.includedProfiles),
    previousIncludedProfiles: Array.isArray(change.previousIncludedProfiles)
      ? uniqueNames(change.previousIncludedProfiles)
      : undefined,
  };
}

/**
 * Runs inside the handler's catch block, so it returns an empty object instead of throwing;
 * otherwise the page would not hear of the failed save.
 */
async function readCurrentChoice() {
  try {
    const { includedProfiles, revision } = await profilePreferencesStore.getPreferences();
    return { includedProfiles, revision };
  } catch (error) {
    logger.error('Failed to read included profiles after save failure', error);
    return {};
  }
}
