/*
 * Lists the tables of one region of a loaded profile on demand and sends the outcome to the page.
 * A request joins a running one for the same region, or is answered from what is known, refused,
 * or taken to AWS. A fresh listing passes through adoptRegion before it is sent, and a failure
 * takes the same path as a region that carries an error.
 */
import { logger } from '../../logging/logger';
import { refreshCredentialsOnce } from '../credentials/refresh/refreshCredentialsOnce';
import { ExplainedError } from '../errors/ExplainedError';
import { adoptRegion } from '../regions/adoptRegion';
import { listRegionTables } from '../regions/listRegionTables';
import { failedRegion } from '../regions/profileRegions';
import { selectRegions } from '../regions/selectRegions';
import { toRegionResult } from '../summaries/toProfileSummary';
import type { AwsProfile, ProfileRegion } from '../types';
import { withTimeout } from '../withTimeout';
import type { ProfileStore } from './ProfileStore';
import { reportRecovery } from './profileResults';

export interface RegionRequestOptions {
  /** Lists the tables again also when they are known. */
  force?: boolean;
}

interface RegionRequest extends RegionRequestOptions {
  profileName: string;
  region: string;
}

/**
 * Sends the region of a profile with its tables, and returns it. Never fails: what goes wrong becomes the region's error.
 * Returns undefined for a profile that is not loaded. Requests for one region at the same time share one listing.
 */
export function loadRegion(store: ProfileStore, request: RegionRequest): Promise<ProfileRegion | undefined> {
  // The key leaves out force, so a forced request that arrives while another for the region runs
  // shares its outcome.
  return store.singleFlight(`region ${request.profileName}#${request.region}`, () => sendRegion(store, request));
}

async function sendRegion(store: ProfileStore, request: RegionRequest): Promise<ProfileRegion | undefined> {
  const { profileName, region: name, force = false } = request;
  const profile = store.profiles.get(profileName);
  if (!profile) {
    logger.warn('Region requested for an unknown profile', profileName);
    return undefined;
  }
  const known = profile.regions.find(region => region.name === name);
  // A region that is pending, cached or failed counts as not listed, so it is listed even without
  // force.
  const isListed = known && !known.pending && !known.cached && !known.error;
  let region: ProfileRegion;
  // This case comes first, so known tables are sent again even for a profile that is signed out.
  if (isListed && !force) {
    region = known;
  } else if (profile.status === 'signed-out' || profile.error?.retryable === false) {
    logger.info('Region requested for a profile that is not ready', profileName, name);
    region = failedRegion(
      profile,
      name,
      new ExplainedError(`Profile ${profileName} is not ready; authenticate or reload it first.`),
    );
  } else {
    // The profile can be replaced during this wait, so its identity is compared afterwards and the
    // request starts over. If the name is gone by then, the second pass returns undefined.
    region = await refreshRegion(store, profile, name);
    // The tables of a replaced profile can no longer be found.
    if (store.profiles.get(profileName) !== profile) return sendRegion(store, request);
    if (profile.error && !region.error) reportRecovery(store, profile);
    store.discovery.publishRegionLoadSummary(store.profiles.values());
  }
  store.send('REGION_RESULT', toRegionResult(profile, region));
  return region;
}

async function refreshRegion(store: ProfileStore, profile: AwsProfile, name: string): Promise<ProfileRegion> {
  // One time limit covers the first listing, the credentials refresh and the second listing
  // together.
  const listing = withTimeout(store.timeLimits.region, listRegion(store, profile, name));
  return adoptRegion(profile, await listing.catch(failure => failedRegion(profile, name, failure)));
}

async function listRegion(store: ProfileStore, profile: AwsProfile, name: string): Promise<ProfileRegion> {
  const { toList, disabled } = await selectRegions(profile, [name]);
  if (disabled[0]) return disabled[0];
  if (toList.length === 0) throw new ExplainedError(`Region ${name} is excluded in Settings.`);
  const region = await listRegionTables(profile, name);
  // Expired credentials get one refresh and one more listing. Without a successful refresh the
  // first failed region stands.
  if (region.error?.code !== 'AWS_CREDENTIALS_EXPIRED') return region;
  const { status } = await refreshCredentialsOnce(store.credentialHost, profile.name);
  return status === 'refreshed' ? listRegionTables(profile, name) : region;
}
