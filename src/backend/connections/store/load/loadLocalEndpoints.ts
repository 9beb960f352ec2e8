import type { EndpointTestResult } from '../../../../shared/protocol/connections';
import { createLocalEndpointProfile } from '../../endpoints/createLocalEndpointProfile';
import type { ProfileLoadRequest } from '../../summaries/handleProfilesRequest';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';

export interface LocalEndpointsLoad {
  request: ProfileLoadRequest;
  /** Of all addresses where a database might be. */
  results: EndpointTestResult[];
  /** Profiles that are shown anyway, perhaps for the same databases. */
  others: readonly AwsProfile[];
}

/** Tells the page which local databases answer, and gives the profiles for those that have none yet. */
export async function loadLocalEndpoints(store: ProfileStore, load: LocalEndpointsLoad): Promise<AwsProfile[]> {
  const { results, others } = load;
  const { localPort, offlineRegions: regions, overrideAccessKey } = load.request;
  store.discovery.publishProfileDiscoveryDiagnostic({ localPort, localReachable: results.some(({ ok }) => ok) });
  store.send('LOCAL_DYNAMODB_DISCOVERY_RESULT', { results });
  const known = new Set(others.map(({ endpointUrl }) => endpointUrl));
  const unknown = results.filter(({ ok, endpoint }) => ok && !known.has(endpoint));
  return Promise.all(
    unknown.map(({ endpoint }) => createLocalEndpointProfile({ endpoint, regions, overrideAccessKey })),
  );
}
