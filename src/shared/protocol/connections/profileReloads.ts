/*
 * Types the request to reload one profile and the two ways it can end. Both results name the
 * profile; a success brings its new summary, a failure a code and a message.
 */
import type { OfflineConfig } from './endpoints';
import type { ProfileReference, ProfileSummary } from './profiles';

export interface ReloadProfileRequest extends ProfileReference {
  mfaCode?: string | undefined;
  offlineConfig?: OfflineConfig | undefined;
}

export type ProfileReloadErrorCode =
  | 'AUTHENTICATION_FAILED'
  | 'MFA_REQUIRED'
  | 'RELOAD_TIMED_OUT'
  | 'RELOAD_CANCELLED'
  | 'RELOAD_FAILED'
  | 'PROFILE_REMOVED'
  | 'PROFILE_EXCLUDED';

/**
 * Test `status` first: the compiler allows `profile` or `code` only after that.
 */
export type ReloadProfileResult =
  | {
      status: 'success';
      profileName: string;
      profile: ProfileSummary;
      partial: boolean;
      /** Regions that show their last known tables. */
      failedRegions: string[];
    }
  | {
      status: 'error';
      profileName: string;
      code: ProfileReloadErrorCode;
      message: string;
      /** Only with MFA_REQUIRED. */
      mfaSerial?: string | undefined;
    };
