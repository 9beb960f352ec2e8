/*
 * Lists the settings that have a reason for being unavailable, in the fixed order of the table
 * below and under names meant for the user.
 */
import type { SettingAvailability, TableSettingsSnapshot } from '../../../../shared/protocol/tableSettings';

export interface UnavailableSetting {
  name: string;
  reason: string;
}

/** The settings that the endpoint does not offer or that could not be read, each with the reason. */
export function unavailableSettingsList(snapshot: TableSettingsSnapshot): UnavailableSetting[] {
  const { features, billingMode } = snapshot;
  // A provisioned table has no use for on-demand maximums, so that entry is set to available there
  // and its reason is not shown.
  const settings: [string, SettingAvailability][] = [
    ['table class', features.tableClass],
    ['maximum on-demand throughput', billingMode === 'PROVISIONED' ? { available: true } : features.onDemandThroughput],
    ['warm throughput', features.warmThroughput],
    ['deletion protection', snapshot.deletionProtection],
    ['time to live', snapshot.timeToLive],
    ['point-in-time recovery', snapshot.pointInTimeRecovery],
    ['index management', features.globalSecondaryIndexes],
    ['global table replicas', snapshot.replicas],
    ['tags', snapshot.tags],
    ['resource-based policy', snapshot.resourcePolicy],
  ];
  // The presence of `reason` decides, not `available`. An entry without one yields an empty array,
  // which `flatMap` drops.
  return settings.flatMap(([name, setting]) => ('reason' in setting ? [{ name, reason: setting.reason }] : []));
}
