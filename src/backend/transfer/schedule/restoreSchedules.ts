/*
 * Rebuilds the schedules from stored data with the same validation that new ones pass. Each entry
 * stands for itself: a damaged one is logged and dropped, and an unusable last run costs only that
 * record, not its schedule.
 */
import type { ScheduledExport, ScheduledExportRun } from '../../../shared/protocol/transfer';
import { membersOf, textOf } from '../../connections/foreignData';
import { logger } from '../../logging/logger';
import { validateSchedule } from './validateSchedule';

/** The schedules in a stored list. What is damaged, or stands there twice, is left out. */
export function restoreSchedules(stored: unknown): ScheduledExport[] {
  const restored = (Array.isArray(stored) ? stored : [])
    .map(restoreSchedule)
    .filter(schedule => schedule !== undefined);
  const ids = restored.map(({ id }) => id);
  // The first of equal ids stays: for a, b, a the found indexes are 0, 1, 0, so the third entry
  // goes.
  return restored.filter(({ id }, index) => ids.indexOf(id) === index);
}

function restoreSchedule(stored: unknown): ScheduledExport | undefined {
  const { id: storedId, createdAt, lastRun } = membersOf(stored);
  const id = textOf(storedId);
  if (id === undefined) return undefined;
  try {
    const details = validateSchedule(stored);
    const run = restoreRun(lastRun);
    // Without a readable creation time the schedule counts from 1970, so an enabled one that never
    // ran is due at once.
    return {
      id,
      createdAt: isTime(createdAt) ? createdAt : new Date(0).toISOString(),
      ...details,
      ...(run && { lastRun: run }),
    };
  } catch (error) {
    logger.warn('Dropping invalid scheduled export', id, error);
    return undefined;
  }
}

function restoreRun(stored: unknown): ScheduledExportRun | undefined {
  const run = membersOf(stored) as Partial<ScheduledExportRun>;
  if (!isTime(run.at)) return undefined;
  switch (run.status) {
    // Its end was never recorded. The time is kept, so that the next interval still counts from
    // this run.
    case 'running': {
      const { at, trigger = 'schedule' } = run;
      return { at, trigger, status: 'error', error: 'The export was interrupted because Sorvanta closed.' };
    }
    case 'success':
    case 'error':
      return run as ScheduledExportRun;
    default:
      return undefined;
  }
}

function isTime(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value));
}
