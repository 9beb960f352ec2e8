/*
 * Reduces a table description to what the header marks; without a description the flags are false
 * and the list of regions is empty.
 */
import type { TableDescription } from '../../../shared/protocol/tables';

/** What the header marks with an icon. */
export interface TableFeatures {
  isStreamEnabled: boolean;
  replicationRegions: string[];
  isEncryptionEnabled: boolean;
  isPayPerRequestMode: boolean;
  isInfrequentlyAccessed: boolean;
}

/**
 * Strict comparison turns missing fields into false. In flatMap the empty array drops a replica
 * without a region name, so one named replica and one unnamed give a list of 1.
 */
export function tableFeatures(table: TableDescription | undefined): TableFeatures {
  return {
    isStreamEnabled: table?.StreamSpecification?.StreamEnabled === true,
    replicationRegions: (table?.Replicas ?? []).flatMap(({ RegionName }) => RegionName ?? []),
    isEncryptionEnabled: table?.SSEDescription?.Status === 'ENABLED',
    isPayPerRequestMode: table?.BillingModeSummary?.BillingMode === 'PAY_PER_REQUEST',
    isInfrequentlyAccessed: table?.TableClassSummary?.TableClass === 'STANDARD_INFREQUENT_ACCESS',
  };
}
