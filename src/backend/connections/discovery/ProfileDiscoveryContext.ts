import type { AwsFilePaths } from '../files/awsFilePaths';
import type { AwsFileInspection } from '../files/readAwsFile';
import type { RegionLoadSummary } from './summarizeRegionLoads';

/** What the search for profiles has found out so far. */
export interface ProfileDiscoveryContext extends AwsFileInspection {
  paths: AwsFilePaths;
  /** Where the program looked for a local database. */
  localPort?: number | undefined;
  localReachable: boolean;
  offline: boolean;
  /** All that were found. */
  profiles: { name: string; excluded: boolean; sso: boolean }[];
  includedProfiles: string[];
  ssoLoginRequiredProfiles?: string[] | undefined;
  credentialProcessFailureProfile?: string | undefined;
  /** Whatever stopped the search. */
  unexpectedError?: unknown;
  regionLoadSummary?: RegionLoadSummary | undefined;
}
