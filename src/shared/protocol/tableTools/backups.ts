import type { ControlPlaneError } from '../tableSettings';

export type BackupsRequest = {
  tablePath: string;
  /** The backend chooses one when it is absent. */
  requestId?: string | undefined;
} & (
  | { action: 'list' }
  | { action: 'create'; backupName: string }
  | {
      action: 'restore';
      backupArn: string;
      /** Blank or absent: a name with the time in it. */
      targetTableName?: string | undefined;
    }
  | { action: 'delete'; backupArn: string }
);

export type BackupsAction = BackupsRequest['action'];

export type BackupsResult = { tablePath: string; requestId: string } & (
  | { action: BackupsAction; error: ControlPlaneError }
  | ({ error?: undefined } & BackupsSuccess)
);

/** Lists have the newest backup first. After a change the list is absent when it could not be read again. */
export type BackupsSuccess =
  | { action: 'list'; backups: BackupSummary[] }
  | { action: 'create'; backup: BackupSummary; backups?: BackupSummary[] | undefined }
  | { action: 'restore'; restoredTableName: string }
  | { action: 'delete'; backups?: BackupSummary[] | undefined };

export interface BackupSummary {
  backupArn: string;
  backupName: string;
  backupStatus: string;
  /** ISO 8601. */
  backupCreationDateTime?: string | undefined;
  backupSizeBytes?: number | undefined;
  backupType?: string | undefined;
}
