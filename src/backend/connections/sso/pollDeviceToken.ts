/*
 * Waits for the user to approve a sign-in in the browser by asking AWS for the token at intervals.
 * Each round sleeps, checks the deadline and asks once; a pending or slow-down answer leads to
 * another round, while a token or any other failure ends it.
 */
import type { SSOOIDC, StartDeviceAuthorizationResponse } from '@aws-sdk/client-sso-oidc';
import { codeOf } from './SsoAuthenticationError';
import { type SsoClientRegistration, type SsoToken, toIssuedToken } from './SsoToken';

/** Nobody approved the sign-in in time. */
class DeviceAuthorizationTimeoutError extends Error {
  override readonly name = 'DeviceAuthorizationTimeoutError';
  readonly code = 'DeviceAuthorizationTimeout';

  constructor() {
    super('The AWS SSO device authorization expired before it was approved in the browser.');
  }
}

/** Asks AWS again and again, at the pace that it sets, whether the user has approved the sign-in. */
export async function pollDeviceToken(
  oidc: Pick<SSOOIDC, 'createToken'>,
  registration: SsoClientRegistration,
  { deviceCode, interval, expiresIn = 600 }: StartDeviceAuthorizationResponse,
): Promise<SsoToken> {
  const deadline = Date.now() + expiresIn * 1000;
  // An interval that is absent or 0 becomes 5 seconds, and one below a second becomes 1.
  let pauseMs = Math.max(1, interval || 5) * 1000;
  while (true) {
    const left = deadline - Date.now();
    // The last pause is cut to the time left, so the timeout comes at the deadline and not a full
    // pause later.
    await new Promise(resolve => setTimeout(resolve, Math.min(pauseMs, left)));
    if (Date.now() >= deadline) throw new DeviceAuthorizationTimeoutError();
    try {
      const grantType = 'urn:ietf:params:oauth:grant-type:device_code';
      const token = toIssuedToken(await oidc.createToken({ ...registration, deviceCode, grantType }), registration);
      if (token) return token;
      // Carries no code, so the catch below throws it on instead of polling again.
      throw new Error('AWS SSO returned no access token');
    } catch (error) {
      const code = codeOf(error);
      // The longer pause holds for all later rounds, not just the next.
      if (code === 'SlowDownException') pauseMs += 5_000;
      else if (code !== 'AuthorizationPendingException') throw error;
    }
  }
}
