import { logger } from '../../../logging/logger';
import { localEndpointCandidates } from '../../endpoints/localEndpoints';
import { testEndpoints } from '../../endpoints/testEndpoints';
import { crashReporter } from '../../errors/crashReporter';
import { configuredAwsFilePaths } from '../../files/awsFilePaths';
import { readAwsProfiles } from '../../files/readAwsProfiles';
import { isTruthySetting } from '../../settings/isTruthySetting';
import { settingsStore } from '../../settings/settingsStore';
import type { ProfileLoadRequest } from '../../summaries/handleProfilesRequest';
import type { ProfileStore } from '../ProfileStore';
import { type LoadedProfiles, loadAwsProfiles } from './loadAwsProfiles';
import { loadLocalEndpoints } from './loadLocalEndpoints';

/**
 * Finds the profiles of the AWS files and the databases of this machine, and gives them their first tables. Further
 * tables follow by event until the signal fires. The store still has its former profiles when this is done.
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
  if (found?.discoverySucceeded === false) {
    logger.error('Failed to read the AWS files completely', paths.config.displayPath, paths.credentials.displayPath);
  }
  await store.https.apply(found?.profiles ?? []);
  const { offlineRegions, overrideAccessKey } = request;
  const endpointTests = testEndpoints({
    explicitEndpoints: request.endpoints,
    automaticEndpoints: localEndpointCandidates(request.localPort),
    region: offlineRegions.find(Boolean),
    overrideAccessKey,
  });
  store.discovery.start(paths, request);
  const load = found
    ? await loadAwsProfiles(store, { request, found, signal })
    : { loaded: [], dependencies: [], latecomers: [] };
  const localEndpoints = await loadLocalEndpoints(store, {
    request,
    results: await endpointTests,
    others: load.loaded,
  });
  return { ...load, loaded: [...load.loaded, ...localEndpoints] };
}

async function stopCrashReportsIfUnwanted(): Promise<void> {
  if (!isTruthySetting(await settingsStore.getItem('disableCrashAnalytics'))) return;
  await crashReporter.close().catch(error => logger.error('Failed to stop crash reports', error));
}
