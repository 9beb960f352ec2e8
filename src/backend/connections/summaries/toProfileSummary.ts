import type { ProfileSummary, RegionResult, RegionSummary } from '../../../shared/protocol/connections';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import type { AwsProfile, ProfileRegion } from '../types';

/** The profile as the page may know it: nothing that signs requests, runs commands or names roles. */
export function toProfileSummary(profile: AwsProfile): ProfileSummary {
  const { name, error, localEndpoint = false } = profile;
  return {
    name,
    defaultRegion: profile.defaultRegion,
    regions: profile.regions.map(region => toRegionSummary(profile, region)),
    error: error && toProfileLoadError(error, { profile: name, operation: 'load-profile' }),
    sso: profile.sso !== undefined,
    sourceProfile: profile.sourceProfile,
    mfaSerial: profile.mfaSerial ?? profile.awaitedMfaSerial,
    credentialProcess: profile.credentialProcess ? 'configured' : undefined,
    lazy: profile.lazy,
    authenticationRequired: isAuthenticationRequired(profile),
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
    tables: tables.map(({ tableName }) => ({ tableName })),
  };
}

/** Whether the profile has no regions yet because only the user can give it credentials. */
function isAuthenticationRequired(profile: AwsProfile): boolean {
  if (profile.error || !profile.lazy) return false;
  const waitsForSource = Boolean(profile.sourceProfile && profile.authenticationRequired);
  return Boolean(profile.mfaSerial || profile.sso || profile.credentialProcess || waitsForSource);
}
