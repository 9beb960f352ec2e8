import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { logger } from '../../logging/logger';
import { crashReporter } from '../errors/crashReporter';
import { membersOf, textOf } from '../foreignData';
import type { AwsProfile } from '../types';
import { toProfileSummary } from './toProfileSummary';

export interface ProfileLoadRequest {
  /** Leaves the AWS files alone and looks for local databases only. */
  offline: boolean;
  /** Where to look for a local database beside the usual ports. */
  localPort: number | undefined;
  /** Regions of the local databases that are found. */
  offlineRegions: string[];
  overrideAccessKey: string | undefined;
  /** Addresses of local databases. */
  endpoints: string[];
  /** The choice of profiles as the page remembers it. */
  includedProfiles: string[] | undefined;
  /** Lists every region, not only those that the user works with. */
  fullScan: boolean;
}

export interface ProfileLoader {
  isLoadingProfiles(): boolean;
  loadProfiles(request: ProfileLoadRequest): Promise<AwsProfile[]>;
  publishUnexpectedProfileDiscoveryError(error: unknown): void;
}

/** Loads all profiles. A request that comes while they load is answered by the result of that load. */
export function handleProfilesRequest(send: SendFunction, store: ProfileLoader): Listener<'PROFILES_REQUEST'> {
  return async (_event, payload: unknown) => {
    const request = readRequest(payload);
    const { offline, fullScan, offlineRegions, localPort, endpoints } = request;
    logger.info('Loading profiles', { offline, fullScan, offlineRegions, localPort, endpoints: endpoints.length });
    if (store.isLoadingProfiles()) {
      logger.info('Profiles are already loading, coalescing duplicate request');
      return;
    }
    try {
      const profiles = await store.loadProfiles(request);
      send('PROFILES_RESULT', profiles.map(toProfileSummary));
    } catch (error) {
      logger.error('Loading profiles error', error);
      crashReporter.captureException(error);
      store.publishUnexpectedProfileDiscoveryError(error);
      send('PROFILES_RESULT', []);
    }
  };
}

function readRequest(payload: unknown): ProfileLoadRequest {
  const { offline, reload, includedProfiles, offlineConfig } = membersOf(payload);
  const { port, regions, overrideAccessKey, endpoints } = membersOf(offlineConfig ?? DEFAULT_OFFLINE_CONFIG);
  return {
    offline: Boolean(offline),
    localPort: typeof port === 'number' ? port : undefined,
    offlineRegions: textsOf(regions) ?? [],
    overrideAccessKey: textOf(overrideAccessKey),
    endpoints: textsOf(endpoints) ?? [],
    includedProfiles: textsOf(includedProfiles),
    fullScan: Boolean(reload),
  };
}

const DEFAULT_OFFLINE_CONFIG = { port: 8000, regions: ['us-east-1'] };

/** Nothing when the value is no list. */
function textsOf(value: unknown): string[] | undefined {
  return Array.isArray(value) ? value.filter(entry => typeof entry === 'string') : undefined;
}
