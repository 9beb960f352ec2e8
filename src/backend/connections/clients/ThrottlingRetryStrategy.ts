import { StandardRetryStrategy } from '@smithy/core/retry';

/**
 * Sends a request again only when AWS refused it for its rate. After a time-out or a server error
 * nobody knows whether a write was applied, and a second one could apply it twice.
 */
export class ThrottlingRetryStrategy extends StandardRetryStrategy {
  override async refreshRetryTokenForRetry(
    ...[token, failure]: Parameters<StandardRetryStrategy['refreshRetryTokenForRetry']>
  ) {
    if (failure.errorType !== 'THROTTLING') throw failure.error;
    return super.refreshRetryTokenForRetry(token, failure);
  }
}
