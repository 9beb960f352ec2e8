import type { ProfileLoadErrorRecord } from './profileLoadErrors';
import type { ProfileReference } from './profiles';

export interface MfaCode extends ProfileReference {
  mfa: string;
}

export type AuthenticationMethod = 'mfa' | 'sso' | 'credential-process';

/** The credentials of a profile ended and only the user can renew them. */
export interface AuthRequired extends ProfileReference {
  method: AuthenticationMethod;
  /** Only with the method "mfa". */
  mfaSerial?: string | undefined;
  error: ProfileLoadErrorRecord;
}

export interface SessionRefreshError extends ProfileReference {
  error: ProfileLoadErrorRecord;
}
