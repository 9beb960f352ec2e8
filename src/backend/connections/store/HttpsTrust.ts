import { readFileSync } from 'node:fs';
import type { ProfileLoadErrorRecord } from '../../../shared/protocol/connections';
import { logger } from '../../logging/logger';
import { installSdkHttpsAgent } from '../clients/connectionPool';
import { installHttpProxy } from '../clients/httpProxy';
import { caBundleUnreadableError } from '../errors/tlsErrors';
import {
  type CaSource,
  createHttpsAgent,
  type HttpsSettings,
  needsCustomHttpsAgent,
  normalizeCaPath,
  resolveHttpsSettings,
} from '../httpsTrust';
import { settingsStore } from '../settings/settingsStore';
import type { AwsProfile } from '../types';

/** Whom the AWS clients trust and how they connect, by the settings of the user and of the profiles. */
export class HttpsTrust {
  unreadableCaSources: readonly CaSource[] = [];
  #readErrors: ReadonlyMap<string, unknown> = new Map();

  /** Never fails: when something goes wrong, everything stays as it was. */
  async applyHttpsSettings(profiles: readonly AwsProfile[]): Promise<void> {
    try {
      const readErrors = new Map<string, unknown>();
      const settings = resolveHttpsSettings(
        {
          caPaths: await settingsStore.getItem('customHttpsCAPaths'),
          allowUnauthorizedHttpsConnections: await settingsStore.getItem('allowUnauthorizedHttpsConnections'),
          maxSockets: await settingsStore.getItem('maxSockets'),
          proxy: await settingsStore.getItem('proxy'),
          profileCaBundles: profiles.map(({ name, caBundle }) => ({ profileName: name, path: caBundle })),
        },
        path => {
          try {
            return readFileSync(path, 'utf8');
          } catch (error) {
            readErrors.set(path, error);
            throw error;
          }
        },
      );
      installSdkHttpsAgent(needsCustomHttpsAgent(settings) ? createHttpsAgent(settings) : undefined);
      installHttpProxy(settings.environmentProxies);
      this.unreadableCaSources = settings.unreadableCaSources;
      this.#readErrors = readErrors;
      logSettings(settings);
    } catch (error) {
      logger.error('Failed to apply HTTPS settings', error);
    }
  }

  /** Why the profile cannot be used: the certificates that it names for itself are missing. */
  caBundleErrorOf({ name, caBundle = '', endpointUrl }: AwsProfile): ProfileLoadErrorRecord | undefined {
    const path = normalizeCaPath(caBundle);
    if (endpointUrl || !this.#readErrors.has(path)) return undefined;
    const source = { path, origin: 'profile', profileName: name } as const;
    return caBundleUnreadableError(source, this.#readErrors.get(path), { profile: name });
  }
}

function logSettings({ unreadableCaSources, rejectUnauthorized, ...settings }: HttpsSettings): void {
  if (unreadableCaSources.length > 0) logger.error('Failed to read CA bundle(s)', unreadableCaSources);
  if (!rejectUnauthorized) logger.warn("HTTPS certificate verification is disabled by the user's settings");
  logger.info('Applied HTTPS settings', {
    caSources: settings.caSources.map(({ origin }) => origin),
    rejectUnauthorized,
    maxSockets: settings.maxSockets,
    hasProxy: settings.proxy !== undefined,
  });
}
