import type { AuthenticationMethod, ProfileLoadErrorRecord } from '../../shared/protocol/connections';
import type { ManagedCredentials } from './ManagedCredentials';

/** An AWS profile or a local endpoint as the backend works with it. The page gets a `ProfileSummary` instead. */
export interface AwsProfile {
  name: string;
  /** Absent when nothing gave any: requests of such a profile fail, they never borrow another one's. */
  credentials?: ManagedCredentials | undefined;
  regions: ProfileRegion[];

  // from the AWS files
  /** Excluded by the AWS files; other profiles may still draw on it. */
  shouldSkip?: boolean | undefined;
  defaultRegion?: string | undefined;
  /** As written, blanks and empty names included. */
  customRegions?: string[] | undefined;
  endpointUrl?: string | undefined;
  mfaSerial?: string | undefined;
  sourceProfile?: string | undefined;
  includeProfile?: string | undefined;
  roleArn?: string | undefined;
  roleSessionName?: string | undefined;
  credentialProcess?: string | undefined;
  caBundle?: string | undefined;
  sso?: SsoSettings | undefined;
  /** What is missing in `sso`, as a sentence for the user. */
  ssoConfigError?: string | undefined;

  // found out while the program runs
  /** Local endpoints only: the same for every spelling of the address. */
  id?: string | undefined;
  localEndpoint?: boolean | undefined;
  /** "connecting" until it has its first tables, "signed-out" when only the user can go on; absent when it is ready. */
  status?: 'connecting' | 'signed-out' | undefined;
  /** The MFA device of a source profile, as long as this profile waits for a code of it. */
  awaitedMfaSerial?: string | undefined;
  /** What MFA sessions are requested with, since a session cannot request the next one. */
  longTermCredentials?: ManagedCredentials | undefined;
  error?: ProfileLoadErrorRecord | undefined;
  /** Milliseconds that the last listing of all regions took. */
  performance?: number | undefined;
  /** Shows what was known before a reload that failed, wholly or in part. */
  stale?: boolean | undefined;
  staleReason?: string | undefined;
}

export interface ProfileRegion {
  name: string;
  /** Their names. The profile store makes a `DynamoTable` of one when somebody asks for it. */
  tables: string[];
  /** True when there are no tables. */
  empty?: boolean | undefined;
  /** Shown, but not listed yet. */
  pending?: boolean | undefined;
  /** Tables as remembered from `listedAt` (ISO time). */
  cached?: boolean | undefined;
  listedAt?: string | undefined;
  /** The account has not opted in to this region. */
  disabled?: boolean | undefined;
  stale?: boolean | undefined;
  staleReason?: string | undefined;
  error?: ProfileLoadErrorRecord | undefined;
}

/** Missing texts are empty. */
export interface SsoSettings {
  startUrl: string;
  ssoRegion: string;
  accountId: string;
  roleName: string;
  region: string;
  sessionName?: string | undefined;
  registrationScopes?: string | undefined;
}

/** How one silent renewal of a profile's credentials ended. */
export type RefreshOutcome =
  | { status: 'refreshed' }
  | { status: 'not-refreshable' }
  | {
      status: 'auth-required';
      method: AuthenticationMethod;
      /** Only with the method "mfa". */
      mfaSerial?: string | undefined;
      error: ProfileLoadErrorRecord;
    }
  | { status: 'failed'; error: ProfileLoadErrorRecord };
