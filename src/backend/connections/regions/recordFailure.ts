import { logger } from '../../logging/logger';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import type { AwsProfile } from '../types';

/** Does work for a profile. What goes wrong becomes the profile's error, unless the signal ended the work. */
export async function recordFailure(
  profile: AwsProfile,
  signal: AbortSignal | undefined,
  work: () => Promise<void>,
): Promise<void> {
  try {
    await work();
  } catch (failure) {
    signal?.throwIfAborted();
    profile.error = toProfileLoadError(failure, { profile: profile.name, operation: 'load-profile' });
    logger.error('Failed to list regions', profile.error);
  }
}
