import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import writeFileAtomic from 'write-file-atomic';
import { membersOf, textOf } from '../foreignData';
import type { SsoOptions } from './SsoOptions';
import { isAhead, isRenewable, type RenewableSsoToken, type SsoToken, toSsoToken } from './SsoToken';

/*
 * The AWS command-line tools keep their access tokens in files that other programs may use and renew.
 */

/** Gets a new token for an old one. Gives nothing when that is not possible. */
export type RenewSsoToken = (region: string, token: RenewableSsoToken) => Promise<SsoToken | undefined>;

export type CliSsoCacheResult = { status: 'valid' | 'refreshed'; accessToken: string } | { status: Fault };

/** Why there is no token to use. The later ones tell more. */
const FAULTS = ['missing', 'expired', 'registration-expired', 'malformed'] as const;
type Fault = (typeof FAULTS)[number];

interface CacheEntry {
  path: string;
  members: Readonly<Record<string, unknown>>;
  /** Absent when the file is damaged. */
  token: SsoToken | undefined;
}

/** Finds a token for the session. One that had to be renewed is stored for the AWS tools as well. */
export async function readCliSsoCache(options: SsoOptions, renew: RenewSsoToken): Promise<CliSsoCacheResult> {
  let fault: Fault = 'missing';
  for (const entry of await readEntries(options)) {
    const result = await takeToken(entry, options, renew);
    if ('accessToken' in result) return result;
    if (FAULTS.indexOf(result.status) > FAULTS.indexOf(fault)) fault = result.status;
  }
  return { status: fault };
}

/** Whether there seems to be a token to use or to renew, judged without a connection. */
export async function hasCliSsoToken(options: SsoOptions): Promise<boolean> {
  const entries = await readEntries(options);
  return entries.some(({ token }) => token && (isAhead(token.expiresAt) || isRenewable(token)));
}

async function takeToken(entry: CacheEntry, options: SsoOptions, renew: RenewSsoToken): Promise<CliSsoCacheResult> {
  const { token, members } = entry;
  if (!token) return { status: 'malformed' };
  const { accessToken, expiresAt, registrationExpiresAt } = token;
  if (isAhead(expiresAt, 5 * 60_000)) return { status: 'valid', accessToken };
  if (isRenewable(token)) {
    const renewed = await renew(textOf(members.region) ?? options.ssoRegion, token);
    if (renewed && isAhead(renewed.expiresAt, 0)) {
      await writeBack(entry, renewed, options);
      return { status: 'refreshed', accessToken: renewed.accessToken };
    }
  }
  if (isAhead(expiresAt, 0)) return { status: 'valid', accessToken };
  const isRegistrationOver = registrationExpiresAt !== undefined && !isAhead(registrationExpiresAt, 5 * 60_000);
  return { status: isRegistrationOver ? 'registration-expired' : 'expired' };
}

async function readEntries({ sessionName, startUrl }: SsoOptions): Promise<CacheEntry[]> {
  const names = new Set([sessionName, startUrl].filter(name => name?.trim()));
  const entries = await Promise.all([...names].map((name = '') => readEntry(name)));
  return entries.filter(entry => entry !== undefined);
}

async function readEntry(name: string): Promise<CacheEntry | undefined> {
  const fileName = `${createHash('sha1').update(name).digest('hex')}.json`;
  const path = join(homedir(), '.aws', 'sso', 'cache', fileName);
  try {
    const stored: unknown = JSON.parse(await readFile(path, 'utf8'));
    return { path, members: membersOf(stored), token: toSsoToken(stored) };
  } catch (error) {
    const isMissing = error instanceof Error && 'code' in error && error.code === 'ENOENT';
    return isMissing ? undefined : { path, members: {}, token: undefined };
  }
}

async function writeBack({ path, members }: CacheEntry, token: SsoToken, options: SsoOptions): Promise<void> {
  const content = {
    ...members,
    startUrl: textOf(members.startUrl) ?? options.startUrl,
    region: textOf(members.region) ?? options.ssoRegion,
    accessToken: token.accessToken,
    expiresAt: new Date(token.expiresAt).toISOString().replace(/\.\d+/, ''),
    refreshToken: token.refreshToken,
  };
  // The token serves this program also when it cannot be shared.
  await writeFileAtomic(path, JSON.stringify(content, null, 2), { mode: 0o600 }).catch(() => {});
}
