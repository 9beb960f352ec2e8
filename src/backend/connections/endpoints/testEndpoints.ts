import type { EndpointTestResult } from '../../../shared/protocol/connections';
import { endpointCredentials } from './endpointCredentials';
import { endpointKeyOf } from './normalizeEndpointUrl';
import { testEndpoint } from './testEndpoint';

export interface EndpointsTest {
  /** As the user wrote them. */
  explicitEndpoints: readonly string[];
  automaticEndpoints?: readonly string[];
  region?: string | undefined;
  overrideAccessKey?: string | undefined;
}

/** Tests all endpoints at the same time, each only once. The results come in the order of the endpoints. */
export function testEndpoints(test: EndpointsTest): Promise<EndpointTestResult[]> {
  const { explicitEndpoints, automaticEndpoints = [], region, overrideAccessKey } = test;
  const endpoints = new Map<string, string>();
  for (const endpoint of [...explicitEndpoints, ...automaticEndpoints]) {
    const key = endpointKeyOf(endpoint);
    if (!endpoints.has(key)) endpoints.set(key, endpoint);
  }
  const credentials = endpointCredentials({}, overrideAccessKey);
  return Promise.all([...endpoints.values()].map(endpoint => testEndpoint(endpoint, { region, credentials })));
}
