/*
 * Checks an untyped value field by field and builds the details of a scheduled export from it. The
 * checks run in order: table, format, directory, interval, files to keep. Each goes through
 * expect, which throws at the first failure, so the user gets one message at a time and no partly
 * checked result gets out. The small converters at the end turn values of the wrong type into an
 * empty string or a number that the range checks then judge.
 */
import { isAbsolute } from 'node:path';
import type { ExportInterval, ScheduledExport } from '../../../shared/protocol/transfer';
import { parseTablePath } from '../../../shared/text/tablePath';
import { isRecord } from '../../../shared/values/isRecord';
import { ScheduledExportValidationError } from './ScheduledExportValidationError';

/**
 * One week, 7 × 24 × 60 minutes. The message in readInterval spells the number out, so change both
 * together.
 */
const LONGEST_INTERVAL_MINUTES = 10_080;
const MOST_FILES = 10_000;

type Details = Pick<ScheduledExport, 'tablePath' | 'format' | 'directory' | 'every' | 'keepLast' | 'enabled'>;

/** Gives sound details in their usual form, or fails with what the user should mend. */
export function validateSchedule(details: unknown): Details {
  const { tablePath, format, directory, every, keepLast, enabled } = recordOf(
    details,
    'Schedule details are required.',
  );
  const path = textOf(tablePath);
  const { profileName, region, tableName } = parseTablePath(path);
  expect(profileName && region && tableName, 'Choose the table to export.');
  // Compared untrimmed, unlike the texts around it, so " json" is refused. The assertion also
  // narrows format to the two literals the result type needs.
  expect(format === 'json' || format === 'csv', 'Export format must be JSON or CSV.');
  expect(isAbsolute(textOf(directory)), 'Choose the directory that exports are written to.');
  const interval = readInterval(every);
  const kept = readKeepLast(keepLast);
  // Without a limit the keepLast key is left out altogether rather than set to undefined. A
  // missing enabled counts as true; nothing but a literal false switches the schedule off.
  return {
    tablePath: path,
    format,
    directory: textOf(directory),
    every: interval,
    ...(kept !== undefined && { keepLast: kept }),
    enabled: enabled !== false,
  };
}

function readInterval(every: unknown): ExportInterval {
  const { minutes, dailyAt } = recordOf(every, 'Choose an interval in minutes or a daily time.');
  // A daily time wins when both forms are given, and minutes is then not looked at. An empty
  // dailyAt still counts as given and fails in readDailyTime.
  if (dailyAt !== undefined && dailyAt !== null) return { dailyAt: readDailyTime(textOf(dailyAt)) };
  const count = numberOf(minutes);
  expect(isWhole(count, LONGEST_INTERVAL_MINUTES), 'Interval must be a whole number of minutes between 1 and 10080.');
  return { minutes: count };
}

function readDailyTime(text: string): string {
  // Without a match both parts fall back to empty strings, which the next check reports. "9:05"
  // passes and is padded to "09:05"; "24:00" matches the pattern but fails the range check.
  const [, hours = '', minutes = ''] = /^(\d{1,2}):(\d{2})$/.exec(text) ?? [];
  expect(hours, 'Daily time must use the 24-hour form "HH:MM".');
  expect(Number(hours) <= 23 && Number(minutes) <= 59, 'Daily time must be between 00:00 and 23:59.');
  return `${hours.padStart(2, '0')}:${minutes}`;
}

function readKeepLast(keepLast: unknown): number | undefined {
  if (keepLast === undefined || keepLast === null || keepLast === '') return undefined;
  const count = numberOf(keepLast);
  expect(
    isWhole(count, MOST_FILES),
    'Files to keep must be a whole number between 1 and 10000, or empty to keep everything.',
  );
  return count;
}

function recordOf(value: unknown, message: string): { readonly [name: string]: unknown } {
  expect(isRecord(value), message);
  return value;
}

/**
 * The asserts signature lets callers use the checked value with its narrowed type afterwards, as
 * recordOf does when it returns value.
 */
function expect(isTrue: unknown, message: string): asserts isTrue {
  if (!isTrue) throw new ScheduledExportValidationError(message);
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
/**
 * Numeric text such as " 15 " becomes 15. Blank text becomes NaN instead of the 0 that Number
 * would give.
 */
const numberOf = (value: unknown) => (typeof value === 'string' && value.trim() === '' ? Number.NaN : Number(value));
const isWhole = (count: number, most: number) => Number.isInteger(count) && count >= 1 && count <= most;
