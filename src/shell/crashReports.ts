import { type CrashReporter, crashReporter } from '../backend/connections/errors/crashReporter';
import { isTruthySetting } from '../backend/connections/settings/isTruthySetting';
import type { KeyValueStore } from '../backend/connections/settings/openKeyValueStore';
import { logger } from '../backend/logging/logger';
import { productServices } from '../shared/productServices';

export interface CrashReportRuntime {
  /** Reports every trace, and the errors that are worth it. */
  start(options: { address: string; isWorthReporting: (message: string) => boolean }): CrashReporter;
}

/** Starts the reports, unless the user wants none. Nothing leaves the computer before that is known. */
export async function startCrashReports(
  settings: Pick<KeyValueStore, 'getItem'>,
  runtime?: CrashReportRuntime,
  address = productServices.crashReports,
): Promise<void> {
  if (!runtime || !address) return;
  try {
    if (isTruthySetting(await settings.getItem('disableCrashAnalytics'))) return;
    Object.assign(crashReporter, runtime.start({ address, isWorthReporting }));
  } catch (error) {
    logger.warn('Crash reports did not start', error);
  }
}

function isWorthReporting(message: string): boolean {
  return !(
    message.includes('ResizeObserver loop limit exceeded') ||
    message.includes('Cannot find channel "latest.yml"') ||
    message.startsWith('Canceled')
  );
}
