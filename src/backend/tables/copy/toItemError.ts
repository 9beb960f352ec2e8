import type { CopyError } from '../../../shared/protocol/tableTools';
import { toDataRequestError } from '../dataRequestError';

/** Why one of many items could not be written, or none of them. */
export function toItemError(failure: unknown): CopyError {
  const { code, name, message } = toDataRequestError(failure);
  return { code: code ?? name, message };
}

export function isConditionFailure(failure: unknown): boolean {
  return /ConditionalCheckFailed/i.test(toItemError(failure).code);
}
