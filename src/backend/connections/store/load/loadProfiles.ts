import { logger } from '../../../logging/logger';
import { localEndpointCandidates } from '../../endpoints/localEndpoints';
import { testEndpoints } from '../../endpoints/testEndpoints';
import { crashReporter } from '../../errors/crashReporter';
import { configuredAwsFilePaths } from '../../files/awsFilePaths';
import { readAwsProfiles } from '../../files/readAwsProfiles';
import { isTruthySetting } from '../../settings/isTruthySetting';
import { settingsStore } from '../../settings/settingsStore';
import type { ProfileLoadRequest } from '../../summaries/handleProfilesRequest';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { loadLocalEndpoints } from './loadLocalEndpoints';
import { type ProfileLoads, type StartedProfiles, startAwsProfiles } from './startAwsProfiles';
import { waitForFirstTables } from './waitForFirstTables';

export interface LoadedProfiles {
  /** What the user sees, also what failed, waits for the user or is still connecting. */
  loaded: AwsProfile[];
  /** Further ones that these draw on. */
  dependencies: AwsProfile[];
  /** What goes on. */
  latecomers: ProfileLoads;
}

/**
 * Finds the profiles of the AWS files and the databases of this machine. Done when there are tables to begin with, or
 * when that takes too long. Further tables follow by event until the signal fires. The store still has its former
 * profiles then.
 */
export async function loadProfiles(
  store: ProfileStore,
  request: ProfileLoadRequest,
  signal: AbortSignal,
): Promise<LoadedProfiles> {
  store.reloads.cancelAll();
  await settingsStore.ready();
  await stopCrashReportsIfUnwanted();
  const paths = await configuredAwsFilePaths();
  const found = request.offline ? undefined : readAwsProfiles(paths);
  await store.https.applyHttpsSettings(found?.profiles ?? []);
  const { offlineRegions, overrideAccessKey } = request;
  const endpointTests = testEndpoints({
    explicitEndpoints: request.endpoints,
    automaticEndpoints: localEndpointCandidates(request.localPort),
    region: offlineRegions.find(Boolean),
    overrideAccessKey,
  });
  if (request.offline) logger.info('Offline mode!');
  store.discovery.start(paths, request);
  const { selected, dependencies, loads }: StartedProfiles = found
    ? await startAwsProfiles(store, { request, found, signal })
    : { selected: [], dependencies: [], loads: [] };
  const databases = endpointTests.then(results => loadLocalEndpoints(store, { request, results, others: selected }));
  const all = [...loads, databases];
  // A database that may or may not be there keeps nobody waiting who has profiles.
  const isAwaited = selected.length === 0 || request.endpoints.length > 0;
  await waitForFirstTables(isAwaited ? all : loads, store.timeLimits);
  const arrived = await Promise.all(all.map(load => Promise.race([load, undefined])));
  const loaded = [...new Set([...selected, ...arrived.flatMap(profiles => profiles ?? [])])];
  store.discovery.publishRegionLoadSummary(loaded);
  return { loaded, dependencies, latecomers: all.filter((_load, index) => !arrived[index]) };
}

async function stopCrashReportsIfUnwanted(): Promise<void> {
  if (!isTruthySetting(await settingsStore.getItem('disableCrashAnalytics'))) return;
  await crashReporter.close().catch(error => logger.error('Failed to stop crash reports', error));
}
