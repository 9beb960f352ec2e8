import type { Outcome } from './outcome';
import type { TableSettingsDraft } from './tableSettings/draft';
import type { ControlPlaneError, TableSettingsError } from './tableSettings/errors';
import type { TableSettingsSnapshot } from './tableSettings/snapshot';
import type { TableRequest } from './tables';

export type * from './tableSettings/draft';
export type * from './tableSettings/errors';
export type * from './tableSettings/plan';
export type * from './tableSettings/snapshot';

export type TableSettingsResult = TableRequest & Outcome<{ settings: TableSettingsSnapshot }, ControlPlaneError>;

/** A draft with what the user confirmed; whoever deletes an index or a replica has typed its name. */
export interface UpdateTableSettingsRequest extends TableRequest {
  draft: TableSettingsDraft;
  /** The settings that the user had in view: what others have changed since is not overwritten. */
  seen?: TableSettingsSnapshot | undefined;
  confirmedTableClassChange: boolean;
  confirmedPaidPrewarming: boolean;
  confirmedBillingModeChange: boolean;
  confirmedIndexCreation: boolean;
  confirmedIndexDeletions: string[];
  confirmedReplicaCreation: boolean;
  confirmedReplicaDeletions: string[];
  /** The word that the user typed. */
  confirmedPolicyDeletion?: string | undefined;
}

/** The update that is running, the ones before it and the ones after it, named by their labels. */
export interface TableSettingsProgress {
  label: string;
  appliedUpdates: string[];
  pendingUpdates: string[];
  /** Since this update began. */
  elapsedMs: number;
  /** 0 when the update begins, then the number of the status check. */
  attempt: number;
  detail?: string | undefined;
}

export type UpdateTableSettingsProgress = TableRequest & TableSettingsProgress;

export interface TableSettingsApplyResult {
  /** As they are after the save. */
  settings: TableSettingsSnapshot;
  /** Nothing had to change. */
  noOp: boolean;
  appliedUpdates: string[];
}

export type UpdateTableSettingsResult = TableRequest &
  Outcome<TableSettingsApplyResult, ControlPlaneError | TableSettingsError>;
