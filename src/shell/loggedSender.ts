import { logger } from '../backend/logging/logger';
import { toRedactedLogJson } from '../backend/logging/redactLog';
import type { Events } from '../shared/protocol/channels';
import type { SendFunction } from '../shared/protocol/messaging';
import type { ShellWindow } from './desktop/types';

/** Too frequent, or too large, to log each one. */
const UNLOGGED_CHANNELS = new Set<keyof Events>([
  'FETCH_DATA_RESULT',
  'IMPORT_ANALYSIS',
  'IMPORT_ANALYSIS_PROGRESS',
  'IMPORT_PROGRESS',
  'STREAM_TAIL_RECORDS',
  'UPDATE_TABLE_SETTINGS_PROGRESS',
  'BULK_UPDATE_PROGRESS',
  'EXPORT_RESULT',
  'S3_IMPORT_CONVERT_PROGRESS',
  'IMPORT_TABLE_MODEL_PROGRESS',
]);

/** They carry items or filter values, which belong to the user and not into a log. */
const PRIVATE_CHANNELS = new Set<keyof Events>([
  'BULK_UPDATE_PROGRESS',
  'FETCH_DATA_ERROR',
  'FETCH_DATA_RESULT',
  'ITEM_OPERATION_RESULT',
  'ITEM_OPERATION_RESULTS',
  'MCP_WRITE_PERFORMED',
  'RECENT_WRITES_RESULT',
  'SAVE_ITEM',
  'STREAM_TAIL_RECORDS',
]);

/** Sends events to the page of a window and logs them without their secrets. Never fails. */
export function createLoggedSender(window: Pick<ShellWindow, 'isDestroyed' | 'page'>): SendFunction {
  return (channel, ...payload) => {
    if (window.isDestroyed()) {
      console.log('MainWindow destroyed, ignoring send...');
    } else {
      try {
        window.page.send(channel, ...payload);
      } catch (error) {
        logger.error(`Sending to ${channel} failed`, error, describe(channel, payload));
      }
    }
    // The page does not wait for the log.
    if (!UNLOGGED_CHANNELS.has(channel)) logger.info(`[Sending] ${channel}`, describe(channel, payload));
  };
}

/** An event must arrive even when it cannot be written into the log. */
function describe(channel: keyof Events, payload: unknown[]): string {
  if (PRIVATE_CHANNELS.has(channel)) return '(not logged)';
  try {
    return toRedactedLogJson(payload);
  } catch {
    return '(cannot be written as JSON)';
  }
}
