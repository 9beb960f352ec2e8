import { membersOf, parseJson } from '../foreignData';

/** Which profiles the user wants to see, and which the program has come across. */
export interface ProfilePreferences {
  version: 1;
  /** Grows with every change. */
  revision: number;
  /** In the order in which they were added. */
  includedProfiles: string[];
  /** Keys of all profiles that were ever found; a profile is included by itself only when it is new. */
  knownProfiles: string[];
  /** Whether a search has found profiles before. */
  discoveryInitialized: boolean;
}

export const NO_PREFERENCES: Readonly<ProfilePreferences> = {
  version: 1,
  revision: 0,
  includedProfiles: [],
  knownProfiles: [],
  discoveryInitialized: false,
};

/** Nothing for a value that is no record of this version. */
export function readPreferences(stored: unknown): ProfilePreferences | undefined {
  const { version, revision, includedProfiles, knownProfiles, discoveryInitialized } = membersOf(stored);
  if (version !== 1) return undefined;
  return {
    version,
    revision: Number.isFinite(revision) ? Math.max(0, Math.floor(Number(revision))) : 0,
    includedProfiles: uniqueNames(includedProfiles),
    knownProfiles: uniqueNames(knownProfiles),
    discoveryInitialized: discoveryInitialized === true,
  };
}

export function knownProfileKey(name: string): string {
  return `aws-profile:${encodeURIComponent(name)}`;
}

/** The names of a list, or of the JSON text of one. Anything else has none. */
export function uniqueNames(value: unknown): string[] {
  const list = typeof value === 'string' ? parseJson(value) : value;
  if (!Array.isArray(list)) return [];
  return [...new Set(list.filter(name => typeof name === 'string' && name !== ''))];
}

export function isSameList(left: readonly string[], right: readonly string[]): boolean {
  return left.length === right.length && left.every((name, index) => name === right[index]);
}
