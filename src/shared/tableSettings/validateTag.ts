/*
 * Checks the key and then the value of a single tag, and returns the first message. Missing
 * members count as empty, which is a problem for a key but not for a value. Uniqueness and the
 * number of tags are left to the caller.
 */
import type { Tag } from '../protocol/tableSettings';
import { MAX_TAG_KEY_LENGTH, MAX_TAG_VALUE_LENGTH } from './limits';

/** AWS sets such tags itself. */
const RESERVED_TAG_PREFIX = 'aws:';

/** The first problem of a tag, if there is one. */
export function validateTag({ key = '', value = '' }: Partial<Tag>): string | undefined {
  if (!key.trim()) return 'Tag keys cannot be empty.';
  if (key !== key.trim()) return `Tag key "${key}" cannot start or end with whitespace.`;
  if (key.length > MAX_TAG_KEY_LENGTH) {
    return `Tag key "${key.slice(0, 20)}…" is longer than ${MAX_TAG_KEY_LENGTH} characters.`;
  }
  // Compared in lower case, so "AWS:owner" is refused too.
  if (key.toLowerCase().startsWith(RESERVED_TAG_PREFIX)) {
    return `Tag key "${key}" uses the reserved ${RESERVED_TAG_PREFIX} prefix.`;
  }
  if (value.length > MAX_TAG_VALUE_LENGTH) {
    return `The value of tag "${key}" is longer than ${MAX_TAG_VALUE_LENGTH} characters.`;
  }
  return undefined;
}
