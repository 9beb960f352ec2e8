import type { ConditionalConflict } from '../../../../shared/protocol/operationErrors';
import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { ItemDiff } from '../../../../shared/text/ItemDiff';
import { previewItem } from '../../../../shared/text/preview';
import type { Item } from '../../../../shared/values';
import { pendingImageOf } from '../pendingImageOf';
import { transferChanges } from '../planning/transferChanges';
import { isOldItemChanged } from './failureTexts';

/**
 * The stored item against what the write makes of it; nothing when no condition has failed. A changed key is sent as a
 * new item and a deletion. Whoever reads of it has changed one item, which the user may have seen in an older state, and
 * which may have been read again since the failure.
 */
export function conflictDetailsOf(
  failure: ItemOperationResult,
  seen?: Item,
  stored = failure.storedItem,
): ConditionalConflict | undefined {
  const { error, keyChange } = failure;
  const details = error && 'conditionalConflict' in error ? error.conditionalConflict : undefined;
  if (details && seen && !stored && failure.operationType === 'UPDATE') {
    // The user knows the item, and not the expressions of the request.
    const attempted = previewItem(pendingImageOf(failure, seen));
    return { ...details, conflicts: details.conflicts.map(conflict => ({ ...conflict, attempted })) };
  }
  const isToldByError = stored === failure.storedItem && !(keyChange && isOldItemChanged(error));
  if (!details || !stored || isToldByError) return details;
  const image = pendingImageOf(failure, stored);
  const item = seen ? transferChanges({ from: seen, to: image, onto: stored }).item : image;
  const diff = new ItemDiff();
  diff.addMembers(stored, item);
  const comparison = {
    operationType: keyChange ? 'KEY_CHANGE' : 'UPDATE',
    serverItem: previewItem(stored),
    attempted: previewItem(item),
    diff: diff.entries,
    diffTruncated: diff.isFull,
    itemUnavailable: false,
  };
  return { type: details.type, conflicts: [comparison] };
}
