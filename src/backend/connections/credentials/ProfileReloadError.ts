import type { ProfileReloadErrorCode } from '../../../shared/protocol/connections';

/** Why a profile could not get new credentials or be loaded again. The message is written for the user. */
export class ProfileReloadError extends Error {
  override readonly name = 'ProfileReloadError';
  /** The device whose code is missing; only with MFA_REQUIRED. */
  readonly mfaSerial: string | undefined;

  constructor(
    readonly code: ProfileReloadErrorCode,
    message: string,
    { mfaSerial }: { mfaSerial?: string | undefined } = {},
  ) {
    super(message);
    this.mfaSerial = mfaSerial;
  }
}
