/*
 * Writes the facts of a diagnostic as lines of text: one for each AWS file, then the profile
 * counts, the local database and, if regions were loaded, how that ended. File contents appear
 * only as the context that the file's record already carries, and profile names are cut to one
 * short line.
 */
import type { AwsFileRecord } from '../../../shared/protocol/connections';
import type { DiscoveryFacts } from './discoveryFindings';
import { sanitizeProfileName } from './profileNameText';
import type { RegionLoadSummary } from './summarizeRegionLoads';

/** The facts behind a diagnostic, a line each. They are safe to be passed on. */
export function discoveryDetailLines(facts: DiscoveryFacts): string[] {
  const { files, profiles, includedProfiles, localPort, localReachable, regionLoadSummary } = facts;
  return [
    ...files.map(fileLine),
    `Profiles detected: ${profiles.length}`,
    `Profiles selected: ${includedProfiles.length}`,
    `Local DynamoDB on port ${localPort}: ${localReachable ? 'reachable' : 'not reachable'}`,
    ...(regionLoadSummary ? regionLoadSummaryLines(regionLoadSummary) : []),
  ];
}

function fileLine({ kind, path, source, status, line, context }: AwsFileRecord): string {
  const place = line === undefined ? '' : `, line ${line}: ${context ?? 'contents redacted'}`;
  return `${kind === 'config' ? 'Config' : 'Credentials'}: ${path} (${source}, ${status})${place}`;
}

function regionLoadSummaryLines(summary: RegionLoadSummary): string[] {
  // With no names this is an empty string, and the brackets below vanish too. Two failures of dev
  // give "2 (dev)", as the names are listed once each.
  const names = summary.credentialFailureProfiles.map(sanitizeProfileName).join(', ');
  return [
    `Regions loaded: ${summary.loadedRegions}`,
    `Regions not enabled in the account (opt-in): ${summary.disabledRegions}`,
    `Regions without an activated STS endpoint: ${summary.stsDisabledRegions}`,
    `Regions failing with credential errors: ${summary.credentialFailures}${names && ` (${names})`}`,
    `Regions failing for other reasons: ${summary.otherFailures}`,
  ];
}
