/*
 * Gets the temporary keys of a profile's role, from the store when they are still good and from
 * AWS otherwise. A request needs an access token first, and a token that AWS refuses is marked as
 * expired and replaced once. The answer of AWS is stored as it came, so the same reader checks
 * fresh and stored answers. Every failure of the main function leaves as one kind of error.
 */
import type { RoleCredentials } from '@aws-sdk/client-sso';
import { logger } from '../../logging/logger';
import { membersOf, textOf, timeOf } from '../foreignData';
import type { AwsKeys } from '../ManagedCredentials';
import { type AccessTokenOptions, getSsoAccessToken } from './getSsoAccessToken';
import { codeOf, SsoAuthenticationError, toSsoAuthenticationError } from './SsoAuthenticationError';
import { type SsoOptions, sessionKeyOf } from './SsoOptions';
import { isAhead } from './SsoToken';
import { SsoTokenStore } from './SsoTokenStore';
import { ssoClients } from './ssoClients';

export interface RoleCredentialsOptions extends Pick<AccessTokenOptions, 'allowInteractive'> {
  /** Gets new keys also when those of an earlier call are still good. */
  renew: boolean;
}

/** The keys of the profile's role. Fails with an `SsoAuthenticationError`, whatever went wrong. */
export async function fetchSsoRoleCredentials(sso: SsoOptions, options: RoleCredentialsOptions): Promise<AwsKeys> {
  try {
    // Incomplete settings fail here, before the store or AWS is touched.
    requireSettings(sso);
    const store = new SsoTokenStore(sso);
    // Comes before any request, so that no user signs in when the result could not be stored.
    await store.ready();
    const known = options.renew ? undefined : await readGoodRoleKeys(store);
    return known ?? (await requestRoleKeys(store, sso, options));
  } catch (error) {
    throw toSsoAuthenticationError(error, sso.profileName);
  }
}

/** Keys of an earlier call that last for another minute. */
export async function readGoodRoleKeys(store: SsoTokenStore): Promise<AwsKeys | undefined> {
  const keys = toRoleKeys(await store.readRoleCredentials());
  // With the default margin of a minute, keys that end in 50 seconds count as none and those that
  // end in 70 seconds are used.
  return keys && isAhead(keys.expiration.getTime()) ? keys : undefined;
}

async function requestRoleKeys(store: SsoTokenStore, sso: SsoOptions, options: RoleCredentialsOptions) {
  const { allowInteractive } = options;
  const accessToken = await getSsoAccessToken(sso, { allowInteractive });
  const answer = await getRoleCredentials(sso, accessToken).catch(async error => {
    // Other failures, such as a lost network, say nothing against the token, so they go to the
    // caller without a second try.
    if (codeOf(error) !== 'UnauthorizedException') throw error;
    logger.info('Cached SSO token rejected, re-authenticating', sessionKeyOf(sso));
    // Must come before the next token is asked for: getSsoAccessToken looks in the store first and
    // would hand out the refused token again. The store changes only if it still holds this very
    // token, so a newer one saved for another profile stays.
    await store.expireToken(accessToken);
    // The files of the AWS tools may hold the same refused token, so they are left out. This
    // second call stands outside the catch; another refusal ends the attempt.
    return getRoleCredentials(sso, await getSsoAccessToken(sso, { allowInteractive, skipCliCache: true }));
  });
  const keys = toRoleKeys(answer);
  // Checked before saving, so an incomplete answer never replaces stored keys.
  if (!answer || !keys) throw new Error('AWS SSO returned incomplete role credentials');
  await store.saveRoleCredentials(answer);
  return keys;
}

async function getRoleCredentials(sso: SsoOptions, accessToken: string): Promise<RoleCredentials | undefined> {
  const { accountId, roleName, ssoRegion } = sso;
  const client = ssoClients.createSsoClient(ssoRegion);
  return (await client.getRoleCredentials({ accessToken, accountId, roleName })).roleCredentials;
}

function toRoleKeys(answer: unknown): (AwsKeys & { expiration: Date }) | undefined {
  const members = membersOf(answer);
  const accessKeyId = textOf(members.accessKeyId);
  const secretAccessKey = textOf(members.secretAccessKey);
  const sessionToken = textOf(members.sessionToken);
  const expiration = new Date(timeOf(members.expiration));
  // An unreadable time gives an invalid date, whose time is NaN. Such keys are dropped, because
  // nobody could tell when they end.
  const isComplete = accessKeyId && secretAccessKey && sessionToken && !Number.isNaN(expiration.getTime());
  return isComplete ? { accessKeyId, secretAccessKey, sessionToken, expiration } : undefined;
}

function requireSettings({ profileName, ...sso }: SsoOptions): void {
  const required = ['roleName', 'startUrl', 'accountId', 'ssoRegion'] as const;
  // Blank text counts as missing too. The session name is not required, as older profiles have
  // none and use the start URL instead.
  const missing = required.filter(name => !sso[name].trim());
  if (missing.length === 0) return;
  throw new SsoAuthenticationError({
    code: 'InvalidSsoConfiguration',
    message: `AWS SSO profile "${profileName}" is missing required configuration: ${missing.join(', ')}. Update the AWS config or rerun "aws configure sso --profile ${profileName}".`,
    profileName,
  });
}
