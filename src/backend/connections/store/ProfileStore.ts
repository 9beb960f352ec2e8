/*
 * Holds one set of loaded profiles and exchanges it as a whole once a new load has succeeded. One
 * abort controller lasts as long as the store, another as long as the present set, and work for
 * the profiles ends with whichever fires first. The constructor listens on the channels of the
 * page and makes the store the credential host; disposing takes both back through the same abort
 * signal. A table is found by going from its path to the profile, then to a usable region, then to
 * the names listed there. Longer tasks lie in functions that receive the store itself.
 */
import type { Sends } from '../../../shared/protocol/channels';
import type { ReloadProfileRequest } from '../../../shared/protocol/connections';
import type { ChannelRegistry, Listener, SendFunction } from '../../../shared/protocol/messaging';
import { parseTablePath } from '../../../shared/text/tablePath';
import { logger } from '../../logging/logger';
import { type CredentialHost, setCredentialHost } from '../credentials/refresh/CredentialHost';
import { isUsableRegion } from '../regions/profileRegions';
import type { RegionLoader } from '../regions/regionHandlers';
import { createSingleFlight, type SingleFlight } from '../singleFlight';
import type { ProfileLoader, ProfileLoadRequest } from '../summaries/handleProfilesRequest';
import type { DynamoTable } from '../table/DynamoTable';
import { STORE_TIME_LIMITS, type StoreTimeLimits } from '../timeLimits';
import type { AwsProfile, ProfileRegion } from '../types';
import { DiscoveryReport } from './DiscoveryReport';
import { HttpsTrust } from './HttpsTrust';
import { ListedTables } from './ListedTables';
import { adoptLatecomers } from './load/adoptLatecomers';
import { loadProfiles } from './load/loadProfiles';
import { loadRegion, type RegionRequestOptions } from './loadRegion';
import { ProfileReloadCoordinator } from './reload/ProfileReloadCoordinator';
import { type ProfileReloadOutcome, reloadProfile } from './reload/reloadProfile';
import { reportTableMissing } from './reportTableMissing';
import { handleCredentialProcessRequest } from './sessions/handleCredentialProcessRequest';
import { handleMfaCode } from './sessions/handleMfaCode';
import { handleSsoRequest } from './sessions/handleSsoRequest';
import { refreshProfileCredentials } from './sessions/refreshProfileCredentials';
import { clearRefreshIntervals, keepSignedIn } from './sessions/refreshTimers';

/** The profiles that are loaded at the moment, through which the backend finds every table. */
export class ProfileStore implements ProfileLoader, RegionLoader {
  /** By name. Also holds profiles that are not shown but that others draw on. */
  profiles = new Map<string, AwsProfile>();
  readonly timeLimits: StoreTimeLimits;
  readonly discovery: DiscoveryReport;
  readonly https = new HttpsTrust();
  readonly refreshTimers = new Map<string, NodeJS.Timeout>();
  readonly reloads: ProfileReloadCoordinator;
  /** What calls of AWS get from this store. */
  readonly credentialHost: CredentialHost;
  readonly singleFlight: SingleFlight = createSingleFlight();
  /**
   * Passed as a function because each load puts a new map in place; tables holding the map itself
   * would go on reading the old profiles.
   */
  readonly #tables = new ListedTables(() => this.profiles);
  /**
   * Holds the profile objects, not their names, so a new object under the same name does not count
   * as hidden.
   */
  #hidden: ReadonlySet<AwsProfile> = new Set();
  readonly #life = new AbortController();
  /**
   * The first one belongs to no load; it gives the signal something to follow until profiles are
   * there.
   */
  #work = new AbortController();
  /**
   * Set only while a load is running.
   */
  #load: Promise<AwsProfile[]> | undefined;

  constructor(
    readonly send: SendFunction,
    private readonly registry: ChannelRegistry,
    timeLimits: Partial<StoreTimeLimits> = {},
  ) {
    // Given limits win over the standard ones one by one: { grace: 200 } changes that limit and
    // leaves the rest.
    this.timeLimits = { ...STORE_TIME_LIMITS, ...timeLimits };
    this.discovery = new DiscoveryReport(send);
    this.reloads = new ProfileReloadCoordinator(this.timeLimits.reload);
    this.credentialHost = {
      refreshProfileCredentials: profileName => refreshProfileCredentials(this, profileName),
      emit: send,
      // Read at each call, since applying the HTTPS settings replaces the list.
      getUnreadableCaSources: () => this.https.unreadableCaSources,
      onTableMissing: tablePath => this.reportTableMissing(tablePath),
    };
    // The host is set right here; what the call returns is the function that withdraws it, and
    // this runs on disposal.
    this.#life.signal.addEventListener('abort', setCredentialHost(this.credentialHost));
    this.#registerIpcListener('MFA_CODE', handleMfaCode(this));
    this.#registerIpcListener('SSO_REQUEST', handleSsoRequest(this));
    this.#registerIpcListener('CREDENTIAL_PROCESS_REQUEST', handleCredentialProcessRequest(this));
    // Nothing is left to do for it, but a browser session fails on a channel without a listener.
    this.#registerIpcListener('LOAD_REQUESTED_PROFILES', () => {});
  }

  /** Fires when other profiles take the place of the present ones, and when the store is disposed. */
  get signal(): AbortSignal {
    // The result is bound to the set of profiles present at this moment. Work that spans a load
    // has to take the signal before it starts, since one read afterwards belongs to the new set.
    return AbortSignal.any([this.#life.signal, this.#work.signal]);
  }

  /** False for a profile that the user left out, but that others draw on. */
  isShown(profileName: string): boolean {
    const profile = this.profiles.get(profileName);
    // An unknown name is not shown either.
    return profile !== undefined && !this.#hidden.has(profile);
  }

  isLoadingProfiles(): boolean {
    return this.#load !== undefined;
  }

  /** Loads all profiles and then replaces the present ones. Callers at the same time share one load. */
  loadProfiles(request: ProfileLoadRequest): Promise<AwsProfile[]> {
    if (this.#load) logger.info('Profiles are already loading, joining the in-flight load');
    // Who joins a running load gets its result, and their own request is not looked at. The field
    // is cleared after a failure too, so that the next call can try again.
    this.#load ??= this.#replaceProfiles(request).finally(() => {
      this.#load = undefined;
    });
    return this.#load;
  }

  /**
   * Nothing in the store's set changes before the load has succeeded; if it throws, the present
   * profiles and their timers stay.
   */
  async #replaceProfiles(request: ProfileLoadRequest): Promise<AwsProfile[]> {
    const work = new AbortController();
    // The signal of the store would not do here, because it follows the old work, which is aborted
    // as soon as this load is ready.
    const signal = AbortSignal.any([this.#life.signal, work.signal]);
    const { loaded, dependencies, latecomers } = await loadProfiles(this, request, signal);
    this.#work.abort();
    this.#work = work;
    // For a name in both lists the later entry wins, so a loaded profile replaces a dependency
    // called the same. The dependency stays in the hidden set, but the lookup by name no longer
    // finds it.
    this.profiles = new Map([...dependencies, ...loaded].map(profile => [profile.name, profile]));
    this.#hidden = new Set(dependencies);
    // Old timers have to go first; clearing after the loop would stop the new ones as well.
    clearRefreshIntervals(this);
    for (const profile of loaded) keepSignedIn(this, profile);
    // Not awaited, so slow profiles do not delay the answer and join the store when they are
    // ready.
    for (const load of latecomers) void adoptLatecomers(this, load);
    return loaded;
  }

  /** The table at "<profile>#<region>#<table>", if it is loaded. */
  getTableByPath(tablePath: string): DynamoTable | undefined {
    const { profileName, region: regionName, tableName } = parseTablePath(tablePath);
    const profile = this.getProfileByPath(tablePath);
    // A region that is listed but not usable is treated as if it were not there.
    const region = profile?.regions.find(candidate => candidate.name === regionName && isUsableRegion(candidate));
    const table = profile && region && this.#tables.find(profile, region, tableName);
    // Only the first missing link is logged, since the ones after it could not be looked up.
    if (!profile) logger.error(`[getTableByPath] Profile ${profileName} not found!`, tablePath);
    else if (!region) logger.error(`[getTableByPath] Region ${regionName} not found!`, tablePath);
    else if (!table) logger.error(`[getTableByPath] Table ${tableName} not found!`, tablePath);
    return table;
  }

  getProfileByPath(tablePath: string): AwsProfile | undefined {
    return this.profiles.get(parseTablePath(tablePath).profileName);
  }

  loadRegion(
    profileName: string,
    region: string,
    options: RegionRequestOptions = {},
  ): Promise<ProfileRegion | undefined> {
    // Handed to the function of the same name from the import, not to this method.
    return loadRegion(this, { profileName, region, ...options });
  }

  reportTableMissing(tablePath: string | undefined): void {
    reportTableMissing(this, tablePath);
  }

  /** Returns undefined when a reload of the profile is already running. */
  reloadProfile(request: ReloadProfileRequest): Promise<ProfileReloadOutcome> | undefined {
    return reloadProfile(this, request);
  }

  cancelProfileReload(profileName: string): void {
    this.reloads.cancel(
      profileName,
      `Reloading profile ${profileName} was cancelled because the active profile changed.`,
    );
  }

  publishUnexpectedProfileDiscoveryError(error: unknown): void {
    this.discovery.publishUnexpectedError(error);
  }

  dispose(): void {
    // Fires the listeners set in the constructor, which withdraw the host and leave the channels,
    // and ends all work bound to the signal.
    this.#life.abort();
    this.reloads.cancelAll();
    clearRefreshIntervals(this);
  }

  #registerIpcListener<C extends keyof Sends>(channel: C, listener: Listener<C>): void {
    this.registry.on(channel, listener);
    // Removal needs the very function that was added, which is why it is kept in this closure.
    this.#life.signal.addEventListener('abort', () => this.registry.removeListener(channel, listener));
  }
}
