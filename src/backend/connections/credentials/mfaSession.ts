import type { ProfileLoadErrorRecord } from '../../../shared/protocol/connections';
import { awsTime } from '../clients/shareClock';
import { ExplainedError } from '../errors/ExplainedError';
import { toProfileLoadError } from '../errors/toProfileLoadError';

/** What every renewal of an MFA session fails with: its code was used up by the first request. */
export function mfaSessionExpired(profileName: string): Error {
  const message = `The MFA session for profile ${profileName} has expired. Enter a new MFA code to continue.`;
  return Object.assign(new ExplainedError(message), { name: 'ExpiredToken', code: 'ExpiredToken' });
}

export function mfaSessionExpiredError(profileName: string): ProfileLoadErrorRecord {
  return toProfileLoadError(mfaSessionExpired(profileName), { profile: profileName, operation: 'refresh-credentials' });
}

/** Milliseconds until the user should be asked for a new code. */
export function mfaExpiryDelay(expireTime: Date | undefined, now = awsTime()): number {
  const expiry = expireTime?.getTime() ?? Number.NaN;
  return Number.isNaN(expiry) ? 15 * 60_000 : Math.max(1_000, expiry - now);
}
