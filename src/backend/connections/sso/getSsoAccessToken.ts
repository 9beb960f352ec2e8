import { createSingleFlight } from '../singleFlight';
import { renewSsoAccessToken, SSO_LOGIN_REQUIRED } from './renewSsoAccessToken';
import { runDeviceAuthorization } from './runDeviceAuthorization';
import { codeOf } from './SsoAuthenticationError';
import { type SsoOptions, sessionKeyOf } from './SsoOptions';
import { isAhead } from './SsoToken';
import { SsoTokenStore } from './SsoTokenStore';

export interface AccessTokenOptions {
  /** Whether the user may be asked to sign in. */
  allowInteractive: boolean;
  /** Leaves out what the AWS tools stored, because AWS has just refused it. */
  skipCliCache?: boolean;
}

/**
 * Renewals and sign-ins that are under way: the profiles of one session share them. They are kept apart, so that
 * nobody who must not ask the user waits until the user has answered somebody else.
 */
const underWay = createSingleFlight();

/** The access token of the session, renewed silently when possible. */
export async function getSsoAccessToken(
  options: SsoOptions,
  { allowInteractive, skipCliCache = false }: AccessTokenOptions,
): Promise<string> {
  const session = sessionKeyOf(options);
  const store = new SsoTokenStore(options);
  const known = await readGoodToken(store);
  if (known) return known;
  try {
    return await underWay(`renewal ${skipCliCache} ${session}`, () =>
      renewSsoAccessToken(store, options, { skipCliCache }),
    );
  } catch (error) {
    if (!allowInteractive || codeOf(error) !== SSO_LOGIN_REQUIRED) throw error;
    return underWay(`sign-in ${session}`, async () => {
      // Another profile's sign-in may have ended in the meantime.
      return (await readGoodToken(store)) ?? (await runDeviceAuthorization(store, options)).accessToken;
    });
  }
}

async function readGoodToken(store: SsoTokenStore): Promise<string | undefined> {
  const token = await store.readToken();
  return token && isAhead(token.expiresAt) ? token.accessToken : undefined;
}
