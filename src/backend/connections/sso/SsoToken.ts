import type { CreateTokenResponse } from '@aws-sdk/client-sso-oidc';
import { membersOf, textOf, timeOf } from '../foreignData';

/** An access token of single sign-on and what renews it. Times are milliseconds since 1970. */
export interface SsoToken {
  accessToken: string;
  expiresAt: number;
  refreshToken?: string | undefined;
  clientId?: string | undefined;
  clientSecret?: string | undefined;
  /** Until when the client can renew the token; absent when nobody wrote it down, NaN when it is unreadable. */
  registrationExpiresAt?: number | undefined;
}

/** What AWS knows a program by that asks for tokens. */
export interface SsoClientRegistration {
  clientId: string;
  clientSecret: string;
}

export type RenewableSsoToken = SsoToken & SsoClientRegistration & { refreshToken: string };

/** Reads a token that this program or the AWS tools stored. Nothing when there is none in it. */
export function toSsoToken(stored: unknown): SsoToken | undefined {
  const members = membersOf(stored);
  const accessToken = textOf(members.accessToken);
  const expiresAt = timeOf(members.expiresAt);
  if (!accessToken || Number.isNaN(expiresAt)) return undefined;
  const { registrationExpiresAt } = members;
  return {
    accessToken,
    expiresAt,
    refreshToken: textOf(members.refreshToken),
    clientId: textOf(members.clientId),
    clientSecret: textOf(members.clientSecret),
    registrationExpiresAt: registrationExpiresAt === undefined ? undefined : timeOf(registrationExpiresAt),
  };
}

/** Whether that time is further away than the margin: a minute, unless given. */
export function isAhead(time: number, marginMs = 60_000): boolean {
  return time - marginMs > Date.now();
}

export function isRenewable(token: SsoToken): token is RenewableSsoToken {
  const { refreshToken, clientId, clientSecret, registrationExpiresAt = Number.POSITIVE_INFINITY } = token;
  return Boolean(refreshToken && clientId && clientSecret) && isAhead(registrationExpiresAt, 5 * 60_000);
}

/** The token in an answer of AWS to the client that asked for it. */
export function toIssuedToken(
  { accessToken, refreshToken, expiresIn }: CreateTokenResponse,
  { clientId, clientSecret }: SsoClientRegistration,
): SsoToken | undefined {
  if (!accessToken) return undefined;
  const expiresAt = expiresIn === undefined ? 0 : Date.now() + expiresIn * 1000;
  return { accessToken, expiresAt, refreshToken: refreshToken || undefined, clientId, clientSecret };
}
