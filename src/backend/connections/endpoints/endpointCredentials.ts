import { unescape as decode } from 'node:querystring';
import { type ManagedCredentials, StaticCredentials } from '../ManagedCredentials';
import type { AwsProfile } from '../types';

/**
 * Local databases check no keys but keep the tables of each key apart. This one must stay as it is, or users no longer
 * see the tables that they made under it.
 */
const BUILT_IN_KEY = 'kelpwarmsitoz';

/**
 * What requests to an endpoint are signed with: the user and password of its address, else the profile's own keys, else
 * the access key that the user chose for all endpoints. Wants the address as it was written, not the normalised one.
 */
export function endpointCredentials(
  { endpointUrl = '', credentials }: Pick<AwsProfile, 'endpointUrl' | 'credentials'>,
  overrideAccessKey = '',
): ManagedCredentials {
  const { username, password } = URL.canParse(endpointUrl) ? new URL(endpointUrl) : { username: '', password: '' };
  if (username) return keyPair(decode(username), decode(password));
  return credentials ?? keyPair(overrideAccessKey.trim() || BUILT_IN_KEY);
}

/** One text serves as both halves unless there are two. */
function keyPair(accessKeyId: string, secretAccessKey = ''): ManagedCredentials {
  return new StaticCredentials({ accessKeyId, secretAccessKey: secretAccessKey || accessKeyId });
}
