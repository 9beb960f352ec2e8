import type { TableDescription } from '../../../shared/protocol/tables';

/** What the header marks with an icon. */
export interface TableFeatures {
  isStreamEnabled: boolean;
  replicationRegions: string[];
  isEncryptionEnabled: boolean;
  isPayPerRequestMode: boolean;
  isInfrequentlyAccessed: boolean;
}

/** Members that the service sends with the others. */
type DescribedTable = TableDescription & { Replicas?: { RegionName?: string | undefined }[] | undefined };

export function tableFeatures(table: DescribedTable | undefined): TableFeatures {
  return {
    isStreamEnabled: table?.StreamSpecification?.StreamEnabled === true,
    replicationRegions: (table?.Replicas ?? []).flatMap(({ RegionName }) => RegionName ?? []),
    isEncryptionEnabled: table?.SSEDescription?.Status === 'ENABLED',
    isPayPerRequestMode: table?.BillingModeSummary?.BillingMode === 'PAY_PER_REQUEST',
    isInfrequentlyAccessed: table?.TableClassSummary?.TableClass === 'STANDARD_INFREQUENT_ACCESS',
  };
}
