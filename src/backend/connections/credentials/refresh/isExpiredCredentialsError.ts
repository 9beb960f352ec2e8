import { failureCauseOf } from '../../../../shared/text/failureKind';

/** Whether a call failed for credentials that new ones may replace. */
export function isExpiredCredentialsError(error: unknown): boolean {
  return ['expired-session', 'unknown-keys'].includes(failureCauseOf(error));
}
