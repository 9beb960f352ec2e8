import type { ProfileLoadErrorRecord } from '../../../shared/protocol/connections';
import { logger } from '../../logging/logger';
import { installSdkHttpsAgent } from '../clients/connectionPool';
import { installHttpProxy } from '../clients/httpProxy';
import { caBundleUnreadableError } from '../errors/tlsErrors';
import {
  createHttpsAgent,
  type HttpsSettings,
  needsCustomHttpsAgent,
  normalizeCaPath,
  resolveHttpsSettings,
  type UnreadableCaSource,
} from '../httpsTrust';
import { settingsStore } from '../settings/settingsStore';
import type { AwsProfile } from '../types';

/** Whom the AWS clients trust and how they connect, by the settings of the user and of the profiles. */
export class HttpsTrust {
  unreadableCaSources: readonly UnreadableCaSource[] = [];

  /** Never fails: when something goes wrong, everything stays as it was. */
  async applyHttpsSettings(profiles: readonly AwsProfile[]): Promise<void> {
    try {
      const settings = resolveHttpsSettings({
        caPaths: await settingsStore.getItem('customHttpsCAPaths'),
        allowUnauthorizedHttpsConnections: await settingsStore.getItem('allowUnauthorizedHttpsConnections'),
        maxSockets: await settingsStore.getItem('maxSockets'),
        proxy: await settingsStore.getItem('proxy'),
        profileCaBundles: profiles.map(({ name, caBundle }) => ({ profileName: name, path: caBundle })),
      });
      installSdkHttpsAgent(needsCustomHttpsAgent(settings) ? createHttpsAgent(settings) : undefined);
      installHttpProxy(settings.environmentProxies);
      this.unreadableCaSources = settings.unreadableCaSources;
      logSettings(settings);
    } catch (error) {
      logger.error('Failed to apply HTTPS settings', error);
    }
  }

  /** Why the profile cannot be used: the certificates that it names for itself are missing. */
  caBundleErrorOf({ name, caBundle = '', endpointUrl }: AwsProfile): ProfileLoadErrorRecord | undefined {
    const path = normalizeCaPath(caBundle);
    const unreadable = this.unreadableCaSources.find(source => source.path === path);
    if (endpointUrl || !unreadable) return undefined;
    // Another profile may have named the file first.
    const source = { path, origin: 'profile', profileName: name } as const;
    return caBundleUnreadableError(source, unreadable.readError, { profile: name });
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
