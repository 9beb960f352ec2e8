import type { EndpointTestSuccess } from '../../../shared/protocol/connections';

/** Tells local databases apart by the headers of an answer, whose names are in lower case. */
export function detectEndpointService(
  headers: Readonly<Record<string, string>>,
): Pick<EndpointTestSuccess, 'service' | 'version'> {
  const { server } = headers;
  const localStackVersion = headers['x-localstack-version'] ?? headers['x-localstack-version-info'];
  if (localStackVersion ?? headers['x-localstack-request-id'] ?? /localstack/i.exec(server ?? '')) {
    return { service: 'LocalStack', version: localStackVersion ?? server };
  }
  const isDynamoDbLocal = /jetty|dynamodb.?local/i.test(server ?? '');
  return { service: isDynamoDbLocal ? 'DynamoDB Local' : 'DynamoDB-compatible', version: server };
}
