import type { CopyItemsResult } from '../../../shared/protocol/tableTools';
import { failureKindOf } from '../../../shared/text/failureKind';
import type { Item } from '../../../shared/values';
import { toItemError } from './toItemError';

/** An item with the key of the target. */
export interface Candidate {
  /** Its place in the request. */
  index: number;
  item: Item;
  key: Item;
  /** Equal for items that have the same key. */
  identity: string;
}

/** What has become of the items so far. */
export class CopyCounts {
  copied = 0;
  skipped = 0;
  readonly failed: CopyItemsResult['failed'] = [];
  /** Why the other items need not be tried. */
  obstacle: unknown;

  addFailure(failure: unknown, ...candidates: readonly Pick<Candidate, 'index' | 'key'>[]): void {
    // Every further item would only wait for the same failure.
    if (failureKindOf(failure) === 'signed-out') this.obstacle ??= failure;
    const error = toItemError(failure);
    for (const { index, key } of candidates) this.failed.push({ index, key, error });
  }

  get result(): Omit<CopyItemsResult, 'durationMs'> {
    const { copied, skipped, obstacle } = this;
    const failed = this.failed.toSorted((a, b) => a.index - b.index);
    return { copied, skipped, failed, ...(obstacle !== undefined && { error: toItemError(obstacle) }) };
  }
}
