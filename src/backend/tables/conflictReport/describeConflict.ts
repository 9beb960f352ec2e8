/*
 * Turns a failed conditional write or a cancelled transaction into a report that sets the stored
 * item against what the request tried. The failure's code and name choose the route, and both
 * routes build their records in the same way: the returned item is decoded, then compared
 * according to the type of write. The stored item may be absent or unreadable; the record then
 * still shows the attempt, with an empty diff and a mark that the item is unavailable.
 */
import type { AttemptedWrite, ConditionalConflict, ConflictRecord } from '../../../shared/protocol/operationErrors';
import type { TransactWriteEntry } from '../../../shared/protocol/tables';
import { ItemDiff } from '../../../shared/text/ItemDiff';
import { cutText, previewItem } from '../../../shared/text/preview';
import type { UpdateExpressionRequest } from '../../../shared/updates';
import { type Item, normalizeItem } from '../../../shared/values';
import { normalizeWriteType, TRANSACT_ENTRY_KINDS } from '../../connections/table/writeTypes';
import { decodeStoredItem } from './decodeStoredItem';
import { simulateUpdate } from './simulateUpdate';

const ITEM_UNAVAILABLE = 'DynamoDB did not return a conflicting item.';

/** What the service says about a failed condition or a cancelled transaction. */
interface WriteFailure {
  name?: unknown;
  code?: unknown;
  /** The stored item in DynamoDB's own form. */
  Item?: unknown;
  /**
   * One reason for each entry of the transaction, in the order of the entries, including those
   * that did not fail.
   */
  CancellationReasons?: CancellationReason[];
}

interface CancellationReason {
  Code?: string;
  Message?: string;
  Item?: unknown;
}

/** A write as it was sent, with its values in the program's own form. */
export interface SentWrite extends UpdateExpressionRequest {
  /**
   * Already in the program's own form, unlike the returned item of a failure, so it must not be
   * decoded again.
   */
  Item?: Item | undefined;
  ConditionExpression?: string | undefined;
  TransactItems?: TransactWriteEntry[] | undefined;
}

/** The report on a failed condition or a cancelled transaction; nothing for every other failure. */
export function describeConditionalConflict(
  failure: WriteFailure,
  operationType: string,
  request: SentWrite,
): ConditionalConflict | undefined {
  const { code, name, Item, CancellationReasons = [] } = failure;
  // Either member may carry the exception's name. A missing one only adds the text "undefined",
  // which matches neither pattern.
  const kind = `${code} ${name}`;
  if (/TransactionCanceledException/i.test(kind)) return describeTransaction(CancellationReasons, request);
  if (!/ConditionalCheckFailedException/i.test(kind)) return undefined;
  const conflicts = [buildConflictRecord(operationType, request, Item)];
  return { type: 'conditional-check', conflicts, ...unavailableNote(conflicts) };
}

function describeTransaction(reasons: CancellationReason[], request: SentWrite): ConditionalConflict {
  // The place in the list is the only link between a reason and its entry, so it is recorded
  // before the filter below removes any. If only the second of three entries fails, its conflict
  // still has operationIndex 1.
  const entries = reasons.map((reason, operationIndex) => ({
    ...reason,
    operationIndex,
    ...transactItemAt(request, operationIndex),
  }));
  const conflicts = entries
    .filter(({ Code = '' }) => /ConditionalCheckFailed/i.test(Code))
    .map(entry => ({
      ...buildConflictRecord(entry.type, entry.request, entry.Item),
      operationIndex: entry.operationIndex,
      reasonCode: entry.Code,
      reasonMessage: cutText(entry.Message ?? ''),
    }));
  return {
    type: 'transaction-canceled',
    conflicts,
    reasons: entries.map(entry => ({
      operationIndex: entry.operationIndex,
      operationType: entry.type,
      code: entry.Code,
      message: entry.Message ? cutText(entry.Message) : undefined,
      itemReturned: Boolean(entry.Item),
    })),
    ...unavailableNote(conflicts),
  };
}

function unavailableNote(conflicts: ConflictRecord[]) {
  // One readable item is enough to leave the note out: the result is then false, and spreading
  // false adds no member.
  return conflicts.every(conflict => conflict.itemUnavailable) && { itemUnavailableMessage: ITEM_UNAVAILABLE };
}

/** The kind and the request of one entry of a transaction. */
function transactItemAt(request: SentWrite, index: number): { type: string; request: SentWrite } {
  // A reason without a matching entry gets the type UNKNOWN and an empty request, so the report is
  // still built.
  const entry = request.TransactItems?.[index] ?? {};
  const kind = TRANSACT_ENTRY_KINDS.find(name => entry[name]);
  return kind ? { type: normalizeWriteType(kind), request: entry[kind]! } : { type: 'UNKNOWN', request: {} };
}

/** Sets the stored item, which came in DynamoDB's own form, against what the write tried. */
function buildConflictRecord(operationType: string, request: SentWrite, returnedItem: unknown): ConflictRecord {
  // Entries of a transaction arrive with a normalized type and pass through here again, so
  // normalizing must leave its own results unchanged. The cases in compareWrite depend on these
  // names.
  const type = normalizeWriteType(operationType);
  const stored = decodeStoredItem(returnedItem);
  const { attempted, diff } = compareWrite(type, request, stored);
  return {
    operationType: type,
    serverItem: stored && previewItem(stored),
    attempted,
    diff: diff.entries,
    diffTruncated: diff.isFull,
    itemUnavailable: stored === undefined,
  };
}

function compareWrite(
  type: string,
  request: SentWrite,
  stored: Item | undefined,
): { attempted: AttemptedWrite; diff: ItemDiff } {
  const diff = new ItemDiff();
  switch (type) {
    case 'PUT': {
      const item = normalizeItem(request.Item ?? {});
      // The stored item goes first: what only it has counts as removed, and what only the new item
      // has as added.
      if (stored) diff.addMembers(stored, item);
      return { attempted: previewItem(item), diff };
    }
    case 'DELETE':
      if (stored) diff.addMembers(stored);
      return { attempted: { operation: 'DELETE_ITEM' }, diff };
    case 'UPDATE': {
      const expression = cutText(request.UpdateExpression ?? '[unavailable]');
      if (!stored) return { attempted: { operation: type, expression }, diff };
      const simulation = simulateUpdate(request, stored);
      // An expression that cannot be split into actions yields no changes; its whole text then
      // stands in for them.
      const changes = simulation.changes.length > 0 ? simulation.changes : [{ action: type, expression }];
      return { attempted: { operation: type, changes }, diff: simulation.diff };
    }
    // A condition check writes nothing, so there is only its condition to show and the diff stays
    // empty.
    default:
      return {
        attempted: { operation: type, condition: cutText(request.ConditionExpression ?? '[unavailable]') },
        diff,
      };
  }
}
