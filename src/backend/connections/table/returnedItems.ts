/*
 * Fills in the settings that make DynamoDB return stored items with a write, one for a failed
 * condition and one for a write that succeeds. Both functions first normalize the write's type,
 * and requests they do not apply to come back as they are. Changes go into copies, so the caller's
 * request is never altered.
 */
import type { ExpressionMembers } from '../../../shared/protocol/tables';
import { normalizeWriteType, TRANSACT_ENTRY_KINDS } from './writeTypes';

const SINGLE_WRITES = ['PUT', 'UPDATE', 'DELETE'];

/** Asks for the stored item, should a condition fail. What the caller chose is kept. */
export function withConflictItemReturn<T extends object>(operationType: string, request: T): T {
  const type = normalizeWriteType(operationType);
  if (type === 'TRANSACT_WRITE') return withConflictItemsReturn(request);
  const { ConditionExpression }: ExpressionMembers = request;
  // A single write needs a condition with more than blanks in it, since without one no condition
  // can fail.
  return SINGLE_WRITES.includes(type) && ConditionExpression?.trim() ? returnStoredItem(request) : request;
}

function withConflictItemsReturn<T extends { TransactItems?: unknown }>(request: T): T {
  if (!Array.isArray(request.TransactItems)) return request;
  const TransactItems = request.TransactItems.map(entry => {
    // The first kind with a truthy member wins; an entry without one, even null, passes through
    // unchanged.
    const kind = TRANSACT_ENTRY_KINDS.find(name => entry?.[name]);
    return kind ? { ...entry, [kind]: returnStoredItem(entry[kind]) } : entry;
  });
  return { ...request, TransactItems };
}

function returnStoredItem<T extends object>(request: T): T {
  // The default replaces only undefined, so a "NONE" from the caller survives.
  const { ReturnValuesOnConditionCheckFailure = 'ALL_OLD' }: ExpressionMembers = request;
  return { ...request, ReturnValuesOnConditionCheckFailure };
}

/** Asks for the item as it was before the write. Transactions cannot return it. */
export function withOldItemReturn<T extends object>(operationType: string, request: T): T {
  if (!SINGLE_WRITES.includes(normalizeWriteType(operationType))) return request;
  const { ReturnValues = 'ALL_OLD' }: { ReturnValues?: unknown } = request;
  return { ...request, ReturnValues };
}
