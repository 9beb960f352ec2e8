import type { ScheduledExport } from '../../../shared/protocol/transfer';

const MINUTE_MS = 60_000;

/** When the export is due next, in milliseconds: in the past when a run was missed. Nothing while it is switched off. */
export function nextScheduledRun(schedule: ScheduledExport, now: number): number | undefined {
  const { enabled, every, createdAt, lastRun } = schedule;
  if (!enabled) return undefined;
  const base = Math.max(timeOf(createdAt), timeOf(lastRun?.at));
  if (every.dailyAt === undefined) return base + every.minutes * MINUTE_MS;
  const [hours = 0, minutes = 0] = every.dailyAt.split(':').map(Number);
  const slot = (day: number) => {
    const time = new Date(now);
    time.setDate(time.getDate() + day);
    return time.setHours(hours, minutes, 0, 0);
  };
  const latest = slot(0) <= now ? 0 : -1;
  return base < slot(latest) ? slot(latest) : slot(latest + 1);
}

function timeOf(text = ''): number {
  return Date.parse(text) || 0;
}
