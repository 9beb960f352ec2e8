/*
 * Connects the scheduler with the settings store, the message channel and the table export, and
 * starts it once the first profile is there. The scheduler is returned at once; loading and
 * waiting go on behind it.
 */
import { setInterval } from 'node:timers/promises';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { settingsStore } from '../../connections/settings/settingsStore';
import { logger } from '../../logging/logger';
import type { TableFinder } from '../../tables/requests/serveTable';
import { exportToFile } from '../export/exportToFile';
import { ExportScheduler } from './ExportScheduler';
import { type RegionStore, waitForTable } from './waitForTable';

const LOOK_INTERVAL_MS = 500;
const PATIENCE_MS = 5 * 60_000;

type Profiles = RegionStore & TableFinder;

/** The one scheduler of the program. It begins when there are profiles: without them every missed export would fail. */
export function createExportScheduler(send: SendFunction, store: Profiles): ExportScheduler {
  const scheduler = new ExportScheduler({
    store: settingsStore,
    onChange: change => send('SCHEDULED_EXPORTS_CHANGED', change),
    runExport: async ({ schedule: { tablePath }, trigger, signal }, path) => {
      // Somebody is waiting for what they started themselves.
      await waitForTable(store, tablePath, { signal, patienceMs: trigger === 'manual' ? 0 : PATIENCE_MS });
      return exportToFile(store, { tablePath, path, signal });
    },
  });
  // Not awaited, which is fine as the function catches its own failures.
  void startWithProfiles(scheduler, store);
  return scheduler;
}

async function startWithProfiles(scheduler: ExportScheduler, store: Profiles): Promise<void> {
  try {
    await scheduler.load();
    // Looks twice a second without keeping the process alive. Disposing the scheduler ends the
    // wait with an abort error, which the catch below leaves unlogged.
    for await (const _ of setInterval(LOOK_INTERVAL_MS, undefined, { signal: scheduler.signal, ref: false })) {
      if (store.profiles.size > 0) return scheduler.start();
    }
  } catch (failure) {
    if (!scheduler.signal.aborted) logger.error('Loading scheduled exports failed', failure);
  }
}
