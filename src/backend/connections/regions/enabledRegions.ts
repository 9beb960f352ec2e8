import { paginateListRegions } from '@aws-sdk/client-account';
import { DEFAULT_REGION, isOptInRegion } from '../../../shared/text/awsRegions';
import { logger } from '../../logging/logger';
import { accountClient } from '../awsClients';
import { errorMessageOf } from '../errors/thrownValue';
import { AWS_ANSWER_TIMEOUT_MS } from '../timeLimits';
import type { AwsProfile } from '../types';
import { snapshotCredentials } from './snapshotCredentials';

const ANSWER_LIFETIME_MS = 30 * 60_000;

interface Answer {
  /** Undefined when AWS could not be asked. */
  regions: Promise<ReadonlySet<string> | undefined>;
  expiresAt: number;
}

/** What AWS said last, by profile. An answer is put here as soon as it is asked for. */
const answers = new Map<string, Answer>();

/** Has AWS asked again at the next listing; answers that are still under way count for those who wait for them only. */
export function invalidateEnabledRegions(profileName: string): void {
  answers.delete(profileName);
}

/** Sets aside the regions that the account has not enabled. When AWS does not tell, all are taken for enabled. */
export async function splitOptInRegions(
  profile: AwsProfile,
  candidates: readonly string[],
): Promise<{ scan: string[]; disabled: string[] }> {
  const needsAnswer = !profile.endpointUrl && candidates.some(isOptInRegion);
  const enabled = needsAnswer ? await getEnabledRegions(profile) : undefined;
  const isDisabled = (region: string) => enabled !== undefined && isOptInRegion(region) && !enabled.has(region);
  const disabled = candidates.filter(isDisabled);
  if (disabled.length > 0) logger.info('Skipping opt-in regions not enabled for the account', profile.name, disabled);
  return { scan: candidates.filter(region => !isDisabled(region)), disabled };
}

function getEnabledRegions(profile: AwsProfile): Answer['regions'] {
  const known = answers.get(profile.name);
  if (known && known.expiresAt > Date.now()) return known.regions;
  const answer: Answer = { regions: listEnabledRegions(profile), expiresAt: Date.now() + ANSWER_LIFETIME_MS };
  answers.set(profile.name, answer);
  void answer.regions.then(regions => {
    if (!regions && answers.get(profile.name) === answer) answers.delete(profile.name);
  });
  return answer.regions;
}

async function listEnabledRegions({ name, defaultRegion, credentials }: AwsProfile): Answer['regions'] {
  try {
    const client = accountClient({
      profile: name,
      region: defaultRegion || DEFAULT_REGION,
      credentials: await snapshotCredentials(credentials),
      retries: 0,
      connectTimeoutMs: AWS_ANSWER_TIMEOUT_MS,
      timeoutMs: AWS_ANSWER_TIMEOUT_MS,
    });
    const pages = paginateListRegions(
      { client, pageSize: 50, stopOnSameToken: true },
      { RegionOptStatusContains: ['ENABLED', 'ENABLED_BY_DEFAULT'] },
      { abortSignal: AbortSignal.timeout(AWS_ANSWER_TIMEOUT_MS) },
    );
    const enabled = new Set<string>();
    for await (const { Regions = [] } of pages) for (const { RegionName = '' } of Regions) enabled.add(RegionName);
    if (enabled.size === 0) throw new Error('ListRegions returned no regions');
    logger.info('Enabled regions preflight succeeded', name, enabled.size);
    return enabled;
  } catch (error) {
    logger.warn('Enabled regions preflight unavailable; scanning all regions', name, errorMessageOf(error));
    return undefined;
  }
}
