import type { SendFunction } from '../../../shared/protocol/messaging';
import { buildProfileDiscoveryDiagnostic } from '../discovery/buildProfileDiscoveryDiagnostic';
import type { ProfileDiscoveryContext } from '../discovery/ProfileDiscoveryContext';
import { summarizeRegionLoads } from '../discovery/summarizeRegionLoads';
import { type AwsFilePaths, resolveAwsFilePaths } from '../files/awsFilePaths';
import { inspectAwsFiles } from '../files/readAwsFile';
import type { AwsProfile } from '../types';

/** Keeps the page informed about what the search for profiles has found so far. */
export class DiscoveryReport {
  #context: ProfileDiscoveryContext | undefined;

  constructor(private readonly send: SendFunction) {}

  /** Starts over with what stands at the places of the AWS files. Nothing is sent yet. */
  start(paths: AwsFilePaths, { localPort, offline }: Pick<ProfileDiscoveryContext, 'localPort' | 'offline'>): void {
    this.#context = {
      ...inspectAwsFiles(paths),
      paths,
      localPort,
      localReachable: false,
      offline,
      profiles: [],
      includedProfiles: [],
    };
  }

  /** Adds to what is known and sends it all. Does nothing before the first search. */
  publishProfileDiscoveryDiagnostic(news: Partial<ProfileDiscoveryContext>): void {
    if (!this.#context) return;
    Object.assign(this.#context, news);
    this.send('PROFILE_DISCOVERY_DIAGNOSTIC', buildProfileDiscoveryDiagnostic(this.#context));
  }

  publishUnexpectedError(error: unknown): void {
    if (!this.#context) this.start(resolveAwsFilePaths(), { localPort: 8000, offline: false });
    this.publishProfileDiscoveryDiagnostic({ unexpectedError: error ?? true });
  }

  publishRegionLoadSummary(profiles: Iterable<AwsProfile>): void {
    this.publishProfileDiscoveryDiagnostic({ regionLoadSummary: summarizeRegionLoads(profiles) });
  }

  publishSsoLoginRequired(profileName: string): void {
    const names = new Set([...(this.#context?.ssoLoginRequiredProfiles ?? []), profileName]);
    this.publishProfileDiscoveryDiagnostic({ ssoLoginRequiredProfiles: [...names] });
  }
}
