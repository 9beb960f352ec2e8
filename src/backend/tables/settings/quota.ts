/*
 * Supplies the read and write throughput limits that are shown for a table. Creating the provider
 * already decides the route: a custom endpoint gets a fixed default, while an AWS endpoint asks
 * Service Quotas on each call. Failures of that request do not reach the caller but become a
 * warning beside the default values.
 */
import type { ThroughputQuota } from '../../../shared/protocol/tableSettings';
import { messageOf } from '../../../shared/text/causes';
import { serviceQuotasClient } from '../../connections/awsClients';
import { isAwsEndpoint } from '../../connections/endpoints/isAwsEndpoint';
import type { DynamoTable } from '../../connections/table/DynamoTable';

export type QuotaProvider = () => Promise<ThroughputQuota>;

const DEFAULT_QUOTA: ThroughputQuota = { read: 40_000, write: 40_000, source: 'aws-default' };

const READ_QUOTA = 'L-CF0CBE56';
const WRITE_QUOTA = 'L-AB614373';

/** Reads how much throughput the account allows one table; where that cannot be known, AWS's default with a warning. */
export function createQuotaProvider({ profile, region }: DynamoTable): QuotaProvider {
  if (!isAwsEndpoint(profile.endpointUrl)) return async () => CUSTOM_ENDPOINT_QUOTA;
  return async () => {
    const { name, credentials } = profile;
    const timeouts = { connectTimeoutMs: 3_000, timeoutMs: 3_000 };
    const quotaOf = async (QuotaCode: string) => {
      const quotas = await serviceQuotasClient({ profile: name, region, credentials, retries: 1, ...timeouts });
      const { Quota } = await quotas.getServiceQuota({ ServiceCode: 'dynamodb', QuotaCode });
      // Zero is refused like a missing value; the error is caught below and leads to the default.
      if (!Quota?.Value) throw new Error('Service Quotas returned no DynamoDB throughput values.');
      return Quota.Value;
    };
    try {
      // Both values must arrive: if one request fails, the other's answer is dropped too, so that
      // a result never mixes two sources.
      const [read, write] = await Promise.all([quotaOf(READ_QUOTA), quotaOf(WRITE_QUOTA)]);
      return { read, write, source: 'service-quotas' };
    } catch (failure) {
      const reason = messageOf(failure);
      // The 40,000 in this text is written out, so it has to change together with DEFAULT_QUOTA.
      const warning = `Could not read this account's adjustable DynamoDB quotas: ${reason}. AWS will validate values above the 40,000 default.`;
      return { ...DEFAULT_QUOTA, warning };
    }
  };
}

const CUSTOM_ENDPOINT_QUOTA: ThroughputQuota = {
  ...DEFAULT_QUOTA,
  warning: 'Custom endpoints do not expose AWS Service Quotas; DynamoDB will validate the submitted values.',
};
