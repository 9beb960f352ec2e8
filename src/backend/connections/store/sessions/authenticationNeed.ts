import type {
  AuthenticationMethod,
  ProfileLoadErrorCode,
  ProfileLoadErrorRecord,
} from '../../../../shared/protocol/connections';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { findAlongSources } from './sourceChain';

export interface AuthenticationNeed {
  method: AuthenticationMethod;
  /** Only with the method "mfa". */
  mfaSerial?: string | undefined;
}

const METHODS: Partial<Record<ProfileLoadErrorCode, AuthenticationMethod>> = {
  AWS_SSO_LOGIN_REQUIRED: 'sso',
  AWS_CREDENTIAL_PROCESS_FAILED: 'credential-process',
  AWS_MFA_REQUIRED: 'mfa',
};

/** What the user can do about credentials that could not be renewed; nothing for a failure that may pass by itself. */
export function authenticationNeedOf(
  { profiles }: ProfileStore,
  profile: AwsProfile,
  { code }: ProfileLoadErrorRecord,
): AuthenticationNeed | undefined {
  const method = METHODS[code];
  if (method !== 'mfa') return method && { method };
  return { method, mfaSerial: findAlongSources(profile, profiles, ({ mfaSerial }) => Boolean(mfaSerial))?.mfaSerial };
}
