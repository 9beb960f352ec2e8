/**
 * Limits and fixed lists for table settings, with a check for whole numbers above zero.
 */
export const MAX_GLOBAL_INDEXES = 20;
export const MAX_TAGS = 50;
export const MAX_TAG_KEY_LENGTH = 128;
export const MAX_TAG_VALUE_LENGTH = 256;

/** What the user types to delete a policy. */
export const POLICY_DELETE_WORD = 'DELETE';

export const STREAM_VIEW_TYPES = ['KEYS_ONLY', 'NEW_IMAGE', 'OLD_IMAGE', 'NEW_AND_OLD_IMAGES'] as const;
/** Replicas need it. */
export const REPLICA_VIEW_TYPE = 'NEW_AND_OLD_IMAGES';

export const BUSY_REPLICA_STATUSES: readonly string[] = ['CREATING', 'UPDATING', 'DELETING'];

/**
 * Number.isSafeInteger converts nothing, so "5" fails just as 0, 1.5 and undefined do.
 */
export function isPositiveInteger(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) > 0;
}
