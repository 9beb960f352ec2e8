import type { OfflineConfig } from './endpoints';
import type { ProfileLoadErrorRecord } from './profileLoadErrors';

export interface ProfileReference {
  profileName: string;
}

/** A profile as the page knows it: nothing that could sign a request or run a command. */
export interface ProfileSummary {
  name: string;
  defaultRegion?: string | undefined;
  regions: RegionSummary[];
  error?: ProfileLoadErrorRecord | undefined;
  sso: boolean;
  sourceProfile?: string | undefined;
  mfaSerial?: string | undefined;
  credentialProcess?: 'configured' | undefined;
  /** The window has opened without it: a PROFILE_RESULT tells how its load ended. */
  connecting?: boolean | undefined;
  /** Valid, but without regions until the user authenticates. */
  lazy?: boolean | undefined;
  authenticationRequired: boolean;
  /** Local endpoints only, in normalised form. */
  endpointUrl?: string | undefined;
  localEndpoint: boolean;
  /** Milliseconds that the last listing of all regions took. */
  performance?: number | undefined;
  /** Shows what was known before a reload that failed, wholly or in part. */
  stale?: boolean | undefined;
  staleReason?: string | undefined;
}

export interface RegionSummary {
  name: string;
  empty?: boolean | undefined;
  stale?: boolean | undefined;
  /** The account has not opted in to this region. */
  disabled?: boolean | undefined;
  staleReason?: string | undefined;
  /** Tables as remembered from `listedAt` (ISO time). */
  cached?: boolean | undefined;
  listedAt?: string | undefined;
  /** Known, but its tables have not been listed yet. */
  pending?: boolean | undefined;
  error?: ProfileLoadErrorRecord | undefined;
  tables: { tableName: string }[];
}

export interface ProfilesRequest {
  offline?: boolean | undefined;
  /** Lists every region again, not only those that were in use. */
  reload?: boolean | undefined;
  /** Serves as the choice only while the backend has none of its own. */
  includedProfiles?: string[] | undefined;
  offlineConfig?: OfflineConfig | undefined;
}

export interface InvalidProfile {
  name: string;
  error: ProfileLoadErrorRecord;
}

/** A profile that loaded, or the failure of one; only the first has `regions`. */
export type ProfileResult = ProfileSummary | InvalidProfile;
