import type { ConditionalConflict } from '../../../../shared/protocol/operationErrors';
import { ItemDiff } from '../../../../shared/text/ItemDiff';
import { previewItem } from '../../../../shared/text/preview';
import { attributeValuesEqual } from '../../../../shared/values';
import { pendingImageOf } from '../pendingImageOf';
import { transferChanges } from '../planning/transferChanges';
import type { ComparedWrite } from './comparisonOf';
import { isOldItemChanged } from './failureTexts';

/**
 * The stored item against what the write makes of it; nothing when no condition has failed. A changed key is sent as a
 * new item and a deletion. Whoever reads of it has changed one item, which the user may have seen in an older state, and
 * which may have been read again since the failure.
 */
export function conflictDetailsOf({
  failure,
  write = failure,
  seen,
  stored = failure.storedItem,
}: ComparedWrite): ConditionalConflict | undefined {
  const { error, keyChange } = failure;
  const details = error && 'conditionalConflict' in error ? error.conditionalConflict : undefined;
  if (details && seen && !stored && failure.operationType === 'UPDATE') {
    // The user knows the item, and not the expressions of the request.
    const attempted = previewItem(pendingImageOf(write, seen));
    return { ...details, conflicts: details.conflicts.map(conflict => ({ ...conflict, attempted })) };
  }
  if (!details || !stored) return details;
  const image = pendingImageOf(write, stored);
  const isAsSent = attributeValuesEqual(image, pendingImageOf(failure, stored));
  if (isAsSent && stored === failure.storedItem && !(keyChange && isOldItemChanged(error))) return details;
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
