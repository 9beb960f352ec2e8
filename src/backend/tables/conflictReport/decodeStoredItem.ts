import { type Item, itemFromAttributeValues } from '../../../shared/values';
import { logger } from '../../logging/logger';

/** The item that came with a failed write, if there is one. The failure still counts when its item cannot be read. */
export function decodeStoredItem(item: unknown): Item | undefined {
  try {
    return item ? itemFromAttributeValues(item) : undefined;
  } catch {
    logger.warn('Could not decode returned item');
    return undefined;
  }
}

/** The first stored item that did not meet the condition of a write or of an entry of a transaction. */
export function storedItemOf(failure: unknown): Item | undefined {
  const { Item, CancellationReasons = [] } = Object(failure) as {
    Item?: unknown;
    CancellationReasons?: readonly { Item?: unknown }[];
  };
  return decodeStoredItem(Item ?? CancellationReasons.find(reason => reason.Item)?.Item);
}
