import { setMaxListeners } from 'node:events';
import { paginateListTables } from '@aws-sdk/client-dynamodb';
import { REGION_LOAD_TIMEOUT_MS } from '../../../shared/protocol/timeLimits';
import { logger } from '../../logging/logger';
import { dynamoDbClient } from '../awsClients';
import { ExplainedError } from '../errors/ExplainedError';
import { AWS_ANSWER_TIMEOUT_MS } from '../timeLimits';
import type { AwsProfile, ProfileRegion } from '../types';
import { failedRegion, listedRegion } from './profileRegions';
import { snapshotCredentials } from './snapshotCredentials';

/** Of 100 names each: more than an account can have. Another program on the port of a database may never come to an end. */
const MAX_PAGES = 250;

export interface RegionListing {
  /** Ends the listing, which then fails with the signal's reason. */
  signal?: AbortSignal | undefined;
  /** Longest wait for one answer; that for AWS by default. */
  timeoutMs?: number;
}

/** Lists the tables of one region. What goes wrong becomes the region's error. */
export async function listRegionTables(
  profile: AwsProfile,
  region: string,
  { signal, timeoutMs = AWS_ANSWER_TIMEOUT_MS }: RegionListing = {},
): Promise<ProfileRegion> {
  try {
    const names = await listTableNames({ profile, region, signal, timeoutMs });
    logger.info('Region loaded', profile.name, region, names.length);
    return listedRegion(region, names);
  } catch (failure) {
    signal?.throwIfAborted();
    const failed = failedRegion(profile, region, failure);
    logger.warn('Failed to listTables', failed.error);
    return failed;
  }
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
  const deadline = Date.now() + REGION_LOAD_TIMEOUT_MS;
  let pageCount = 0;
  const pages = paginateListTables({ client, stopOnSameToken: true }, {}, { abortSignal: signal });
  for await (const { TableNames = [] } of pages) {
    pageCount += 1;
    if (pageCount > MAX_PAGES || Date.now() > deadline) {
      throw new ExplainedError(`The list of tables did not end after ${names.size} names.`);
    }
    if (!Array.isArray(TableNames) || TableNames.some(name => typeof name !== 'string')) {
      throw new ExplainedError('The database answered with something else than a list of table names.');
    }
    for (const name of TableNames) names.add(name);
  }
  return [...names];
}

interface TableNameListing {
  profile: AwsProfile;
  region: string;
  signal: AbortSignal | undefined;
  timeoutMs: number;
}
