/*
 * Answers the page's requests to reload a profile or to cancel a reload. Payloads arrive as
 * unknown and are read field by field before they reach the store. An accepted reload is announced
 * first and then answered with one result, which is also how a cancelled or timed-out reload ends.
 */
import type { ReloadProfileRequest } from '../../../../shared/protocol/connections';
import type { Listener, SendFunction } from '../../../../shared/protocol/messaging';
import { logger } from '../../../logging/logger';
import { ProfileReloadError } from '../../credentials/ProfileReloadError';
import { membersOf, textOf } from '../../foreignData';
import { uniqueNames } from '../../preferences/profilePreferences';
import { toProfileSummary } from '../../summaries/toProfileSummary';
import type { ProfileStore } from '../ProfileStore';

export function handleReloadProfileRequest(
  send: SendFunction,
  store: Pick<ProfileStore, 'reloadProfile'>,
): Listener<'RELOAD_PROFILE_REQUEST'> {
  return async (_event, payload: unknown) => {
    const request = readRequest(payload);
    const { profileName } = request;
    if (!profileName) return;
    // Not awaited yet: undefined tells at once that a reload is running, and the start has to be
    // announced before the outcome.
    const reload = store.reloadProfile(request);
    if (!reload) {
      // Its result answers this request too.
      logger.info('Profile reload already in progress', profileName);
      return;
    }
    send('RELOAD_PROFILE_STARTED', { profileName });
    try {
      const { profile, failedRegions } = await reload;
      const partial = failedRegions.length > 0;
      const summary = toProfileSummary(profile);
      send('RELOAD_PROFILE_RESULT', { status: 'success', profileName, profile: summary, partial, failedRegions });
    } catch (error) {
      // Only expected failures become a message; anything else is passed on to the caller of the
      // listener.
      if (!(error instanceof ProfileReloadError)) throw error;
      const { code, message, mfaSerial } = error;
      send('RELOAD_PROFILE_RESULT', { status: 'error', profileName, code, message, mfaSerial });
    }
  };
}

export function handleReloadProfileCancel(
  store: Pick<ProfileStore, 'cancelProfileReload'>,
): Listener<'RELOAD_PROFILE_CANCEL'> {
  return (_event, payload: unknown) => store.cancelProfileReload(textOf(membersOf(payload).profileName) ?? '');
}

function readRequest(payload: unknown): ReloadProfileRequest {
  const { profileName, mfaCode, offlineConfig } = membersOf(payload);
  const { regions, overrideAccessKey } = membersOf(offlineConfig);
  // Missing regions stay undefined, because the fallback to the regions the profile already has
  // tests for just that.
  return {
    profileName: textOf(profileName) ?? '',
    mfaCode: textOf(mfaCode),
    offlineConfig: {
      regions: regions === undefined ? undefined : uniqueNames(regions),
      overrideAccessKey: textOf(overrideAccessKey),
    },
  };
}
