import type { ProfileReloadErrorCode } from '../../../shared/protocol/connections';
import { ExplainedError } from '../errors/ExplainedError';

/** Why a profile could not get new credentials or be loaded again. */
export class ProfileReloadError extends ExplainedError {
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
