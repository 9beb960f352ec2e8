import type { StatementError } from '../../../shared/protocol/tables';
import { decodeStoredItem } from '../conflictReport/decodeStoredItem';
import { toDataRequestError } from '../dataRequestError';

/** Why a statement failed, with the stored item that the service sent along. */
export function toStatementError(failure: unknown): StatementError {
  const { kind, code, message } = toDataRequestError(failure);
  return { kind, code, message, item: decodeStoredItem((failure as { Item?: unknown }).Item) };
}
