import { setMaxListeners } from 'node:events';
import { paginateListTables } from '@aws-sdk/client-dynamodb';
import { logger } from '../../logging/logger';
import { DynamoTable } from '../../tables/DynamoTable';
import { dynamoDbClient } from '../awsClients';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import type { AwsProfile, ProfileRegion } from '../types';
import { snapshotCredentials } from './snapshotCredentials';

export interface RegionListing {
  /** Ends the listing, which then fails with the signal's reason. */
  signal?: AbortSignal | undefined;
  /** Longest wait for one answer; 2.5 seconds by default. */
  timeoutMs?: number;
}

/** Lists the tables of one region. What goes wrong becomes the region's error. */
export async function listRegionTables(
  profile: AwsProfile,
  region: string,
  { signal, timeoutMs = 2500 }: RegionListing = {},
): Promise<ProfileRegion> {
  try {
    const names = await listTableNames({ profile, region, signal, timeoutMs });
    logger.info('Region loaded', profile.name, region, names.length);
    return regionOf(profile, region, names);
  } catch (failure) {
    signal?.throwIfAborted();
    const error = toProfileLoadError(failure, { profile: profile.name, region, operation: 'load-region' });
    logger.warn('Failed to list tables', error);
    return { name: region, tables: [], error };
  }
}

/** The region of a profile with tables of these names. */
export function regionOf(profile: AwsProfile, region: string, tableNames: readonly string[]): ProfileRegion {
  const { credentials, endpointUrl } = profile;
  const tables = tableNames.map(name => new DynamoTable(name, region, credentials, profile, endpointUrl));
  return { name: region, tables, ...(tables.length === 0 && { empty: true }) };
}

async function listTableNames({ profile, region, signal, timeoutMs }: TableNameListing): Promise<string[]> {
  signal?.throwIfAborted();
  // Many listings share one signal, which Node would take for a leak.
  if (signal) setMaxListeners(0, signal);
  const client = dynamoDbClient({
    profile: profile.name,
    region,
    credentials: await snapshotCredentials(profile.credentials),
    endpoint: profile.endpointUrl,
    // One region of many that does not answer must not hold up the others.
    retries: region === profile.defaultRegion && !profile.endpointUrl ? 2 : 0,
    connectTimeoutMs: timeoutMs,
    timeoutMs,
  });
  const names = new Set<string>();
  const pages = paginateListTables({ client, stopOnSameToken: true }, {}, { abortSignal: signal });
  for await (const { TableNames = [] } of pages) for (const name of TableNames) names.add(name);
  return [...names];
}

interface TableNameListing {
  profile: AwsProfile;
  region: string;
  signal: AbortSignal | undefined;
  timeoutMs: number;
}
