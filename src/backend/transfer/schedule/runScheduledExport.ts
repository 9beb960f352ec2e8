import { mkdir, readdir, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { ScheduledExport, ScheduledExportRun } from '../../../shared/protocol/transfer';
import { logger } from '../../logging/logger';
import { ExportCancelledError, exportErrorText } from '../../tables/exportFile';
import { exportFilesOf, scheduledExportFileName, unfinishedFilesOf } from './exportFileNames';

const MOST_FILES_A_SECOND = 1_000;

export interface ScheduledRun {
  schedule: ScheduledExport;
  trigger: ScheduledExportRun['trigger'];
  startedAt: Date;
  signal: AbortSignal;
}

/** Writes all items of the schedule's table to a new file. */
export type RunExport = (run: ScheduledRun, path: string) => Promise<{ itemCount: number }>;

/** Exports into a new file and removes the oldest ones. Never fails: the record tells how it went. */
export async function runScheduledExport(
  run: ScheduledRun,
  runExport: RunExport,
  now: () => number,
): Promise<ScheduledExportRun> {
  const { schedule, trigger, startedAt } = run;
  const times = () => ({ at: startedAt.toISOString(), durationMs: Math.max(0, now() - startedAt.getTime()), trigger });
  try {
    const filePath = await prepareDestination(run);
    const { itemCount } = await runExport(run, filePath);
    const error = await applyRetention(schedule, filePath);
    return { ...times(), status: 'success', filePath, itemCount, ...(error && { error }) };
  } catch (thrown) {
    const failure = run.signal.aborted ? new ExportCancelledError() : thrown;
    logger.error('Scheduled export failed', schedule.id, schedule.tablePath, failure);
    return { ...times(), status: 'error', error: exportErrorText(failure) };
  }
}

/** Gives the path of a file that does not exist yet. */
async function prepareDestination({ schedule, startedAt }: ScheduledRun): Promise<string> {
  const { directory } = schedule;
  await mkdir(directory, { recursive: true });
  const names = await readdir(directory);
  await removeFiles(directory, unfinishedFilesOf(schedule, names));
  const taken = new Set(names);
  for (let suffix = 0; suffix < MOST_FILES_A_SECOND; suffix++) {
    const name = scheduledExportFileName(schedule, startedAt, suffix);
    if (!taken.has(name)) return join(directory, name);
  }
  throw new Error('Could not find a free export file name.');
}

/** Removes the oldest files beyond those to keep. Gives what the user should know when that fails. */
async function applyRetention(schedule: ScheduledExport, writtenPath: string): Promise<string | undefined> {
  const { id, directory, keepLast } = schedule;
  if (!keepLast) return undefined;
  try {
    // The new file is never among the old ones, though its name may say so after the clock went back.
    const older = exportFilesOf(schedule, await readdir(directory)).filter(name => name !== basename(writtenPath));
    const surplus = older.slice(0, Math.max(0, older.length + 1 - keepLast));
    await removeFiles(directory, surplus);
    if (surplus.length > 0) logger.info('Scheduled export retention removed files', id, surplus);
    return undefined;
  } catch (failure) {
    logger.warn('Scheduled export retention failed', id, failure);
    return `Export succeeded but old files could not be removed: ${exportErrorText(failure)}`;
  }
}

async function removeFiles(directory: string, names: readonly string[]): Promise<void> {
  for (const name of names) await rm(join(directory, name), { force: true });
}
