/*
 * Turns the names that an agent gives into a loaded profile, region or table. Each lookup goes
 * through the wider one first: findTable calls findRegion, which calls findProfile, so the widest
 * problem is the one reported. Names must match exactly.
 */
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { McpToolError } from './McpToolError';
import type { LoadedProfile, LoadedRegion, ProfilesSource } from './profilesSource';

export interface TableAddress {
  profile: string;
  region: string;
  table: string;
}

/**
 * Keeps the error message short: of 120 tables it names the first 50, followed by an ellipsis.
 */
const MAX_LISTED_TABLES = 50;

const listOf = (names: readonly string[]) => names.join(', ') || '(none)';

export function findProfile(source: ProfilesSource, name: string): LoadedProfile {
  const profiles = source.listProfiles();
  const profile = profiles.find(candidate => candidate.name === name);
  if (!profile) {
    const loaded = listOf(profiles.map(candidate => candidate.name));
    throw new McpToolError(`Profile "${name}" is not loaded in Sorvanta. Loaded profiles: ${loaded}.`);
  }
  // Checked before any region is looked up, so the agent hears of the sign-in and not of a missing
  // region.
  if (profile.authenticationRequired) {
    throw new McpToolError(`Profile "${name}" needs authentication (MFA/SSO). Sign in from Sorvanta and retry.`);
  }
  return profile;
}

export function findRegion(source: ProfilesSource, profileName: string, name: string): LoadedRegion {
  const { regions } = findProfile(source, profileName);
  const region = regions.find(candidate => candidate.name === name);
  if (!region) {
    const loaded = listOf(regions.map(candidate => candidate.name));
    throw new McpToolError(`Region "${name}" is not loaded for profile "${profileName}". Loaded regions: ${loaded}.`);
  }
  // A region with an error is refused even when it has table names.
  if (region.error) {
    throw new McpToolError(`Region "${name}" of profile "${profileName}" failed to load: ${region.error}`);
  }
  return region;
}

/** The table at an address. Its failures tell which addresses there are. */
export function findTable(source: ProfilesSource, { profile, region, table }: TableAddress): DynamoTable {
  // These names serve only the message below; getTable decides whether the table exists. The call
  // is still needed, as it throws for an unusable profile or region.
  const { tables } = findRegion(source, profile, region);
  const found = source.getTable(profile, region, table);
  if (found) return found;
  const rest = tables.length > MAX_LISTED_TABLES ? ', ...' : '';
  const loaded = listOf(tables.slice(0, MAX_LISTED_TABLES));
  throw new McpToolError(`Table "${table}" is not loaded in ${profile}/${region}. Loaded tables: ${loaded}${rest}.`);
}
