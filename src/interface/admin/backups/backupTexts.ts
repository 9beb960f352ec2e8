/*
 * Turns the raw status, size and time of a backup into the tone and texts that the interface
 * shows, and sorts statuses into ready, in progress and the rest.
 */
import type { BackupSummary } from '../../../shared/protocol/tableTools';
import type { Tone } from '../../ui';
import { localTimeText } from '../../utils/localTimeText';

const UNITS = ['KB', 'MB', 'GB', 'TB'];

export function isBackupInProgress({ backupStatus }: BackupSummary): boolean {
  return backupStatus === 'CREATING' || backupStatus === 'DELETING';
}

/** Whether a table can be made from it. Not every service calls that the same. */
export function isBackupReady({ backupStatus }: BackupSummary): boolean {
  return backupStatus === 'AVAILABLE' || backupStatus === 'ACTIVE';
}

export function backupTone(backup: BackupSummary): Tone {
  if (isBackupReady(backup)) return 'success';
  return isBackupInProgress(backup) ? 'warning' : 'neutral';
}

export function formatBackupSize(bytes: number | undefined): string {
  if (bytes === undefined) return '-';
  if (bytes < 1024) return `${bytes} B`;
  // Each 10 in log2 is one unit: 1536 bytes give 10.58, so power 1 and "1.5 KB". The cap keeps
  // sizes beyond the last unit in TB.
  const power = Math.min(UNITS.length, Math.floor(Math.log2(bytes) / 10));
  return `${(bytes / 1024 ** power).toFixed(1)} ${UNITS[power - 1]}`;
}

export function formatBackupTime(time = ''): string {
  return time ? localTimeText(time) : '-';
}
