/*
 * Reduces an edited draft to the parts that differ from the snapshot. The snapshot is first turned
 * into a draft of its own, so that both sides have the same shape and the same defaults. Simple
 * values are compared directly, switches with their details, and throughput name by name. Lists of
 * additions and removals count as changed when they have entries. The throughput of the table and
 * of its indexes is in the result even if nothing in it changed.
 */
import type {
  TableSettingsDraft,
  TableSettingsSnapshot,
  ThroughputDraft,
} from '../../../../shared/protocol/tableSettings';
import { MAXIMUM_NAMES } from '../../../../shared/tableSettings/plan/planMaximums';
import { isPolicyChanged, type PolicyState } from '../../../../shared/tableSettings/plan/planPolicy';
import { draftFromTableSettings } from './draftFromTableSettings';

/**
 * What the user has changed, and nothing else: the rest may have been changed by somebody else since the settings were
 * read, and stays so.
 */
export function changedSettings(snapshot: TableSettingsSnapshot, draft: TableSettingsDraft): TableSettingsDraft {
  const seed = draftFromTableSettings(snapshot);
  const { globalSecondaryIndexUpdates: indexes, replicaUpdates: replicas, tags, resourcePolicy } = draft;
  // A policy that is not available is compared as an empty state, which also has no revision id to
  // send along.
  const attached: PolicyState = snapshot.resourcePolicy.available ? snapshot.resourcePolicy : {};
  // True only for a switch to provisioned mode in this draft, not for a table that is provisioned
  // already.
  const becomesProvisioned = draft.billingMode === 'PROVISIONED' && seed.billingMode !== 'PROVISIONED';
  const throughput = (wanted: ThroughputDraft, current: ThroughputDraft | undefined) =>
    changedThroughput(wanted, current ?? {}, becomesProvisioned);
  // Spreading `false` or `undefined` adds nothing, so an unchanged setting has no key at all.
  // Indexes are matched by position, which needs the draft to keep them in the order of the
  // snapshot.
  return {
    ...(draft.tableClass !== seed.tableClass && { tableClass: draft.tableClass }),
    ...(draft.billingMode !== seed.billingMode && { billingMode: draft.billingMode }),
    table: throughput(draft.table, seed.table),
    globalSecondaryIndexes: draft.globalSecondaryIndexes.map((wanted, position) => ({
      indexName: wanted.indexName,
      ...throughput(wanted, seed.globalSecondaryIndexes[position]),
    })),
    ...(draft.deletionProtectionEnabled !== seed.deletionProtectionEnabled && {
      deletionProtectionEnabled: draft.deletionProtectionEnabled,
    }),
    ...(isSwitchChanged(draft.streams, seed.streams) && { streams: draft.streams }),
    ...(isSwitchChanged(draft.timeToLive, seed.timeToLive) && { timeToLive: draft.timeToLive }),
    ...(isSwitchChanged(draft.pointInTimeRecovery, seed.pointInTimeRecovery) && {
      pointInTimeRecovery: draft.pointInTimeRecovery,
    }),
    ...(indexes && indexes.create.length + indexes.delete.length > 0 && { globalSecondaryIndexUpdates: indexes }),
    ...(replicas && replicas.create.length + replicas.delete.length > 0 && { replicaUpdates: replicas }),
    ...(tags && tags.set.length + tags.remove.length > 0 && { tags }),
    ...(resourcePolicy &&
      isPolicyChanged(attached, resourcePolicy) && {
        resourcePolicy: { ...resourcePolicy, revisionId: attached.revisionId },
      }),
  };
}

/** The details of what is off do not matter. */
function isSwitchChanged<Setting extends { enabled: boolean }>(
  wanted: Setting | undefined,
  current: Setting | undefined,
): boolean {
  // With streams off before and after, another view type is no change: `false !== false` is false.
  // Turning them off is one, since `false !== true`.
  if (!wanted?.enabled) return wanted?.enabled !== current?.enabled;
  // Compares text, so the order of properties counts. Edits should spread the old value rather
  // than build it in another order.
  return JSON.stringify(wanted) !== JSON.stringify(current);
}

/**
 * The first two are also picked by their ending `CapacityUnits` below, so a new name with that
 * ending would be sent on a switch to provisioned mode as well.
 */
const UNITS = ['readCapacityUnits', 'writeCapacityUnits', 'warmReadUnitsPerSecond', 'warmWriteUnitsPerSecond'] as const;

/**
 * With 5 read and 5 write units, a change to 10 read units sends `readCapacityUnits: 10` alone. If
 * the table becomes provisioned at the same time, the 5 write units go along too. An emptied
 * maximum is not among `keptMaximums`, which tells it from one that was left alone.
 */
function changedThroughput(wanted: ThroughputDraft, current: ThroughputDraft, needsCapacity: boolean): ThroughputDraft {
  const isChanged = (name: (typeof MAXIMUM_NAMES | typeof UNITS)[number]) => wanted[name] !== current[name];
  const sent = [
    ...MAXIMUM_NAMES.filter(isChanged),
    ...UNITS.filter(name => isChanged(name) || (needsCapacity && name.endsWith('CapacityUnits'))),
  ];
  return {
    keptMaximums: MAXIMUM_NAMES.filter(name => !isChanged(name)),
    ...Object.fromEntries(sent.map(name => [name, wanted[name]])),
  };
}
