import type { StatementError } from '../../../shared/protocol/tables';
import { type Item, itemFromAttributeValues } from '../../../shared/values';
import { logger } from '../../logging/logger';
import { toDataRequestError } from '../dataRequestError';

/** Why a statement failed, with the stored item that the service sent along. */
export function toStatementError(failure: unknown): StatementError {
  const { code, message } = toDataRequestError(failure);
  return { code, message, item: decodeStoredItem((failure as { Item?: unknown }).Item) };
}

/** The reason still counts when its item cannot be read. */
export function decodeStoredItem(item: unknown): Item | undefined {
  try {
    return item === undefined ? undefined : itemFromAttributeValues(item);
  } catch (failure) {
    logger.warn('Could not decode returned item', failure);
    return undefined;
  }
}
