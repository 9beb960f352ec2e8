/*
 * Plans three table-wide settings: the table class, deletion protection and point-in-time
 * recovery. A setting missing from the draft falls back to its current value and so plans nothing.
 * Availability is required only after a difference is found, so an unavailable feature does not
 * block a save that leaves it alone. Only the table class asks for confirmation.
 */
import { type PlanContext, requireAvailable, settingsResourceName } from './PlanContext';

export function planTableClass({ snapshot, draft, operations, confirmations }: PlanContext): void {
  const { tableName: TableName, tableClass: current } = snapshot;
  const { tableClass = current } = draft;
  if (tableClass === current) return;
  requireAvailable(snapshot.features.tableClass, 'Table class is');
  const resource = settingsResourceName(TableName);
  const values = { previousValue: current, nextValue: tableClass };
  confirmations.push({ kind: 'table-class', resource, field: 'Table class', ...values });
  operations.push({ kind: 'update-table', label: `${resource} class`, input: { TableName, TableClass: tableClass } });
}

export function planDeletionProtection({ snapshot, draft, operations }: PlanContext): void {
  const { tableName: TableName, deletionProtection } = snapshot;
  const { deletionProtectionEnabled: isWanted = deletionProtection.enabled } = draft;
  // Covers a missing draft value as well, since the default above is the current state.
  if (isWanted === deletionProtection.enabled) return;
  requireAvailable(deletionProtection, 'Deletion protection is');
  operations.push({
    kind: 'update-table',
    label: `${settingsResourceName(TableName)} deletion protection ${isWanted ? 'on' : 'off'}`,
    input: { TableName, DeletionProtectionEnabled: isWanted },
  });
}

export function planPointInTimeRecovery({ snapshot, draft, operations }: PlanContext): void {
  const { tableName: TableName, pointInTimeRecovery } = snapshot;
  // Unavailable, or any status other than ENABLED, counts as off, so wanting it off then plans
  // nothing and does not throw.
  const isOn = pointInTimeRecovery.available && pointInTimeRecovery.status === 'ENABLED';
  const { enabled: isWanted } = draft.pointInTimeRecovery ?? { enabled: isOn };
  if (isWanted === isOn) return;
  requireAvailable(pointInTimeRecovery, 'Point-in-time recovery is');
  operations.push({
    kind: 'update-continuous-backups',
    label: `${settingsResourceName(TableName)} point-in-time recovery ${isWanted ? 'on' : 'off'}`,
    input: { TableName, PointInTimeRecoverySpecification: { PointInTimeRecoveryEnabled: isWanted } },
  });
}
