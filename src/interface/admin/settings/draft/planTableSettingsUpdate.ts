import type {
  TableSettingsConfirmation,
  TableSettingsDraft,
  TableSettingsSnapshot,
} from '../../../../shared/protocol/tableSettings';
import { settingsResourceName } from '../../../../shared/tableSettings/plan/PlanContext';
import { requireCapacity } from '../../../../shared/tableSettings/plan/planCapacity';
import { FIELD_NAMES } from '../../../../shared/tableSettings/plan/planPrewarming';
import { planTableSettings } from '../../../../shared/tableSettings/plan/planTableSettings';
import { changedSettings } from './changedSettings';

export interface TableSettingsPlan {
  /** What a save would do, one update after another, in words. */
  operations: string[];
  /** What the user has to confirm first. */
  confirmations: TableSettingsConfirmation[];
}

/**
 * Plans what the backend will do when the draft is saved, as far as the page can know. Throws the first problem as a
 * `ControlPlaneError`.
 */
export function planTableSettingsUpdate(snapshot: TableSettingsSnapshot, draft: TableSettingsDraft): TableSettingsPlan {
  const { operations, confirmations } = planTableSettings(snapshot, changedSettings(snapshot, draft), FIELD_NAMES);
  // An emptied field would otherwise count as "no change".
  if ((draft.billingMode ?? snapshot.billingMode) === 'PROVISIONED') {
    const { tableName } = snapshot;
    requireCapacity(settingsResourceName(tableName), draft.table);
    for (const index of draft.globalSecondaryIndexes) {
      requireCapacity(settingsResourceName(tableName, index.indexName), index);
    }
  }
  return { operations: operations.map(({ label }) => label), confirmations };
}
