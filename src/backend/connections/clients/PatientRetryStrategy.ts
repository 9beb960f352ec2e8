import { StandardRetryStrategy } from '@smithy/core/retry';

/** Sends a request again as usual, but not after a time-out: where that is long, nobody waits for several. */
export class PatientRetryStrategy extends StandardRetryStrategy {
  override async refreshRetryTokenForRetry(
    ...[token, failure]: Parameters<StandardRetryStrategy['refreshRetryTokenForRetry']>
  ) {
    if (failure.error instanceof Error && failure.error.name === 'TimeoutError') throw failure.error;
    return super.refreshRetryTokenForRetry(token, failure);
  }
}
