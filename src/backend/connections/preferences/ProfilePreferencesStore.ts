import { homedir } from 'node:os';
import { join } from 'node:path';
import pLimit from 'p-limit';
import type { IncludedProfilesChange } from '../../../shared/protocol/connections';
import { type KeyValueStore, openKeyValueStore } from '../settings/openKeyValueStore';
import type { AwsProfile } from '../types';
import {
  isSameList,
  knownProfileKey,
  NO_PREFERENCES,
  type ProfilePreferences,
  readPreferences,
  uniqueNames,
} from './profilePreferences';

export interface DiscoveryOptions {
  /** False when profiles may be missing. True by default. */
  discoverySucceeded?: boolean;
  /** The choice as the page remembers it. It counts only while there is no other. */
  legacyIncludedProfilesHint?: string[] | undefined;
}

export interface PreferencesReconcileResult extends ProfilePreferences {
  /** Whether the preferences were written. */
  changed: boolean;
  isFirstRun: boolean;
  /** Whether the choice was taken over from an earlier version. */
  isMigration: boolean;
  /** Profiles that were found for the first time and are now included. */
  newlyIncludedProfiles: string[];
}

interface KnownChoice {
  preferences: ProfilePreferences;
  /** Whether it comes from an earlier version or from the page. An empty list is no choice. */
  isMigration: boolean;
}

/** Keeps the user's choice of profiles. Changes take effect one after another, in the order of their calls. */
export class ProfilePreferencesStore {
  readonly #inOrder = pLimit(1);

  constructor(private readonly storage: KeyValueStore) {}

  /** Brings the preferences in line with the profiles that were found. */
  reconcileDiscoveredProfiles(
    profiles: readonly Pick<AwsProfile, 'name' | 'shouldSkip'>[],
    options: DiscoveryOptions = {},
  ): Promise<PreferencesReconcileResult> {
    return this.#inOrder(async () => {
      const known = await this.#read(options.legacyIncludedProfilesHint);
      const result = reconcile(known, profiles, options);
      if (result.changed) await this.#write(result);
      return result;
    });
  }

  /** Has the next search include everything, as at the first start. */
  clear(): Promise<void> {
    return this.#inOrder(() => this.storage.clear());
  }

  /** The choice as it is. */
  getPreferences(): Promise<ProfilePreferences> {
    return this.#inOrder(async () => (await this.#read()).preferences);
  }

  /** With the list as the page last showed it, only what the user changed since is applied. */
  updateIncludedProfiles(change: IncludedProfilesChange): Promise<ProfilePreferences> {
    return this.#inOrder(async () => {
      const previous = change.previousIncludedProfiles && uniqueNames(change.previousIncludedProfiles);
      const { preferences: base } = await this.#read(previous);
      const includedProfiles = applyChange(base.includedProfiles, uniqueNames(change.includedProfiles), previous);
      if (isSameList(includedProfiles, base.includedProfiles)) return base;
      const changed = { ...base, includedProfiles, revision: base.revision + 1 };
      await this.#write(changed);
      return changed;
    });
  }

  /** The list of the page counts only while nothing else is stored. */
  async #read(listOfPage?: readonly string[]): Promise<KnownChoice> {
    const preferences = readPreferences(await this.#readItem('profilePreferences'));
    if (preferences) return { preferences, isMigration: false };
    const stored = uniqueNames(await this.#readItem('includedProfiles'));
    const includedProfiles = stored.length > 0 ? stored : uniqueNames(listOfPage);
    return { preferences: { ...NO_PREFERENCES, includedProfiles }, isMigration: includedProfiles.length > 0 };
  }

  async #readItem(key: string): Promise<unknown> {
    try {
      return await this.storage.getItem(key);
    } catch (error) {
      // A file that cannot be opened may hold the choice; one without sense holds none.
      if (error instanceof Error && 'code' in error) throw error;
      return null;
    }
  }

  #write({ version, revision, includedProfiles, knownProfiles, discoveryInitialized }: ProfilePreferences) {
    const record = { version, revision, includedProfiles, knownProfiles, discoveryInitialized };
    return this.storage.setItem('profilePreferences', record);
  }
}

/** The one of the backend. It lies in the home directory, wherever the program keeps its other files. */
export const profilePreferencesStore = new ProfilePreferencesStore(
  openKeyValueStore(() => join(homedir(), '.sorvanta')),
);

/**
 * What the user picked before any profile was found, because there was nothing else to pick, is no choice either: it
 * keeps none of those out that are found later.
 */
function reconcile(
  { preferences: current, isMigration }: KnownChoice,
  discovered: readonly Pick<AwsProfile, 'name' | 'shouldSkip'>[],
  { discoverySucceeded = true }: DiscoveryOptions,
): PreferencesReconcileResult {
  const isInitialized = current.discoveryInitialized;
  const unchanged = { ...current, changed: false, isFirstRun: false, isMigration: false, newlyIncludedProfiles: [] };
  // Profiles that are missing now would later pass for new ones, though the user may have left them out.
  if (isMigration && !discoverySucceeded) return unchanged;
  if (discovered.length === 0 && !isInitialized) return unchanged;

  const known = new Set(current.knownProfiles);
  const newlyIncludedProfiles = isMigration
    ? []
    : discovered
        .filter(({ name, shouldSkip }) => !shouldSkip && !known.has(knownProfileKey(name)))
        .map(({ name }) => name);
  const includedProfiles = uniqueNames([...current.includedProfiles, ...newlyIncludedProfiles]);
  const knownProfiles = uniqueNames([...known, ...discovered.map(({ name }) => knownProfileKey(name))]);
  const changed =
    !isInitialized ||
    !isSameList(includedProfiles, current.includedProfiles) ||
    !isSameList(knownProfiles, current.knownProfiles);
  return {
    version: 1,
    revision: changed ? current.revision + 1 : current.revision,
    includedProfiles,
    knownProfiles,
    discoveryInitialized: true,
    changed,
    isFirstRun: !isInitialized && !isMigration,
    isMigration,
    newlyIncludedProfiles,
  };
}

function applyChange(stored: string[], requested: string[], previous: string[] | undefined): string[] {
  if (!previous) return requested;
  const removed = new Set(previous.filter(name => !requested.includes(name)));
  const added = requested.filter(name => !previous.includes(name));
  return uniqueNames([...stored.filter(name => !removed.has(name)), ...added]);
}
