import type { SSOOIDC, StartDeviceAuthorizationResponse } from '@aws-sdk/client-sso-oidc';
import { logger } from '../../logging/logger';
import { membersOf, textOf, timeOf } from '../foreignData';
import { pollDeviceToken } from './pollDeviceToken';
import { codeOf } from './SsoAuthenticationError';
import { type SsoOptions, scopesOf, sessionKeyOf } from './SsoOptions';
import { isAhead, type SsoClientRegistration, type SsoToken } from './SsoToken';
import type { SsoTokenStore } from './SsoTokenStore';
import { ssoClients } from './ssoClients';

/** The pages on which users are signing in, by session. */
const pagesUnderWay = new Map<string, string>();

/** Has the user sign in with the browser, and waits until that is done. */
export async function runDeviceAuthorization(store: SsoTokenStore, options: SsoOptions): Promise<SsoToken> {
  const oidc = ssoClients.createOidcClient(options.ssoRegion);
  const { registration, authorization } = await startAuthorization(oidc, store, options);
  const session = sessionKeyOf(options);
  const page = pageOf(authorization);
  // Its opener may still run when the user has closed the page.
  pagesUnderWay.set(session, page);
  try {
    await openPage(page);
    logger.info('Waiting for SSO token...', session);
    const token = await pollDeviceToken(oidc, registration, authorization);
    await store.saveToken(token);
    return token;
  } finally {
    pagesUnderWay.delete(session);
  }
}

/** For a user who has closed the page. Does nothing unless a sign-in to the session waits for its user. */
export async function reopenSignInPage(options: SsoOptions): Promise<void> {
  const page = pagesUnderWay.get(sessionKeyOf(options));
  if (page) await openPage(page);
}

async function openPage(page: string): Promise<void> {
  await ssoClients.openExternal(page).catch(cause => {
    throw Object.assign(new Error('The sign-in page could not be opened.', { cause }), { code: 'BrowserUnavailable' });
  });
}

async function startAuthorization(oidc: SSOOIDC, store: SsoTokenStore, options: SsoOptions) {
  const start = async (registration: SsoClientRegistration) => {
    const authorization = await oidc.startDeviceAuthorization({ ...registration, startUrl: options.startUrl });
    return { registration, authorization };
  };
  const known = toRegistration(await store.readRegistration());
  if (known) {
    try {
      return await start(known);
    } catch (error) {
      // AWS may forget a registration long before its time is up.
      if (codeOf(error) !== 'InvalidClientException') throw error;
    }
  }
  return start(await register(oidc, store, scopesOf(options)));
}

async function register(oidc: SSOOIDC, store: SsoTokenStore, scopes: string[]): Promise<SsoClientRegistration> {
  const { $metadata, ...answer } = await oidc.registerClient({
    clientName: 'sorvanta',
    clientType: 'public',
    ...(scopes.length > 0 && { scopes }),
  });
  const registration = toRegistration(answer);
  if (!registration) throw new Error('AWS SSO returned an incomplete client registration');
  await store.saveRegistration(answer);
  return registration;
}

/** Nothing when it is incomplete or about to expire. */
function toRegistration(answer: unknown): SsoClientRegistration | undefined {
  const members = membersOf(answer);
  const clientId = textOf(members.clientId);
  const clientSecret = textOf(members.clientSecret);
  const isGood = clientId && clientSecret && isAhead(timeOf(members.clientSecretExpiresAt));
  return isGood ? { clientId, clientSecret } : undefined;
}

/** The page comes from outside and goes to the system, which would start a program for other kinds of address. */
function pageOf({ verificationUriComplete, verificationUri }: StartDeviceAuthorizationResponse): string {
  const page = verificationUriComplete || verificationUri || '';
  const { protocol, hostname } = URL.canParse(page) ? new URL(page) : { protocol: '', hostname: '' };
  const isLocal = ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
  if (protocol === 'https:' || (protocol === 'http:' && isLocal)) return page;
  throw new Error('AWS SSO did not return a verification URL');
}
