import type { ProfileLoadErrorRecord, ProfileLoadOperation } from '../../../shared/protocol/connections';
import { logger } from '../../logging/logger';
import { tlsRejectedError } from '../errors/tlsErrors';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import { toProfileSummary } from '../summaries/toProfileSummary';
import type { AwsProfile } from '../types';
import type { ProfileStore } from './ProfileStore';

export interface FailedWork {
  profileName: string;
  operation: ProfileLoadOperation;
  failure: unknown;
  /** What the log says of it; names the operation and the profile by default. */
  logText?: string;
}

/** Describes to the user why something failed for a profile. */
export function describeProfileFailure(
  { https }: ProfileStore,
  { profileName, operation, failure, logText = `Failed to ${operation} ${profileName}` }: FailedWork,
): ProfileLoadErrorRecord {
  const context = { profile: profileName, operation };
  const error = toProfileLoadError(failure, context);
  logger.error(logText, error);
  if (error.code !== 'AWS_TLS_ERROR') return error;
  return tlsRejectedError(failure, { ...context, unreadableSources: https.unreadableCaSources });
}

/** Tells the page how a profile is now. */
export function sendProfileResult(store: ProfileStore, profile: AwsProfile): void {
  const { name, error } = profile;
  // The page would show whatever it hears of.
  if (store.isShown(name)) store.send('PROFILE_RESULT', error ? { name, error } : toProfileSummary(profile));
}

/** Tells the page that an attempt of the user failed. What the profile could do before, it still can. */
export function sendFailedAttempt(store: ProfileStore, work: FailedWork): void {
  store.send('PROFILE_RESULT', { name: work.profileName, error: describeProfileFailure(store, work) });
}

/** The page shows a profile as failed until it hears otherwise. */
export function reportRecovery(store: ProfileStore, profile: AwsProfile): void {
  profile.error = undefined;
  sendProfileResult(store, profile);
}
