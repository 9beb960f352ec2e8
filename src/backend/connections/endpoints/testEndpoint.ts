/*
 * Sends one small ListTables request to an address and turns whatever happens into a result with a
 * latency. The address is normalized first, so a bad one is reported without a request. The raw
 * HTTP response is kept beside the client's outcome, because its headers tell the service on
 * success, and its status and content type help to classify a failure.
 */
import { ListTablesCommand } from '@aws-sdk/client-dynamodb';
import type { HttpResponse } from '@smithy/core/protocols';
import type { EndpointTestResult } from '../../../shared/protocol/connections';
import { dynamoDbClient } from '../awsClients';
import { errorMessageOf } from '../errors/thrownValue';
import type { ManagedCredentials } from '../ManagedCredentials';
import { ENDPOINT_ANSWER_TIMEOUT_MS } from '../timeLimits';
import { classifyEndpointFailure } from './classifyEndpointFailure';
import { detectEndpointService } from './detectEndpointService';
import { endpointCredentials } from './endpointCredentials';
import { normalizeEndpointUrl } from './normalizeEndpointUrl';

export interface EndpointTestOptions {
  region?: string | undefined;
  /** By default those of an endpoint without a profile. */
  credentials?: ManagedCredentials | undefined;
  /** 1.2 seconds by default; never less than 50. */
  timeoutMs?: number | undefined;
}

/** Finds out whether a database answers at the address. Never fails. */
export async function testEndpoint(address: string, options: EndpointTestOptions = {}): Promise<EndpointTestResult> {
  const start = performance.now();
  const finish = () => Math.round(performance.now() - start);
  let endpoint: string;
  try {
    endpoint = normalizeEndpointUrl(address);
  } catch (error) {
    const message = errorMessageOf(error);
    return { endpoint: address.trim(), ok: false, latencyMs: finish(), errorCode: 'invalid-endpoint', message };
  }
  const { response, error, hasTimedOut } = await listOneTable(endpoint, options);
  const latencyMs = finish();
  // Without a response, as when the connection was refused, this is an empty record, so the
  // lookups below need no check.
  const headers = lowerCaseNames(response?.headers);
  if (error === undefined) return { endpoint, ok: true, latencyMs, ...detectEndpointService(headers) };
  const { statusCode: status } = response ?? {};
  const failure = classifyEndpointFailure({ error, hasTimedOut, status, contentType: headers['content-type'] });
  return { endpoint, ok: false, latencyMs, ...failure };
}

async function listOneTable(
  endpoint: string,
  {
    region = 'us-east-1',
    credentials = endpointCredentials({}),
    timeoutMs = ENDPOINT_ANSWER_TIMEOUT_MS,
  }: EndpointTestOptions,
) {
  // Lifts short limits: 10 becomes 50, while 1200 stays.
  const limit = Math.max(timeoutMs, 50);
  // A retry would send a second request and add its time to the latency.
  const options = { profile: endpoint, region, credentials, endpoint, retries: 0 };
  const client = dynamoDbClient({ ...options, connectTimeoutMs: limit, timeoutMs: limit });
  const command = new ListTablesCommand({ Limit: 1 });
  let response: HttpResponse | undefined;
  command.middlewareStack.add(
    next => async request => {
      // When no response arrives this throws, and `response` stays undefined.
      const result = await next(request);
      response = result.response as HttpResponse;
      return result;
    },
    // Next to the connection, so that it also sees answers that cannot be read.
    { step: 'deserialize', priority: 'low' },
  );
  // Bounds the whole exchange, so that an answer trickling in without end is cut off too.
  const abortSignal = AbortSignal.timeout(limit);
  try {
    const { TableNames } = await client.send(command, { abortSignal });
    // An empty list is a good answer: the database merely has no tables yet. A missing one means
    // that something else replied.
    const error = Array.isArray(TableNames) ? undefined : new Error('The answer has no list of tables.');
    return { response, error, hasTimedOut: false };
  } catch (error) {
    // The signal tells a timeout apart from other failures, whatever error the client made of the
    // abort.
    return { response, error, hasTimedOut: abortSignal.aborted };
  }
}

function lowerCaseNames(headers: Readonly<Record<string, string>> = {}): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]));
}
