import { logger } from '../backend/logging/logger';
import { productServices } from '../shared/productServices';

export interface UpdateRuntime {
  start(options: { feed: string; isAutomatic: boolean }): void;
}

/** Looks for updates as the user has chosen. A failure leaves the program as it is. */
export function startUpdates(isAutomatic: boolean, runtime?: UpdateRuntime, feed = productServices.updates): void {
  if (!isAutomatic) logger.info('Automatic updates are turned off in Settings');
  if (!runtime || !feed) return;
  try {
    runtime.start({ feed, isAutomatic });
  } catch (error) {
    logger.warn('The update runtime did not start', error);
  }
}
