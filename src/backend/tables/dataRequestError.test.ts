/*
 * Sends scans through the real client to a local fake of AWS and checks which kind each refusal is
 * given. The scripted refusals are used up one by one, so the scans must run in turn and in the
 * order of the codes.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startFakeAws } from '../../../test/support/fakeAws';
import { dynamoDbClient } from '../connections/awsClients';
import { sendAwsRequestsTo } from '../connections/clients/awsStandIn';
import { StaticCredentials } from '../connections/ManagedCredentials';
import { toDataRequestError } from './dataRequestError';

const credentials = new StaticCredentials({ accessKeyId: 'AKIADEV', secretAccessKey: 'secret' });

test('the page learns what each refusal of AWS means', async () => {
  const aws = await startFakeAws();
  onTestFinished(() => sendAwsRequestsTo());
  sendAwsRequestsTo(aws.url);
  // Without retries each scan takes one scripted refusal. A retry after throttling would take the
  // next one and shift the kinds.
  const dynamo = dynamoDbClient({ profile: 'dev', region: 'eu-west-1', credentials, retries: 0 });
  const scan = async () => toDataRequestError(await dynamo.scan({ TableName: 'login-events' }).catch(error => error));
  const codes = [
    'ExpiredTokenException',
    'UnrecognizedClientException',
    'AccessDeniedException',
    'ProvisionedThroughputExceededException',
    'ValidationException',
  ];
  // The text is the same for every code, so the kinds can differ only by the code.
  for (const code of codes) aws.script('Scan', { times: 1, error: { code, message: 'SSO login required' } });
  const kinds: string[] = [];
  for (const _code of codes) kinds.push((await scan()).kind);
  kinds.push((await scan()).kind);
  aws.script('Scan', { times: 1, error: { code: 'ResourceInUseException', message: '' } });
  // toDataRequestError would turn an empty message into "Unknown error", so the code must already
  // be the message of the failure it gets.
  expect((await scan()).message, 'a refusal without a text').toBe('ResourceInUseException');
  await aws.close();
  kinds.push((await scan()).kind);
  expect(kinds).toEqual(['signed-out', 'signed-out', 'denied', 'throttled', 'other', 'missing', 'unreachable']);
});
