/*
 * Holds the text of the schedule form and turns it into a schedule that can be sent. The check
 * stops at the first problem, in the order table, directory, cadence, files to keep. The readers
 * give either a value or a sign of failure and do not throw.
 */
import type { ScheduledExportDetails } from '../../../shared/protocol/transfer';

/** A schedule as the user types it. */
export interface ScheduleFormState {
  tablePath: string;
  format: 'json' | 'csv';
  directory: string;
  cadence: 'interval' | 'daily';
  minutes: string;
  dailyAt: string;
  /** Empty keeps all files. */
  keepLast: string;
}

export const EMPTY_SCHEDULE: ScheduleFormState = {
  tablePath: '',
  format: 'json',
  directory: '',
  cadence: 'interval',
  minutes: '60',
  dailyAt: '02:00',
  keepLast: '',
};

/**
 * Seven days, as 7 * 24 * 60. The message in readInterval spells the number out, so the two must
 * change together.
 */
const LONGEST_INTERVAL_MINUTES = 10_080;

/** Gives the schedule, or what the user should mend first. */
export function validateScheduleForm(
  form: ScheduleFormState,
): { schedule: ScheduledExportDetails } | { problem: string } {
  const { tablePath, format } = form;
  const directory = form.directory.trim();
  if (!tablePath) return { problem: 'Choose the table to export.' };
  if (!directory) return { problem: 'Choose the directory that exports are written to.' };
  // Only the chosen cadence is read, so a bad text in the other field blocks nothing. A string
  // result is the problem itself.
  const every = form.cadence === 'daily' ? readDailyTime(form.dailyAt) : readInterval(form.minutes);
  if (typeof every === 'string') return { problem: every };
  const keepLast = readWhole(form.keepLast);
  // An empty text is also undefined here, but it is allowed; only a text that fails to read is
  // refused.
  if (form.keepLast.trim() && keepLast === undefined) {
    return { problem: 'Files to keep must be a whole number of at least 1, or empty.' };
  }
  return {
    schedule: { tablePath, format, directory, every, ...(keepLast !== undefined && { keepLast }), enabled: true },
  };
}

function readDailyTime(text: string): { dailyAt: string } | string {
  // Without a match the hours become 99, which fails the range check below.
  const [, hours = '99', minutes = ''] = /^(\d{1,2}):(\d{2})$/.exec(text.trim()) ?? [];
  if (Number(hours) > 23 || Number(minutes) > 59) return 'Enter the daily time as HH:MM (24-hour).';
  return { dailyAt: `${hours.padStart(2, '0')}:${minutes}` };
}

function readInterval(text: string): { minutes: number } | string {
  const minutes = readWhole(text);
  if (minutes === undefined || minutes > LONGEST_INTERVAL_MINUTES)
    return 'Enter an interval between 1 and 10080 minutes.';
  return { minutes };
}

/** Nothing for a text that is no whole number from 1 up. */
function readWhole(text: string): number | undefined {
  // Blank text becomes 0 and is refused by the lower bound.
  const number = Number(text.trim());
  return Number.isInteger(number) && number >= 1 ? number : undefined;
}
