/*
 * Carries an `AuthRequired` record as an error, so that a failed AWS call can tell its caller
 * which profile needs the user and by which method. The sentence for the user is chosen from the
 * method, while the failure of the silent renewal is kept as the cause.
 */
import type { AuthRequired } from '../../../../shared/protocol/connections';

/** Credentials ended and only the user can renew them. */
export class AuthRequiredError extends Error {
  override readonly name = 'AuthRequiredError';
  readonly code = 'AUTH_REQUIRED';
  readonly profileName: string;
  readonly method: AuthRequired['method'];
  readonly mfaSerial?: string;
  /** Why they could not be renewed silently. */
  override readonly cause: AuthRequired['error'];

  constructor({ profileName, method, mfaSerial, error }: AuthRequired) {
    super(messageOf(method, profileName));
    this.profileName = profileName;
    this.method = method;
    if (mfaSerial !== undefined) this.mfaSerial = mfaSerial;
    this.cause = error;
  }
}

/**
 * There is no default case: a method added to `AuthRequired` needs its own sentence here, or the
 * error would have no message.
 */
function messageOf(method: AuthRequired['method'], profile: string): string {
  switch (method) {
    case 'mfa':
      return `The credentials for profile ${profile} have expired and cannot be refreshed without a new MFA code. Enter a code to continue.`;
    case 'sso':
      return `The AWS SSO session for profile ${profile} has expired and could not be renewed silently. Sign in again to continue.`;
    case 'credential-process':
      return `The credential_process for profile ${profile} did not return fresh credentials. Authenticate the profile again to continue.`;
  }
}
