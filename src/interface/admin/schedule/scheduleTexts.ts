/*
 * Puts schedules and their runs into words for the list. The functions keep no state; times go
 * through one formatter, which gives a dash for what it cannot read.
 */
import type { ScheduledExport, ScheduledExportRun, ScheduledExportView } from '../../../shared/protocol/transfer';
import { parseTablePath } from '../../../shared/text/tablePath';

const HOUR = 60;
const DAY = 24 * HOUR;

export function scheduleLabel(tablePath: string): string {
  const { profileName, region, tableName } = parseTablePath(tablePath);
  // A path that yields no table name is shown as it is.
  return tableName ? `${tableName} (${profileName} / ${region})` : tablePath;
}

export function describeSchedule(every: ScheduledExport['every'] | undefined): string {
  if (!every) return '';
  if (every.dailyAt !== undefined) return `Daily at ${every.dailyAt}`;
  const { minutes } = every;
  // Days are tried before hours, since 1440 minutes would also pass as 24 hours. So 2880 gives 2
  // days, 120 gives 2 hours and 90 stays in minutes.
  if (minutes % DAY === 0) return minutes === DAY ? 'Every day' : `Every ${minutes / DAY} days`;
  if (minutes % HOUR === 0) return minutes === HOUR ? 'Every hour' : `Every ${minutes / HOUR} hours`;
  return `Every ${minutes} min`;
}

function formatScheduleTime(time = ''): string {
  // A missing time arrives as an empty text, which makes an invalid date and so a dash.
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return '-';
  return date.toLocaleString(undefined, {
    year: 'numeric',
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });
}

export function describeNextRun({ enabled, running, nextRunAt }: ScheduledExportView, now = Date.now()): string {
  // Paused comes first, so a disabled schedule reads as paused even while a run is going on.
  if (!enabled) return 'Paused';
  if (running) return 'Running';
  if (!nextRunAt) return '-';
  return Date.parse(nextRunAt) <= now ? 'Due now' : formatScheduleTime(nextRunAt);
}

export function describeLastRun(run: ScheduledExportRun | undefined): string {
  if (!run) return 'Never run';
  const time = formatScheduleTime(run.at);
  if (run.status === 'running') return `Running since ${time}`;
  if (run.status === 'error') return `Failed ${time}: ${run.error || 'unknown error'}`;
  const count = typeof run.itemCount === 'number' ? ` (${run.itemCount.toLocaleString()} items)` : '';
  return `OK ${time}${count}${run.error ? `: ${run.error}` : ''}`;
}
