export interface IncludedProfiles {
  includedProfiles: string[];
  /** Grows with every change, so that a late message is recognised as such. */
  revision: number;
}

export interface PotentialProfiles extends IncludedProfiles {
  profiles: string[];
}

export interface IncludedProfilesChange {
  includedProfiles: string[];
  /** The list as last shown: only what the user changed since is applied. */
  previousIncludedProfiles?: string[] | undefined;
}

export interface IncludedProfilesSaveFailed extends Partial<IncludedProfiles> {
  message: string;
}
