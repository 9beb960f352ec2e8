/*
 * Builds the DynamoDB client with which the import and export jobs are started, described and
 * listed.
 */
import type { DynamoDB } from '@aws-sdk/client-dynamodb';
import { dynamoDbClient } from '../../connections/awsClients';
import { withCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { AwsProfile } from '../../connections/types';

/**
 * Exported because the account lookup before an import uses the same limits with its STS client.
 */
export const JOB_TIMEOUTS = { connectTimeoutMs: 5_000, timeoutMs: 30_000 };

/** For the jobs between tables and S3. Renews expired credentials. */
export function jobClient(profile: AwsProfile, region: string): DynamoDB {
  const { name, credentials, endpointUrl } = profile;
  const client = dynamoDbClient({ profile: name, region, credentials, endpoint: endpointUrl, ...JOB_TIMEOUTS });
  return withCredentialRefresh(client, profile);
}
