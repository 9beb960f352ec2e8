import type { ManagedCredentials } from './ManagedCredentials';
import { CREDENTIAL_REFRESH_TIMEOUT_MS } from './timeLimits';
import { withTimeout } from './withTimeout';

/** Makes sure that the credentials can sign before a long task begins. */
export async function refreshCredentialsWithTimeout(
  credentials: ManagedCredentials | undefined,
  milliseconds = CREDENTIAL_REFRESH_TIMEOUT_MS,
): Promise<void> {
  if (!credentials) return;
  const message = `AWS credential refresh timed out after ${milliseconds / 1000} seconds.`;
  await withTimeout(milliseconds, credentials.get(), message);
}
