import { createHash } from 'node:crypto';
import { LOCAL_PROFILE } from '../../../shared/text/localEndpoint';
import { normalizeEndpointUrl } from './normalizeEndpointUrl';

const LOOPBACK = 'http://localhost';
/** The machine itself, seen from inside a container. */
const DOCKER_HOST = 'http://host.docker.internal';

/** Where local databases usually listen, beside the port that the user configured. */
export function localEndpointCandidates(port: unknown): string[] {
  const isPort = Number.isInteger(port) && Number(port) >= 1 && Number(port) <= 65_535;
  const addresses = [
    ...(isPort ? [`${LOOPBACK}:${port}`] : []),
    ...[8000, 4566, 4569].map(usual => `${LOOPBACK}:${usual}`),
    ...[8000, 4566].map(usual => `${DOCKER_HOST}:${usual}`),
  ];
  return [...new Set(addresses.map(normalizeEndpointUrl))];
}

/** The same for every spelling of the address. */
export function localEndpointId(endpoint: string): string {
  const digest = createHash('sha256').update(normalizeEndpointUrl(endpoint)).digest('hex');
  return `local-dynamodb-${digest.slice(0, 12)}`;
}

export function localEndpointName(endpoint: string): string {
  return LOCAL_PROFILE + normalizeEndpointUrl(endpoint);
}
