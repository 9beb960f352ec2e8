import { HttpRequest } from '@smithy/core/protocols';

let standIn = readAddress(process.env.SORVANTA_AWS_STAND_IN);

/**
 * For tests: sends what is meant for AWS to a server on this machine, until called without an address. The `host`
 * header still names the service and the region that were meant. A program that is started with the address in
 * SORVANTA_AWS_STAND_IN does the same. Requests to the user's own endpoints go where they always go.
 */
export function sendAwsRequestsTo(address?: string): void {
  standIn = readAddress(address);
}

export function toStandIn(request: HttpRequest): HttpRequest {
  if (!standIn) return request;
  const { protocol, hostname, port } = standIn;
  return Object.assign(HttpRequest.clone(request), { protocol, hostname, port: Number(port) });
}

function readAddress(address: string | undefined): URL | undefined {
  if (!address) return undefined;
  const url = new URL(address);
  if (url.hostname !== '127.0.0.1') throw new Error('Only a server at 127.0.0.1 can stand in for AWS.');
  return url;
}
