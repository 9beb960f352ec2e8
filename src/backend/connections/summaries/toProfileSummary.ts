import type { ProfileSummary, RegionResult, RegionSummary } from '../../../shared/protocol/connections';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import type { AwsProfile, ProfileRegion } from '../types';

/** The profile as the page may know it: nothing that signs requests, runs commands or names roles. */
export function toProfileSummary(profile: AwsProfile): ProfileSummary {
  const { name, status, error, localEndpoint = false } = profile;
  return {
    name,
    defaultRegion: profile.defaultRegion,
    regions: profile.regions.map(region => toRegionSummary(profile, region)),
    error: error && toProfileLoadError(error, { profile: name, operation: 'load-profile' }),
    sso: profile.sso !== undefined,
    sourceProfile: profile.sourceProfile,
    mfaSerial: profile.mfaSerial ?? profile.awaitedMfaSerial,
    credentialProcess: profile.credentialProcess ? 'configured' : undefined,
    connecting: status === 'connecting' || undefined,
    lazy: status !== undefined,
    authenticationRequired: status === 'signed-out' && !error,
    endpointUrl: localEndpoint ? profile.endpointUrl : undefined,
    localEndpoint,
    performance: profile.performance,
    stale: profile.stale,
    staleReason: profile.staleReason,
  };
}

export function toRegionResult(profile: AwsProfile, region: ProfileRegion): RegionResult {
  return { profileName: profile.name, region: toRegionSummary(profile, region) };
}

function toRegionSummary({ name: profile }: AwsProfile, region: ProfileRegion): RegionSummary {
  const { name, error, tables } = region;
  return {
    name,
    empty: region.empty,
    stale: region.stale,
    disabled: region.disabled,
    staleReason: region.staleReason,
    cached: region.cached,
    listedAt: region.listedAt,
    pending: region.pending,
    error: error && toProfileLoadError(error, { profile, region: name, operation: 'load-region' }),
    tables: tables.map(tableName => ({ tableName })),
  };
}
