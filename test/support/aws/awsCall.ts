/*
 * Turns an HTTP request into an `AwsCall`, whichever wire form the service uses. `readCall` joins
 * three readings: `identify` finds service, operation and input, while host and signature give
 * region and access key. What cannot be read or matched is thrown as an `AwsError`, which the
 * server can send back like any other refusal.
 */
import type { IncomingMessage } from 'node:http';
import { AwsError } from './AwsError';
import { readS3Call } from './s3Call';

/** The members of an input or output by their names. */
export type Members = Record<string, unknown>;

export type AwsService =
  | 'sts'
  | 'sso'
  | 'sso-oidc'
  | 'account'
  | 'dynamodb'
  | 'dynamodb-streams'
  | 'cloudwatch'
  | 'service-quotas'
  | 'bedrock-runtime'
  | 's3';

/** One request as the server received it. */
export interface AwsCall {
  service: AwsService;
  operation: string;
  /** The address that the caller meant, such as "sts.amazonaws.com". */
  host: string;
  region?: string;
  accessKeyId?: string;
  input: Members;
  /** Milliseconds since the epoch. */
  time: number;
  path: string;
  headers: IncomingMessage['headers'];
}

/** How a service answers one of its operations. */
export type ServiceOperation = (call: AwsCall) => Members;

const TARGETS: Record<string, AwsService> = {
  DynamoDB_20120810: 'dynamodb',
  DynamoDBStreams_20120810: 'dynamodb-streams',
  GraniteServiceVersion20100801: 'cloudwatch',
  ServiceQuotasV20190624: 'service-quotas',
};

interface Route {
  method: 'GET' | 'POST';
  /** Its named groups become members of the input. */
  path: RegExp;
  service: AwsService;
  operation: string;
}

const ROUTES: Route[] = [
  { method: 'GET', path: /^\/federation\/credentials$/, service: 'sso', operation: 'GetRoleCredentials' },
  { method: 'POST', path: /^\/client\/register$/, service: 'sso-oidc', operation: 'RegisterClient' },
  { method: 'POST', path: /^\/device_authorization$/, service: 'sso-oidc', operation: 'StartDeviceAuthorization' },
  { method: 'POST', path: /^\/token$/, service: 'sso-oidc', operation: 'CreateToken' },
  { method: 'POST', path: /^\/listRegions$/, service: 'account', operation: 'ListRegions' },
  {
    method: 'POST',
    path: /^\/model\/(?<modelId>[^/]+)\/invoke$/,
    service: 'bedrock-runtime',
    operation: 'InvokeModel',
  },
];

export function readCall(request: IncomingMessage, body: Buffer): AwsCall {
  const url = new URL(request.url ?? '/', 'http://localhost');
  const host = request.headers.host ?? '';
  // Later spreads win, so the region of the signature replaces the one read from the host. Both
  // readers leave out what they did not find, so neither overwrites with nothing.
  return {
    ...identify(request, url, body),
    ...readRegion(host),
    ...readSignature(request.headers.authorization),
    host,
    time: Date.now(),
    path: url.pathname,
    headers: request.headers,
  };
}

function identify(request: IncomingMessage, url: URL, body: Buffer): Pick<AwsCall, 'service' | 'operation' | 'input'> {
  // A header of `DynamoDB_20120810.GetItem` gives service `dynamodb` and operation `GetItem`.
  // Without the header both parts are empty, no target matches, and the other forms are tried.
  const [target = '', operation = ''] = String(request.headers['x-amz-target'] ?? '').split('.');
  const service = TARGETS[target];
  if (service) return { service, operation, input: parseJson(body) };
  // The form names its operation in `Action`, which is taken out of the input. All other values
  // stay strings.
  if (request.headers['content-type']?.startsWith('application/x-www-form-urlencoded')) {
    const { Action: action = '', ...input } = Object.fromEntries(new URLSearchParams(body.toString()));
    return { service: 'sts', operation: action, input };
  }
  for (const route of ROUTES) {
    const match = request.method === route.method && route.path.exec(decodeURIComponent(url.pathname));
    if (!match) continue;
    // On equal names the path wins over the body, and the body over the query.
    const input = { ...Object.fromEntries(url.searchParams), ...parseJson(body), ...match.groups };
    return { service: route.service, operation: route.operation, input };
  }
  // Tried last, since S3 has no fixed paths. The signature's scope is what marks such a call, so
  // an unsigned one ends in the 404 below.
  if (/\/s3\/aws4_request/.test(request.headers.authorization ?? '')) return readS3Call(request, url, body);
  throw new AwsError('UnknownOperationException', `Nothing answers ${request.method} ${url.pathname}.`, {
    status: 404,
  });
}

/**
 * An empty body, as a GET has, counts as an empty input and not as broken JSON.
 */
function parseJson(body: Buffer): Members {
  try {
    return body.length === 0 ? {} : JSON.parse(body.toString());
  } catch {
    throw new AwsError('SerializationException', 'The request is not valid JSON.');
  }
}

/** Unsigned calls tell their region only by their address. */
function readRegion(host: string): Pick<AwsCall, 'region'> {
  // `dynamodb.eu-west-1.amazonaws.com` gives `eu-west-1`; `sts.amazonaws.com` has no such part and
  // gives no region.
  const [, region] = /\.([a-z]{2,}(?:-[a-z]+)+-\d)\.amazonaws\./.exec(host) ?? [];
  return region ? { region } : {};
}

function readSignature(authorization: string | undefined): Pick<AwsCall, 'accessKeyId' | 'region'> {
  // The credential lists key, day, region and service between slashes; the day is skipped. Without
  // a match nothing is returned, and the region of the host stays.
  const [, accessKeyId, region] = /Credential=([^/,\s]+)\/\d+\/([^/]+)\//.exec(authorization ?? '') ?? [];
  return accessKeyId && region ? { accessKeyId: decodeURIComponent(accessKeyId), region } : {};
}
