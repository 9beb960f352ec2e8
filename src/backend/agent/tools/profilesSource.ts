/*
 * Gives the agent tools a reduced view of the profile store: plain records of the shown profiles,
 * and single tables by address. The records are built anew at each listing, so they follow the
 * store. Secrets in an endpoint URL are redacted on the way, and an error shrinks to one text.
 */
import type { ProfileLoadErrorRecord } from '../../../shared/protocol/connections';
import { redactSecrets } from '../../../shared/text/redaction';
import { tablePathOf } from '../../../shared/text/tablePath';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { toProfileSummary } from '../../connections/summaries/toProfileSummary';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { withRenewedCalls } from '../../tables/requests/withRenewedCalls';

export interface LoadedProfile {
  name: string;
  defaultRegion?: string | undefined;
  localEndpoint?: true | undefined;
  endpointUrl?: string | undefined;
  /** The user must sign in first. */
  authenticationRequired?: true | undefined;
  error?: string | undefined;
  regions: LoadedRegion[];
}

export interface LoadedRegion {
  name: string;
  tables: string[];
  /**
   * When this is set, findRegion refuses the region.
   */
  error?: string | undefined;
  stale?: true | undefined;
}

/** What agents may know of the profiles, and the way to their tables. */
export interface ProfilesSource {
  listProfiles(): LoadedProfile[];
  /** Calls of the table renew expired credentials. */
  getTable(profileName: string, region: string, tableName: string): DynamoTable | undefined;
}

/**
 * Names just the members used here, so a caller can pass something smaller than the whole store.
 */
export type ProfileLookup = Pick<ProfileStore, 'profiles' | 'isShown' | 'getTableByPath'>;

/** The profiles that the user sees, with the regions whose tables are known. */
export function createProfilesSource(store: ProfileLookup): ProfilesSource {
  return {
    listProfiles: () =>
      [...store.profiles.values()]
        .filter(({ name }) => store.isShown(name))
        .map(profile => {
          // The regions come from this summary, not from the profile. A pending region without
          // tables is left out, a pending one with 3 tables stays, and a finished one without
          // tables stays with an empty list. Flags that are false become undefined, so they vanish
          // from the JSON.
          const summary = toProfileSummary(profile);
          return {
            name: profile.name,
            defaultRegion: profile.defaultRegion,
            localEndpoint: profile.localEndpoint || undefined,
            endpointUrl: redactSecrets(profile.endpointUrl) || undefined,
            authenticationRequired: summary.authenticationRequired || undefined,
            error: textOf(summary.error),
            regions: summary.regions
              // Of these nobody knows whether they have tables.
              .filter(({ pending, tables }) => !pending || tables.length > 0)
              .map(({ name, tables, error, stale }) => ({
                name,
                tables: tables.map(({ tableName }) => tableName),
                error: textOf(error),
                stale: stale || undefined,
              })),
          };
        }),
    getTable: (profileName, region, tableName) => {
      // Looks up by path alone. Whether the profile is shown and signed in is settled by
      // findRegion, which the tools call first. An unknown path gives undefined, which findTable
      // turns into a message.
      const table = store.getTableByPath(tablePathOf({ profileName, region, tableName }));
      return table && withRenewedCalls(table);
    },
  };
}

/**
 * An empty message gives way to the code.
 */
function textOf(error: ProfileLoadErrorRecord | undefined): string | undefined {
  return error && (error.message || error.code);
}
