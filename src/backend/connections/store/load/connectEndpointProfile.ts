import type { EndpointTestResult } from '../../../../shared/protocol/connections';
import { endpointCredentials } from '../../endpoints/endpointCredentials';
import { localEndpointId } from '../../endpoints/localEndpoints';
import { normalizeEndpointUrl } from '../../endpoints/normalizeEndpointUrl';
import { testEndpoint } from '../../endpoints/testEndpoint';
import type { AwsProfile } from '../../types';

/** Makes a profile of the AWS files ready for its own endpoint, and asks whether a database answers there. */
export async function connectEndpointProfile(
  profile: AwsProfile,
  overrideAccessKey: string | undefined,
): Promise<EndpointTestResult> {
  const endpoint = normalizeEndpointUrl(profile.endpointUrl ?? '');
  // Also read from the address as it was written, which may name a user.
  profile.credentials = endpointCredentials(profile, overrideAccessKey);
  profile.endpointUrl = endpoint;
  profile.id = localEndpointId(endpoint);
  profile.localEndpoint = true;
  return testEndpoint(endpoint, { region: profile.defaultRegion, credentials: profile.credentials });
}
