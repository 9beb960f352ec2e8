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
  /** False when profiles may be missing: then nothing is concluded from what was found. True by default. */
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

interface StoredChoice {
  preferences?: ProfilePreferences | undefined;
  /** What an earlier version stored. */
  legacyIncludedProfiles?: string[] | undefined;
  hasPriorData: boolean;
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
      const result = reconcile(await this.#read(), profiles, options);
      if (result.changed) await this.#write(result);
      return result;
    });
  }

  /** With the list as the page last showed it, only what the user changed since is applied. */
  updateIncludedProfiles(change: IncludedProfilesChange): Promise<ProfilePreferences> {
    return this.#inOrder(async () => {
      const { preferences, legacyIncludedProfiles } = await this.#read();
      const previous = change.previousIncludedProfiles && uniqueNames(change.previousIncludedProfiles);
      const base = preferences ?? { ...NO_PREFERENCES, includedProfiles: legacyIncludedProfiles ?? previous ?? [] };
      const includedProfiles = applyChange(base.includedProfiles, uniqueNames(change.includedProfiles), previous);
      if (isSameList(includedProfiles, base.includedProfiles)) return base;
      const changed = { ...base, includedProfiles, revision: base.revision + 1 };
      await this.#write(changed);
      return changed;
    });
  }

  async #read(): Promise<StoredChoice> {
    const stored = await this.#readItem('profilePreferences');
    const preferences = readPreferences(stored);
    if (preferences) return { preferences, hasPriorData: true };
    const legacy = await this.#readItem('includedProfiles');
    return {
      legacyIncludedProfiles: legacy === undefined ? undefined : uniqueNames(legacy),
      hasPriorData: stored !== undefined || legacy !== undefined,
    };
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

function reconcile(
  { preferences, legacyIncludedProfiles, hasPriorData }: StoredChoice,
  discovered: readonly Pick<AwsProfile, 'name' | 'shouldSkip'>[],
  { discoverySucceeded = true, legacyIncludedProfilesHint: hint }: DiscoveryOptions,
): PreferencesReconcileResult {
  const current = preferences ?? {
    ...NO_PREFERENCES,
    includedProfiles: legacyIncludedProfiles ?? uniqueNames(hint),
  };
  const unchanged = { ...current, changed: false, isFirstRun: false, isMigration: false, newlyIncludedProfiles: [] };
  const isInitialized = current.discoveryInitialized;
  if (!discoverySucceeded || (discovered.length === 0 && !isInitialized)) return unchanged;

  const isMigration = !isInitialized && (hasPriorData || hint !== undefined);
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
