import type {
  GlobalSecondaryIndexDescription,
  LocalSecondaryIndexDescription,
  TableDescription,
} from '@aws-sdk/client-dynamodb';
import type { CapacityUnits, IndexSnapshot, ResourceThroughput } from '../../../../shared/protocol/tableSettings';

/** The record without its absent members. */
export function present<T extends object>(members: T) {
  const entries = Object.entries(members).filter(([, value]) => value !== undefined);
  return Object.fromEntries(entries) as { [Name in keyof T]: Exclude<T[Name], undefined> };
}

/** DynamoDB reports 0 for what an on-demand table lacks, and -1 for a maximum that is not set. */
function positive(value: number | undefined): number | undefined {
  return value !== undefined && value > 0 ? value : undefined;
}

export function resourceThroughput(resource: TableDescription | GlobalSecondaryIndexDescription): ResourceThroughput {
  const { OnDemandThroughput: maximum, WarmThroughput: warm } = resource;
  const status = 'IndexStatus' in resource ? resource.IndexStatus : (resource as TableDescription).TableStatus;
  return {
    status: status ?? 'UNKNOWN',
    onDemandThroughput: present({
      maxReadRequestUnits: positive(maximum?.MaxReadRequestUnits),
      maxWriteRequestUnits: positive(maximum?.MaxWriteRequestUnits),
    }),
    warmThroughput: present({
      readUnitsPerSecond: positive(warm?.ReadUnitsPerSecond),
      writeUnitsPerSecond: positive(warm?.WriteUnitsPerSecond),
      status: warm?.Status,
    }),
    provisionedThroughput: capacityOf(resource),
  };
}

function capacityOf({
  ProvisionedThroughput: capacity,
}: Pick<TableDescription, 'ProvisionedThroughput'>): CapacityUnits {
  return present({
    readCapacityUnits: positive(capacity?.ReadCapacityUnits),
    writeCapacityUnits: positive(capacity?.WriteCapacityUnits),
  });
}

export function indexSnapshot(index: GlobalSecondaryIndexDescription | LocalSecondaryIndexDescription): IndexSnapshot {
  const global: GlobalSecondaryIndexDescription = index;
  const { ProjectionType: type = 'ALL', NonKeyAttributes: names = [] } = index.Projection ?? {};
  const capacity = capacityOf(global);
  return {
    indexName: index.IndexName ?? '',
    keySchema: (index.KeySchema ?? []).map(({ AttributeName = '', KeyType }) => ({
      attributeName: AttributeName,
      keyType: KeyType === 'RANGE' ? 'RANGE' : 'HASH',
    })),
    projection: { type, ...(names.length > 0 && { nonKeyAttributes: [...names] }) },
    ...(Object.keys(capacity).length > 0 && { provisionedThroughput: capacity }),
    status: global.IndexStatus ?? 'ACTIVE',
    ...present({ itemCount: index.ItemCount, sizeBytes: index.IndexSizeBytes, backfilling: global.Backfilling }),
  };
}
