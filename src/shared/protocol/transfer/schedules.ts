import type { ExportFormat } from '../tables';

/** A local export that repeats itself. Times are ISO 8601 texts unless stated otherwise. */
export interface ScheduledExport {
  id: string;
  /** Also the time at which it was last switched on again. */
  createdAt: string;
  tablePath: string;
  format: ExportFormat;
  /** An absolute path. */
  directory: string;
  every: ExportInterval;
  /** Files to keep; absent keeps them all. */
  keepLast?: number | undefined;
  enabled: boolean;
  lastRun?: ScheduledExportRun | undefined;
}

/** `dailyAt` is a local time such as "09:05". */
export type ExportInterval = { minutes: number; dailyAt?: undefined } | { dailyAt: string; minutes?: undefined };

export type ScheduledExportRun = {
  /** When it began. */
  at: string;
  /** "catch-up" is late, as after a time without the program. */
  trigger: 'schedule' | 'catch-up' | 'manual';
} & (
  | { status: 'running'; error?: undefined }
  | {
      status: 'success';
      filePath: string;
      itemCount: number;
      durationMs: number;
      /** Older files could not be removed. */
      error?: string | undefined;
    }
  | { status: 'error'; error: string; durationMs?: number | undefined }
);

export interface ScheduledExportView extends ScheduledExport {
  /** Absent while it is switched off. */
  nextRunAt?: string | undefined;
  running: boolean;
}

export interface ScheduledExportDetails extends Pick<ScheduledExport, 'tablePath' | 'format' | 'directory' | 'every'> {
  /** null keeps all files. */
  keepLast?: number | null;
  /** On unless false. */
  enabled?: boolean;
}

/** An update names only what changes. */
export type ScheduledExportsRequest =
  | { action: 'list' }
  | { action: 'add'; schedule: ScheduledExportDetails }
  | { action: 'update'; id: string; schedule: Partial<ScheduledExportDetails> }
  | { action: 'remove' | 'runNow'; id: string };

export interface ScheduledExportsReply {
  action: ScheduledExportsRequest['action'];
  /** All of them, as they are after the action. */
  schedules: ScheduledExportView[];
  /** The one that was added, changed or run. */
  schedule?: ScheduledExportView | undefined;
  error?: string | undefined;
}

export interface ScheduledExportsChange {
  schedules: ScheduledExportView[];
  changedId: string;
}
