/*
 * Turns a snapshot of a table into the draft that the dialog edits. `changedSettings` uses the
 * same conversion as its baseline, so a default filled in here does not count as a change by the
 * user. The throughput of the table and of each index goes through one shared helper.
 */
import type {
  IndexThroughput,
  IndexThroughputDraft,
  ResourceThroughput,
  TableSettingsDraft,
  TableSettingsSnapshot,
  ThroughputDraft,
} from '../../../../shared/protocol/tableSettings';
import { REPLICA_VIEW_TYPE } from '../../../../shared/tableSettings/limits';
import { isTimeToLiveOn } from '../../../../shared/tableSettings/timeToLive';

/** The settings as they are, ready to be edited. What the endpoint does not offer has no section. */
export function draftFromTableSettings(snapshot: TableSettingsSnapshot): TableSettingsDraft {
  const { deletionProtection, streams, timeToLive, pointInTimeRecovery, resourcePolicy, features } = snapshot;
  // A key is missing where the setting is not available, and later code takes the missing key as
  // "not offered". The lists of additions and removals start empty because they hold pending work,
  // not what the table already has.
  return {
    tableClass: snapshot.tableClass,
    billingMode: snapshot.billingMode,
    ...(deletionProtection.available && { deletionProtectionEnabled: deletionProtection.enabled }),
    ...(streams.available && {
      streams: { enabled: streams.enabled, viewType: streams.viewType ?? REPLICA_VIEW_TYPE },
    }),
    ...(timeToLive.available && {
      timeToLive: { enabled: isTimeToLiveOn(timeToLive.status), attributeName: timeToLive.attributeName ?? '' },
    }),
    ...(pointInTimeRecovery.available && {
      pointInTimeRecovery: { enabled: pointInTimeRecovery.status === 'ENABLED' },
    }),
    table: draftThroughputFor(snapshot.table),
    globalSecondaryIndexes: snapshot.globalSecondaryIndexes.map(draftIndexThroughput),
    ...(features.globalSecondaryIndexes.available && { globalSecondaryIndexUpdates: { create: [], delete: [] } }),
    ...(snapshot.replicas.available && { replicaUpdates: { create: [], delete: [] } }),
    ...(snapshot.tags.available && { tags: { set: [], remove: [] } }),
    ...(resourcePolicy.available && { resourcePolicy: { policy: resourcePolicy.policy ?? '' } }),
  };
}

/**
 * The index keeps its name beside the flat throughput fields, and the order of the snapshot is
 * kept by the caller's `map`.
 */
function draftIndexThroughput(index: IndexThroughput): IndexThroughputDraft {
  return { indexName: index.indexName, ...draftThroughputFor(index) };
}

/**
 * Flattens three groups of numbers into one object. The warm fields get names of their own, so
 * they stand beside the provisioned capacity units without a clash.
 */
function draftThroughputFor(resource: ResourceThroughput): ThroughputDraft {
  const { readUnitsPerSecond, writeUnitsPerSecond } = resource.warmThroughput;
  return {
    ...resource.onDemandThroughput,
    warmReadUnitsPerSecond: readUnitsPerSecond,
    warmWriteUnitsPerSecond: writeUnitsPerSecond,
    ...resource.provisionedThroughput,
  };
}
