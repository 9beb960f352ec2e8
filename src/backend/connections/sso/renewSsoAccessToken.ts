/*
 * Gets an access token without asking the user, trying the program's own stored token first and
 * then the cache of the AWS tools. Both ways share one renewal function, which reports failure by
 * giving nothing, so that the next source gets its turn. Only when both fail is an error thrown,
 * and its kind decides whether the caller may start a sign-in.
 */
import { readMember } from '../../../shared/text/causes';
import { logger } from '../../logging/logger';
import { type CliSsoCacheResult, type RenewSsoToken, readCliSsoCache } from './cliSsoCache';
import { SsoAuthenticationError, toSsoAuthenticationError } from './SsoAuthenticationError';
import { type SsoOptions, sessionKeyOf } from './SsoOptions';
import { isRenewable, toIssuedToken } from './SsoToken';
import type { SsoTokenStore } from './SsoTokenStore';
import { ssoClients } from './ssoClients';

export const SSO_LOGIN_REQUIRED = 'AWS_SSO_LOGIN_REQUIRED';

/**
 * Gets a new access token without the user, from what this program or the AWS tools remember. When that cannot work
 * any more, it fails with the code `SSO_LOGIN_REQUIRED`; when AWS did not answer, with the failure itself.
 */
export async function renewSsoAccessToken(
  store: SsoTokenStore,
  options: SsoOptions,
  { skipCliCache }: { skipCliCache: boolean },
): Promise<string> {
  // Remembers a failure that may pass, from either source. It is dropped if a token turns up after
  // all.
  let outage: unknown;
  const renew: RenewSsoToken = async (region, token) => {
    const { clientId, clientSecret, refreshToken } = token;
    const request = { clientId, clientSecret, refreshToken, grantType: 'refresh_token' };
    try {
      return toIssuedToken(await ssoClients.createOidcClient(region).createToken(request), token);
    } catch (error) {
      // Converted just to log a known code; the failure itself is what may be thrown later.
      const { code } = toSsoAuthenticationError(error, options.profileName);
      logger.warn('SSO access token refresh failed, falling back to login', code);
      if (readMember(error, 'retryable') === true) outage = error;
      return undefined;
    }
  };

  const known = await store.readToken();
  const renewed = known && isRenewable(known) && (await renew(options.ssoRegion, known));
  if (renewed) {
    logger.info('Refreshed SSO access token', sessionKeyOf(options));
    // Saved before it is returned, so later calls find the new token and the refresh token that
    // came with it.
    await store.saveToken(renewed);
    return renewed.accessToken;
  }
  // The cache gets the same renewal function, so an outage there is remembered as well. Skipping
  // counts as missing, which also keeps the log below quiet.
  const shared: CliSsoCacheResult = skipCliCache ? { status: 'missing' } : await readCliSsoCache(options, renew);
  if ('accessToken' in shared) {
    logger.info('Using SSO token from AWS CLI cache', options.profileName, shared.status);
    return shared.accessToken;
  }
  if (shared.status !== 'missing') {
    logger.info('AWS CLI SSO cache entry was not reusable', options.profileName, shared.status);
  }
  // An outage goes first: getSsoAccessToken opens a sign-in only for SSO_LOGIN_REQUIRED, so a
  // passing failure does not send the user to the browser while the stored session may still be
  // renewable.
  throw outage ?? loginRequired(options.profileName);
}

function loginRequired(profileName: string): SsoAuthenticationError {
  return new SsoAuthenticationError({
    code: SSO_LOGIN_REQUIRED,
    message: `The cached AWS SSO session for profile "${profileName}" is no longer usable. Authenticate to start a new SSO session.`,
    profileName,
  });
}
