import { logger } from '../../logging/logger';
import type { AwsProfile } from '../types';
import { hasCliSsoToken } from './cliSsoCache';
import { readGoodRoleKeys } from './fetchSsoRoleCredentials';
import { SsoCredentials } from './SsoCredentials';
import type { SsoOptions } from './SsoOptions';
import { isAhead, isRenewable } from './SsoToken';
import { SsoTokenStore } from './SsoTokenStore';

/** Whether the user seems to be signed in, judged without a connection: AWS may still ask for a new sign-in. */
export async function hasUsableCachedSsoSession(options: SsoOptions): Promise<boolean> {
  return (await hasStoredSession(options)) || (await hasCliSsoToken(options));
}

/**
 * Gives the profile the credentials of a sign-in that still lasts. Returns false when there is none. Fails
 * when the sign-in seemed to last but gives no credentials.
 */
export async function resumeCachedSsoSession(profile: AwsProfile): Promise<boolean> {
  const options = profile.sso && { ...profile.sso, profileName: profile.name };
  if (!options || !(await hasUsableCachedSsoSession(options))) return false;
  const credentials = new SsoCredentials(options);
  await credentials.get();
  profile.credentials = credentials;
  logger.info('Resumed cached AWS SSO session', profile.name);
  return true;
}

async function hasStoredSession(options: SsoOptions): Promise<boolean> {
  if (!SsoTokenStore.exists()) return false;
  const store = new SsoTokenStore(options);
  if (await readGoodRoleKeys(store)) return true;
  const token = await store.readToken();
  return token !== undefined && (isAhead(token.expiresAt) || isRenewable(token));
}
