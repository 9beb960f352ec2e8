import type { DataRequestError } from '../../../shared/protocol/tables';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { logger } from '../../logging/logger';
import { tableNotFoundError } from '../dataRequestError';

/** Has the store look for a table that is not loaded, and gives the error for the page. */
export function reportMissingTable(
  store: Pick<ProfileStore, 'reportTableMissing'>,
  tablePath: string,
): DataRequestError {
  logger.warn('TABLE_NOT_FOUND', tablePath);
  store.reportTableMissing(tablePath);
  return tableNotFoundError(
    `Table ${tablePath} is no longer available. It may have been deleted; reload the profile and retry.`,
  );
}
