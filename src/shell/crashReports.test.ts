/*
 * Checks when crash reporting starts and which messages count as noise. Starting writes into the
 * one shared crashReporter object, so its first state is copied here and put back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { crashReporter } from '../backend/connections/errors/crashReporter';
import { type CrashReportRuntime, startCrashReports } from './crashReports';

const silentReporter = { ...crashReporter };
afterEach(() => void Object.assign(crashReporter, silentReporter));

const started = vi.fn<CrashReportRuntime['start']>(() => ({ ...silentReporter, captureException: () => 'sent' }));
const start = (isUnwanted: unknown, address?: string) =>
  startCrashReports({ getItem: async () => isUnwanted }, { start: started }, address);

test('nothing is reported without an address, or when the user wants no reports', async () => {
  // With undefined the default address applies, so this case counts on productServices having
  // none.
  await start(undefined);
  await start(true, 'https://reports.test');
  await startCrashReports(
    { getItem: () => Promise.reject(new Error('damaged')) },
    { start: started },
    'https://a.test',
  );
  expect(started).not.toHaveBeenCalled();
  expect(crashReporter.captureException(new Error('crash'))).toBe('');
});

test('the backend reports through what was started, which leaves out the noise', async () => {
  await start(undefined, 'https://reports.test');
  expect(crashReporter.captureException(new Error('crash'))).toBe('sent');
  // The filter is taken from the options of the last start. The fourth message passes because
  // "Canceled" counts only at the beginning.
  const { isWorthReporting } = started.mock.lastCall![0];
  const noise = ['Error: ResizeObserver loop limit exceeded', 'Cannot find channel "latest.yml" update', 'Canceled: 5'];
  expect([...noise, 'It was Canceled'].map(isWorthReporting)).toEqual([false, false, false, true]);
});
