import type { DynamoDB } from '@aws-sdk/client-dynamodb';
import { dynamoDbClient } from '../connections/awsClients';
import {
  type CredentialRefreshOptions,
  withCredentialRefresh,
} from '../connections/credentials/refresh/runWithCredentialRefresh';
import type { AwsProfile } from '../connections/types';

/**
 * For creating and changing whole tables, and for searches, to which AWS may take long to answer. Sends nothing twice:
 * after a lost answer, the second try would only learn that the change is already under way, or cost as much again.
 * Renews expired credentials.
 */
export function controlPlaneClient(profile: AwsProfile, region: string, refresh?: CredentialRefreshOptions): DynamoDB {
  const { name, credentials, endpointUrl } = profile;
  const options = { throttlingOnly: true, connectTimeoutMs: 5_000, timeoutMs: 30_000 };
  return withCredentialRefresh(
    dynamoDbClient({ profile: name, region, credentials, endpoint: endpointUrl, ...options }),
    profile,
    refresh,
  );
}
