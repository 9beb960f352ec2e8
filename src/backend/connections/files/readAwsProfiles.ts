import type { AwsProfile } from '../types';
import type { AwsFilePaths } from './awsFilePaths';
import { type AwsSettings, type ProfileSettings, readProfileSettings } from './readProfileSettings';
import { resolveSsoSettings } from './resolveSsoSettings';
import { keysOf, SharedFileCredentials } from './SharedFileCredentials';

export interface DiscoveredProfiles {
  /** Those of the config file first, each file in its own order. */
  profiles: AwsProfile[];
  /** False when a file could not be read or only in part, so that profiles may be missing. */
  discoverySucceeded: boolean;
}

/** Reads the profiles of both AWS files afresh. Never fails; a file that is missing has no profiles. */
export function readAwsProfiles(paths: AwsFilePaths): DiscoveredProfiles {
  const { profiles, ssoSessions, isComplete } = readProfileSettings(paths);
  return {
    profiles: [...profiles].map(([name, settings]) => toAwsProfile({ name, settings, ssoSessions, paths })),
    discoverySucceeded: isComplete,
  };
}

interface ProfileSource {
  name: string;
  settings: ProfileSettings;
  ssoSessions: AwsSettings['ssoSessions'];
  paths: AwsFilePaths;
}

function toAwsProfile({ name, settings, ssoSessions, paths }: ProfileSource): AwsProfile {
  const text = (key: string) => settings.get(key) || undefined;
  const keys = keysOf(settings);
  return {
    name,
    credentials: keys && new SharedFileCredentials({ profile: name, paths, keys }),
    regions: [],
    shouldSkip: text('sorvanta_skip') === 'true',
    defaultRegion: text('aws_default_region') ?? text('region'),
    customRegions: text('custom_regions')?.split(','),
    endpointUrl: text('sorvanta_endpoint_url') ?? text('dynamodb_endpoint_url'),
    mfaSerial: text('mfa_serial'),
    sourceProfile: text('source_profile'),
    includeProfile: text('include_profile'),
    roleArn: text('role_arn'),
    roleSessionName: text('role_session_name'),
    credentialProcess: text('credential_process'),
    caBundle: text('ca_bundle'),
    ...resolveSsoSettings(name, settings, ssoSessions),
  };
}
