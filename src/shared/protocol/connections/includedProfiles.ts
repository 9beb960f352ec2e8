export interface IncludedProfiles {
  includedProfiles: string[];
  /** Grows with every change, so that a late message is recognised as such. */
  revision: number;
}

export interface PotentialProfiles extends IncludedProfiles {
  profiles: string[];
  /** By which they are loaded. Another page may have changed them. */
  settings?: ConnectionSettings | undefined;
}

/**
 * Settings that all pages have in common, since the backend works by them; absent ones are at their defaults. An address
 * of a proxy may hold a password, and stays with the page that it was typed into.
 */
export interface ConnectionSettings {
  customConfigFile: string | undefined;
  customCredentialsFile: string | undefined;
  customCAsPaths: string | undefined;
  allowUnauthorizedHttpsConnections: boolean;
  maxSockets: number | undefined;
  excludedRegions: string[];
  lazyRegionLoading: boolean;
}

export interface IncludedProfilesChange {
  includedProfiles: string[];
  /** The list as last shown: only what the user changed since is applied. */
  previousIncludedProfiles?: string[] | undefined;
}

export interface IncludedProfilesSaveFailed extends Partial<IncludedProfiles> {
  message: string;
}
