import type { ReplicaDescription, TableDescription } from '@aws-sdk/client-dynamodb';
import type { ReplicaSettings, ReplicaSummary } from '../../../../shared/protocol/tableSettings';
import { partitionRegions } from '../../../../shared/text/awsRegions';
import { present } from './throughput';

export function replicaSettings(table: TableDescription, isAwsEndpoint: boolean): ReplicaSettings {
  const { Replicas, GlobalTableVersion: globalTableVersion } = table;
  const region = regionFromTableArn(table.TableArn);
  const replicas = (Replicas ?? []).map(replicaSummary);
  const common = { ...present({ region, globalTableVersion }), replicas };
  if (!isAwsEndpoint && !Replicas && !globalTableVersion) {
    return { ...common, available: false, reason: 'This endpoint does not support global table replicas.' };
  }
  const taken = new Set([region, ...replicas.map(({ regionName }) => regionName)]);
  return { ...common, available: true, regionChoices: partitionRegions(region).filter(choice => !taken.has(choice)) };
}

function regionFromTableArn(tableArn = ''): string | undefined {
  return tableArn.split(':')[3] || undefined;
}

function replicaSummary(replica: ReplicaDescription): ReplicaSummary {
  return {
    regionName: replica.RegionName ?? '',
    status: replica.ReplicaStatus ?? 'UNKNOWN',
    ...present({
      statusDescription: replica.ReplicaStatusDescription,
      statusPercentProgress: replica.ReplicaStatusPercentProgress,
      kmsMasterKeyId: replica.KMSMasterKeyId,
      tableClass: replica.ReplicaTableClassSummary?.TableClass,
    }),
  };
}
