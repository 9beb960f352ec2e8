import { listRegionTables } from '../regions/listRegionTables';
import { ENDPOINT_ANSWER_TIMEOUT_MS } from '../timeLimits';
import type { AwsProfile } from '../types';
import { endpointCredentials } from './endpointCredentials';
import { localEndpointId, localEndpointName } from './localEndpoints';
import { normalizeEndpointUrl } from './normalizeEndpointUrl';

export interface LocalEndpointOptions {
  endpoint: string;
  /** us-east-1 when there is none. */
  regions?: readonly string[] | undefined;
  overrideAccessKey?: string | undefined;
  /** Ends the work, which then fails with the signal's reason. */
  signal?: AbortSignal | undefined;
}

/** A profile for a database that stands in no AWS file, with its tables. */
export async function createLocalEndpointProfile(options: LocalEndpointOptions): Promise<AwsProfile> {
  const { endpoint, regions = [], overrideAccessKey, signal } = options;
  const profile: AwsProfile = {
    name: localEndpointName(endpoint),
    id: localEndpointId(endpoint),
    endpointUrl: normalizeEndpointUrl(endpoint),
    localEndpoint: true,
    credentials: endpointCredentials({}, overrideAccessKey),
    regions: [],
  };
  const names = new Set(regions.filter(Boolean));
  if (names.size === 0) names.add('us-east-1');
  const listings = [...names].map(region =>
    listRegionTables(profile, region, { signal, timeoutMs: ENDPOINT_ANSWER_TIMEOUT_MS }),
  );
  profile.regions = await Promise.all(listings);
  return profile;
}
