import type { ItemOperationFailure, ItemOperationResult } from '../../../../shared/protocol/tables';
import { BRING_BACK, refusalText, type UndoRefusal } from '../planning/UndoRefusal';

/** Why a write failed and what became of the change. */
export function failureText(result: ItemOperationResult): string {
  if (isFailedCondition(result.error)) return failureAdvice(result);
  return `Operation failed: ${messageOf(result.error)}. The change is kept so you can retry or discard it.`;
}

/** Only why it failed, as a sentence. */
export function failureReason(result: ItemOperationResult): string {
  return isFailedCondition(result.error) ? failedConditionTexts(result)[0] : `${messageOf(result.error)}.`;
}

/** The same with what can be done, for a write that still waits. */
export function failureAdvice(result: ItemOperationResult): string {
  return isFailedCondition(result.error) ? failedConditionTexts(result).join(' ') : failureReason(result);
}

export function undoFailureText(result: ItemOperationResult): string {
  return refusalText(undoRefusalOf(result));
}

/** With a key, it names the item. */
export function undoRefusalOf(result: ItemOperationResult, key?: string): UndoRefusal {
  const { error, keyChange } = result;
  const item = key ? `Item ${key}` : 'The item';
  const about = key ? `${item}: ` : '';
  if (!isFailedCondition(error)) {
    return { reason: `${about}${isInDoubt(result) ? 'No answer to the undo' : 'Undo failed'}: ${messageOf(error)}.` };
  }
  if (isKeyTaken(result)) {
    const obstacle = keyChange ? 'Another item had the former key' : 'An item with this key was there again';
    return {
      reason: `${about}${obstacle}, so the change was not reverted.`,
      byForce: keyChange ? 'overwrite that item' : 'take the change back all the same',
    };
  }
  if (isItemGone(result)) {
    return { reason: `${item} was no longer in the table, so nothing was written.`, byForce: BRING_BACK };
  }
  return {
    reason: `${item} changed since this history entry was recorded, so it was not reverted.`,
    byForce: forcedUndoText(result),
  };
}

function forcedUndoText(result: ItemOperationResult): string {
  if (result.keyChange) return 'put it back under its former key anyway';
  if (isUndoOfAttributes(result)) return 'put back only the attributes of this entry';
  return `${result.operationType === 'DELETE' ? 'delete' : 'overwrite'} the current item anyway`;
}

/** Whether an undo found no item in which to put anything back. */
export function isItemGone({ operationType, error, storedItem, keyChange }: ItemOperationResult): boolean {
  if (keyChange) return isOldItemChanged(error) && isOldItemGone(error);
  return operationType !== 'DELETE' && !storedItem && isFailedCondition(error);
}

/** Whether an undo found another item where it would have put one back. */
export function isKeyTaken({ operationType, error, storedItem, keyChange, undoForce }: ItemOperationResult): boolean {
  if (!isFailedCondition(error)) return false;
  if (keyChange) return !isOldItemChanged(error);
  // One by force has a condition only where it must not touch anything else.
  return operationType === 'PUT' && undoForce === true && storedItem !== undefined;
}

/** Whether the next attempt by force leaves alone what the change has not touched. */
export function isUndoOfAttributes({ operationType }: ItemOperationResult): boolean {
  return operationType === 'UPDATE';
}

/** Whether other items can be written all the same. */
export function isFailureOfItem(error: ItemOperationFailure): boolean {
  return isFailedCondition(error) || error.code === 'ValidationException';
}

/** Whether the table may have taken a write that failed. */
export function isInDoubt({ error }: Pick<ItemOperationResult, 'error'>): boolean {
  return error !== undefined && 'outcome' in error && error.outcome === 'unknown';
}

function failedConditionTexts(result: ItemOperationResult): [reason: string, advice: string] {
  const { keyChange, isInsert, isRepeated, error } = result;
  const refetch = 'Discard the change and refetch to see what the table holds.';
  if (keyChange) {
    if (isOldItemChanged(error)) return ['The item changed since it was loaded, so its key was not changed.', refetch];
    return isOldItemGone(error)
      ? ['No item has the old key any more, and one with the new key exists already. Nothing was written.', refetch]
      : [
          'An item with the new key already exists. Nothing was written and the original item was left untouched.',
          'Discard the change, or choose another key.',
        ];
  }
  if (isInsert && isRepeated) {
    return ['There is an item with this key now. It may be yours, changed by somebody else since.', refetch];
  }
  if (isInsert) {
    return [
      'An item with this key already exists, so it was not added.',
      'Edit the existing item instead: discard this change and refetch.',
    ];
  }
  return [
    "The write's condition was not met; the item was not changed.",
    'It may no longer be in the table: refetch to see.',
  ];
}

export function isFailedCondition(error: ItemOperationFailure | undefined): boolean {
  if (error?.code === 'ConditionalCheckFailedException') return true;
  if (error?.code !== 'TransactionCanceledException') return false;
  return failedEntriesOf(error).length > 0 || error.message.includes('ConditionalCheckFailed');
}

/** A change of the key puts the new item first and then deletes the old one. */
export function isOldItemChanged(error: ItemOperationFailure | undefined): boolean {
  const failedEntries = failedEntriesOf(error);
  return failedEntries.includes(1) && !failedEntries.includes(0);
}

/** Whether there was no item any more that could get another key. */
export function isOldItemGone(error: ItemOperationFailure | undefined): boolean {
  return failedConditionsOf(error).some(({ operationIndex, itemReturned }) => operationIndex === 1 && !itemReturned);
}

/** Positions of the entries of a transaction whose conditions failed. */
function failedEntriesOf(error: ItemOperationFailure | undefined): number[] {
  return failedConditionsOf(error).map(({ operationIndex }) => operationIndex);
}

function failedConditionsOf(error: ItemOperationFailure | undefined) {
  const reasons = (error && 'conditionalConflict' in error && error.conditionalConflict?.reasons) || [];
  return reasons.filter(({ code }) => code === 'ConditionalCheckFailed');
}

/** Without a full stop: it stands inside a sentence. */
function messageOf(error: ItemOperationFailure | undefined): string {
  const message = (error?.message || error?.code || 'unknown error').replace(/\.$/, '');
  const outcome = error && 'outcome' in error ? error.outcome : undefined;
  if (outcome === 'unknown') return `${message}, so the table may or may not have taken the change`;
  return outcome === 'not-sent' && error?.code !== 'NOT_SENT' ? `${message}, so nothing was sent` : message;
}
