/*
 * Works out how HTTPS connections trust certificates, limit their sockets and pass a proxy, from
 * stored settings, the profiles' bundles and the environment. resolveHttpsSettings collects the
 * certificate files, reads them and returns plain data, with read failures listed instead of
 * thrown. That result is what needsCustomHttpsAgent judges and createHttpsAgent turns into an
 * agent. Nothing is kept between calls, so changed files or variables count from the next resolve
 * on.
 */
import { readFileSync } from 'node:fs';
import { Agent } from 'node:https';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { rootCertificates } from 'node:tls';
import { POOL_SETTINGS } from './clients/connectionPool';
import { type EnvironmentProxies, readEnvironmentProxies } from './clients/environmentProxy';
import { createProxyAgent } from './clients/ProxyAgent';
import { isTruthySetting } from './settings/isTruthySetting';

/** A file of certificates to trust beside those of the system, and who named it. */
export interface CaSource {
  path: string;
  origin: 'profile' | 'AWS_CA_BUNDLE' | 'NODE_EXTRA_CA_CERTS' | 'settings';
  /** Only with the origin "profile". */
  profileName?: string;
}

export interface UnreadableCaSource extends CaSource {
  readError: unknown;
}

export interface HttpsSettings {
  /** Contents of the files that could be read. */
  ca?: string[];
  rejectUnauthorized: boolean;
  maxSockets?: number;
  proxy?: string;
  /** What the environment says of proxies, unless the user has named one in the settings. */
  environmentProxies?: EnvironmentProxies;
  caSources: CaSource[];
  unreadableCaSources: UnreadableCaSource[];
}

export interface HttpsSettingsInput {
  /** The stored settings, whatever they hold. */
  caPaths?: unknown;
  allowUnauthorizedHttpsConnections?: unknown;
  maxSockets?: unknown;
  proxy?: unknown;
  /**
   * A profile without a bundle may stay in the list: its undefined path becomes blank and drops
   * out in collectCaSources.
   */
  profileCaBundles?: { profileName: string; path: string | undefined }[];
}

export function resolveHttpsSettings(
  input: HttpsSettingsInput,
  readFile: (path: string) => string = path => readFileSync(path, 'utf8'),
): HttpsSettings {
  const caSources = collectCaSources(input);
  const ca: string[] = [];
  const unreadableCaSources = caSources.flatMap(source => {
    // One unreadable file must not cost the others their trust, so the error is kept with its
    // source. The empty array makes flatMap drop the sources that were read.
    try {
      ca.push(readFile(source.path));
      return [];
    } catch (readError) {
      return [{ ...source, readError }];
    }
  });
  const maxSockets = parseSocketLimit(input.maxSockets);
  const ownProxy = typeof input.proxy === 'string' ? input.proxy.trim() : '';
  // With a proxy of the user's own the environment is not consulted at all, so its exemptions do
  // not apply to that proxy either.
  const environmentProxies = ownProxy ? undefined : readEnvironmentProxies();
  const proxy = ownProxy || environmentProxies?.https;
  return {
    ...(ca.length > 0 && { ca }),
    rejectUnauthorized: !isTruthySetting(input.allowUnauthorizedHttpsConnections),
    ...(maxSockets !== undefined && { maxSockets }),
    ...(proxy && { proxy }),
    ...(environmentProxies && { environmentProxies }),
    caSources,
    unreadableCaSources,
  };
}

/** False when the clients can keep the agent that they have by default. */
export function needsCustomHttpsAgent({ ca, rejectUnauthorized, maxSockets, proxy }: HttpsSettings): boolean {
  return Boolean(ca || !rejectUnauthorized || maxSockets || proxy);
}

export function createHttpsAgent(settings: HttpsSettings): Agent {
  const { ca, rejectUnauthorized, maxSockets, proxy, environmentProxies } = settings;
  // A list of one's own takes the place of the system's, which has to stay trusted.
  const trust = { rejectUnauthorized, ...(ca && { ca: [...ca, ...rootCertificates] }) };
  // Later spreads win: a limit from the settings replaces one in POOL_SETTINGS, and the trust
  // options come last.
  const options = { ...POOL_SETTINGS, ...(maxSockets && { maxSockets }), ...trust };
  if (!proxy) return new Agent(options);
  const { isExempt } = environmentProxies ?? {};
  return createProxyAgent({ ...options, proxy, isExempt, proxyRequestOptions: trust });
}

function collectCaSources({ caPaths, profileCaBundles = [] }: HttpsSettingsInput): CaSource[] {
  // The order decides which origin is reported for a file named twice: profiles first, the stored
  // settings last.
  const candidates: CaSource[] = [
    ...profileCaBundles.map(({ profileName, path = '' }) => ({ path, origin: 'profile' as const, profileName })),
    ...pathsFrom('AWS_CA_BUNDLE', process.env.AWS_CA_BUNDLE),
    ...pathsFrom('NODE_EXTRA_CA_CERTS', process.env.NODE_EXTRA_CA_CERTS),
    ...pathsFrom('settings', caPaths),
  ];
  const sources = new Map<string, CaSource>();
  for (const candidate of candidates) {
    const path = normalizeCaPath(candidate.path);
    // Paths are compared after normalizing, so "~/ca.pem" and its absolute form count as one
    // source, under the origin that came first.
    if (path && !sources.has(path)) sources.set(path, { ...candidate, path });
  }
  return [...sources.values()];
}

function pathsFrom(origin: CaSource['origin'], value: unknown): CaSource[] {
  const entries: unknown[] = Array.isArray(value) ? value : typeof value === 'string' ? value.split(',') : [];
  return entries.filter(entry => typeof entry === 'string').map(path => ({ path, origin }));
}

/** The absolute path; nothing for a blank one. */
export function normalizeCaPath(path: string): string {
  const unquoted = path.trim().replace(/^["']/, '').replace(/["']$/, '');
  // "~/certs/ca.pem" loses its first two characters and becomes certs/ca.pem below the home
  // directory; "~" alone is the home directory itself. "~other/ca.pem" does not match and is
  // resolved like a relative path.
  if (/^~($|[/\\])/.test(unquoted)) return join(homedir(), unquoted.slice(2));
  // A blank path has to stop here, because resolve('') would return the working directory.
  return unquoted && resolve(unquoted);
}

export function parseSocketLimit(value: unknown): number | undefined {
  // 12.9 gives 12 and "50 sockets" gives 50. Null becomes an empty text and then NaN, which counts
  // as no limit, as do 0.5, negative numbers and Infinity.
  const limit = typeof value === 'number' ? Math.trunc(value) : Number.parseInt(String(value ?? ''), 10);
  return Number.isFinite(limit) && limit > 0 ? limit : undefined;
}
