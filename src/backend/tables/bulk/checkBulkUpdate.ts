/*
 * Checks a request before any work starts and throws an INVALID_REQUEST error at the first
 * problem; a normal return narrows the type to BulkUpdateStart.
 */
import type { BulkUpdateRequest, BulkUpdateStart } from '../../../shared/protocol/tableTools';

const OPERATIONS: readonly unknown[] = ['SCAN', 'QUERY'];

/** Fails with a sentence for the user when the request asks for nothing that can be done. */
export function checkBulkUpdate(request: BulkUpdateRequest): asserts request is BulkUpdateStart {
  const { requestId, UpdateExpression = '', keys, source } = request as Partial<BulkUpdateStart>;
  if (!requestId) throw invalidRequest('The request has no requestId.');
  if (UpdateExpression.trim() === '') throw invalidRequest('Add at least one update clause.');
  // Keys take precedence: with an array, even an empty one, the source is not looked at. Otherwise
  // its operationType must be exactly SCAN or QUERY.
  if (Array.isArray(keys)) return;
  if (!source) throw invalidRequest('Nothing to update: pass keys or a scan/query source.');
  if (OPERATIONS.includes(source.operationType)) return;
  throw invalidRequest(`Unsupported source operation "${source.operationType}".`);
}

function invalidRequest(message: string): Error {
  return Object.assign(new Error(message), { code: 'INVALID_REQUEST' });
}
